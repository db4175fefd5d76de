import { h, render } from 'vue'
import type { OcrChar } from '@/session/api/compareResults'
import type { Mark, MarkData } from '../document-viewer/PageAnnotation'
import BlockOcrChars from './BlockOcrChars.vue'

/** The recognised characters over a block's mark. It follows the mark through zooms, and goes when the mark does. */
export class OcrOverlay {
  readonly #host = document.createElement('div')
  readonly #lifetime = new AbortController()
  #isShown = false

  constructor(
    private readonly mark: Mark,
    private readonly block: MarkData,
    private readonly chars: readonly OcrChar[],
    private readonly getScale: () => number,
  ) {
    const { signal } = this.#lifetime
    mark.eventBus.on('outline-change', (changed) => changed === mark && this.#draw(), { signal })
    mark.eventBus.on('annot-destroyed', (destroyed) => destroyed === mark && this.#dispose(), { signal })
  }

  toggle(): void {
    this.#isShown = !this.#isShown
    const { container, controlBar } = this.mark
    // While the characters cover the page, the button that takes them away has to stay.
    for (const name of ['ocr-show', 'keep-focus']) container.classList.toggle(name, this.#isShown)
    controlBar?.wrapper.querySelector('.check-ocr')?.classList.toggle('ocr-show', this.#isShown)
    if (this.#isShown) this.mark.focus = true
    this.#draw()
  }

  #draw(): void {
    const { mark, block, chars } = this
    const scale = this.getScale()
    if (this.#host.parentNode !== mark.layer) mark.layer?.append(this.#host)
    const overlay = h(BlockOcrChars, {
      // The characters are fitted once, so another zoom takes another component.
      key: scale,
      class: { hide: !this.#isShown },
      block,
      chars,
      scale,
      width: String(mark.width),
      height: String(mark.height),
      position: mark.container.style.cssText,
    })
    render(overlay, this.#host)
  }

  #dispose(): void {
    this.#lifetime.abort()
    render(null, this.#host)
    this.#host.remove()
  }
}
