import { toggleHoverIcons } from './operationIcons'
import type { Mark } from './PageAnnotation'

/** Gives the focus, and with it the control bar, to the mark that the pointer entered last. */
export class HoverFocus {
  readonly #annotationCurrent = new Set<Mark>()

  constructor(private readonly findMark: (id: string) => Mark | null | undefined) {}

  /** A box has no buttons of its own: it brings up those of the blocks around it. */
  enter(mark: Mark): void {
    this.end()
    const blocks = mark.customData?.blocksRelated?.flatMap((id) => this.findMark(id) ?? []) ?? []
    for (const hovered of [mark, ...blocks]) {
      hovered.focus = true
      toggleHoverIcons(hovered, true)
      this.#annotationCurrent.add(hovered)
    }
  }

  end(): void {
    for (const mark of this.#annotationCurrent) {
      if (!mark.destroyed && mark.container.classList.contains('keep-focus')) continue
      if (mark.customData && !mark.customData.isAlwaysShowControlBar) mark.focus = false
      toggleHoverIcons(mark, false)
      this.#annotationCurrent.delete(mark)
    }
  }
}
