import type { PageAnnotationLayerBuilder } from '@viewer/annotations/PageAnnotationLayerBuilder'
import { hasText } from '@viewer/annotations/selection/TextPageView'
import type { Point } from '@viewer/core/viewerUtils'

/** Text this near the pointer, in CSS pixels, counts as lying under it. */
const REACH = 10
/** Over text the next look waits this long for the pointer to rest, so the cursor doesn't flicker between lines. */
const DELAY_OVER_TEXT = 100

/** Shows the text cursor while the pointer is over text. */
export class HoverCursor {
  #isOverText = false
  #timer = 0
  #lookCount = 0
  /** The layers whose cursor has been set. Held weakly, as a page drops its layer when it is far out of sight. */
  #layers: WeakRef<HTMLElement>[] = []

  constructor(private readonly onFailure: (error: unknown) => void) {}

  /** `point` is in CSS pixels of the layer. */
  follow(layer: PageAnnotationLayerBuilder, point: Point): void {
    clearTimeout(this.#timer)
    const look = () => this.#look(layer, point).catch(this.onFailure)
    if (this.#isOverText) this.#timer = window.setTimeout(look, DELAY_OVER_TEXT)
    else look()
  }

  /** Gives every page its ordinary cursor back. */
  destroy(): void {
    clearTimeout(this.#timer)
    this.#lookCount += 1
    for (const layer of this.#layers.splice(0)) layer.deref()?.style.removeProperty('cursor')
  }

  async #look({ pageView, pageInfo, div }: PageAnnotationLayerBuilder, [x, y]: Point): Promise<void> {
    if (!hasText(pageView)) return
    const look = ++this.#lookCount
    const service = pageView.pdfPage.selectTextService
    const rect = service.convertToPdfRectangle([x - REACH, y - REACH, x + REACH, y + REACH], pageInfo)
    const isOverText = await service.touchesText(rect, pageInfo.pageNumber - 1)
    if (look !== this.#lookCount) return
    this.#isOverText = isOverText
    if (!div.style.cursor) this.#layers.push(new WeakRef(div))
    div.style.cursor = this.#isOverText ? 'text' : 'unset'
  }
}
