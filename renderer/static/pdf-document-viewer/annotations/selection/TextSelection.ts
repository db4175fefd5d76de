import { joinIntoLines } from '@viewer/core/pageText/uprightText'
import type { OutlineType } from '@viewer/core/viewerUtils'
import { type SelectionEnds, TextSelectionBase } from './TextSelectionBase'

/** A range of characters that can tell its text and where it stands. Without size it is a caret. */
export class TextSelection extends TextSelectionBase {
  /** The first answer that is not empty stays, whatever later calls ask for. */
  async getText(withNewline = false): Promise<string> {
    this.text ||= this.size ? await this.pdfPage.getRangeText(this.from, this.size, withNewline) : ''
    return this.text
  }

  async getOutlines(): Promise<OutlineType[]> {
    if (!this.outlines.length) this.outlines = await (this.size ? this.#findLines() : this.#findCaret())
    return this.outlines
  }

  /** A forward selection without its last character. */
  trim(): TextSelection {
    return this.new({ anchor: this.anchor, head: this.head - 1 })
  }

  new({ anchor, head }: SelectionEnds): TextSelection {
    return new TextSelection(anchor, head, this.parameters)
  }

  async #findLines(): Promise<OutlineType[]> {
    const lines = joinIntoLines(await this.pdfPage.getRangeRects(this.from, this.size), this.pdfPage.rotate)
    return (await this.toOutlines(lines)).filter(([x1, y1, x2, y2]) => x2 > x1 && y2 > y1)
  }

  async #findCaret(): Promise<OutlineType[]> {
    const box = await this.cursorResolved
    return box ? [[box[0], box[1], box[0], box[1]]] : []
  }
}
