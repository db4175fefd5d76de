import { createPageInfoReader } from '@viewer/annotations/createPageInfoReader'
import { getHostScale } from '@viewer/annotations/trackDrag'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { type MountedComponent, mountComponent } from '@viewer/core/mountComponent'
import { getViewportInfo, toViewRect } from '@viewer/core/viewerUtils'
import TextEditBox from './TextEditBox.vue'

/** From the frame's bottom left corner, in CSS pixels. */
const OFFSET = { left: -5, top: 20 }
const MIN_WIDTH = 300

type Box = MountedComponent<typeof TextEditBox>

/** Holds the edit box of one document, and keeps it under its paragraph while the pages are zoomed, turned or moved. */
export class TextEditBoxWidget {
  readonly #box: Box
  readonly #lifetime = new AbortController()
  readonly #resizes = new ResizeObserver(() => this.#place())
  #frame?: AnnotationData

  constructor(
    private readonly app: PdfViewerApp,
    onSubmit: () => void,
  ) {
    const { mainContainer } = app.appConfig
    this.#box = mountComponent(TextEditBox, { target: mainContainer, props: { onSubmit } })
    for (const event of ['pagerendered', 'updateviewarea'] as const)
      app.addEventListener(event, () => this.#place(), { signal: this.#lifetime.signal })
    this.#resizes.observe(mainContainer)
  }

  render(frame: AnnotationData, content: Parameters<Box['updateContent']>[0], onChange: (text: string) => void): void {
    this.#frame = frame
    this.#place()
    this.#box.setProps({ onChange })
    void this.#box.updateContent(content)
  }

  hide(): void {
    this.#frame = undefined
    this.#box.clear()
  }

  destroy(): void {
    this.#lifetime.abort()
    this.#resizes.disconnect()
    this.#box.destroy()
  }

  #place(): void {
    const pageView = this.#frame && this.app.pages[this.#frame.pageNumber - 1]
    if (!this.#frame || !pageView) return
    if (!pageView.div.isConnected) {
      // Pages can be shown one at a time, and the user has gone on to another.
      this.hide()
      return
    }
    const { mainContainer: scroller } = this.app.appConfig
    const [x1, , x2, y2] = toViewRect(getViewportInfo(createPageInfoReader(pageView)()), this.#frame.rect)
    const [page, origin] = [pageView.div.getBoundingClientRect(), scroller.getBoundingClientRect()]
    const scale = getHostScale(scroller)
    const left = (page.left - origin.left) / scale + pageView.div.clientLeft + scroller.scrollLeft + x1 + OFFSET.left
    const top = (page.top - origin.top) / scale + pageView.div.clientTop + scroller.scrollTop + y2 + OFFSET.top
    this.#box.setProps({ pos: { left, top }, width: Math.max(x2 - x1, MIN_WIDTH) })
  }
}
