import { getPointInLayer } from '@viewer/annotations/trackDrag'
import type { Point } from '@viewer/core/viewerUtils'
import type { Extension } from './extensions/Extension'
import type { PdfViewerApp } from './PdfViewerApp'

/** How far, in CSS pixels along either axis, a click may be from the one before and still continue the cycle. */
const SAME_SPOT_TOLERANCE = 10

/** Reaches annotations that lie under others: each meta-click on one spot focuses the next of those that are there. */
export class FocusAnnotationExtension implements Extension {
  readonly name = 'FocusAnnotationExtension'
  app?: PdfViewerApp
  /** The last counted click, in its page's annotation layer. */
  #spot: Point = [0, 0]
  #count = 0

  install(app: PdfViewerApp): void {
    this.app = app
  }

  onAppCreated(app: PdfViewerApp): void {
    this.app = app
  }

  onDocCreated(): void {
    this.app?.appContainer.addEventListener('click', this.handleMetaKeyClick)
  }

  onDocClosed(): void {
    this.#count = 0
  }

  onAppDestroyed(): void {
    this.onDocDestroyed()
  }

  /** For a host that wants the cycling to end before the viewer does. */
  onDocDestroyed(): void {
    this.app?.appContainer.removeEventListener('click', this.handleMetaKeyClick)
  }

  readonly handleMetaKeyClick = (event: MouseEvent): void => {
    if (!event.metaKey || !this.app || !(event.target instanceof Element)) return
    const pageNumber = Number(event.target.closest<HTMLElement>('.page')?.dataset.pageNumber)
    const layer = this.app.getPageLayer(pageNumber)
    if (!layer) return
    const point = getPointInLayer(event, layer.div)
    const stack = this.app.getAllAnnotationsInCoord(pageNumber, ...point)
    if (!stack.length) return

    const isSameSpot = point.every((value, axis) => Math.abs(value - this.#spot[axis]) <= SAME_SPOT_TOLERANCE)
    if (this.#count === 0 || isSameSpot) stack[this.#count++ % stack.length].focus = true
    else this.#count = 0
    this.#spot = point
  }
}
