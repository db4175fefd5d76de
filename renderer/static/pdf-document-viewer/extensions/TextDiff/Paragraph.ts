import type { EachCharInfo } from '@viewer/core/pageText/charInfos'
import { findUprightRotation } from '@viewer/core/pageText/uprightText'
import { getBoundingRect, getRectCenter, type Rect, type RotatedBox, rotateRect } from '@viewer/core/viewerUtils'
import type { TextRange } from './TextChange'

export interface ParagraphLine {
  /** The offset of its first character. */
  start: number
  rect: Rect
}

interface PlacedChar {
  rect: Rect
  line: ParagraphLine
}

/**
 * Where the characters of a paragraph stand. Offsets count the code points of `text`. Except for `rect`, geometry is
 * in points of the upright page: the unrotated page, or, where the text lies on its side in that, the page turned by
 * its own rotation.
 */
export class Paragraph {
  /** With a space for each line wrap, and the line feed that closes the paragraph. */
  readonly text: string
  /** On the unrotated page. */
  readonly rect: Rect
  /** The turn from the unrotated page to the upright one. */
  readonly upright: RotatedBox
  readonly lines: ParagraphLine[] = []
  /** By offset. A line wrap and a line feed have no box. */
  readonly #chars: (PlacedChar | undefined)[] = []
  readonly #lineBefore?: Rect

  /** `page` has the page's own rotation; `rectBefore` is the last character of the paragraph before. */
  constructor(
    private readonly infos: readonly EachCharInfo[],
    page: RotatedBox,
    rectBefore?: Rect,
  ) {
    const rects = infos.flatMap((info) => info.rects)
    this.text = infos.map(({ text }) => text).join('')
    this.rect = getBoundingRect(rects)
    this.upright = { ...page, rotation: findUprightRotation(rects, page.rotation) }
    this.#lineBefore = rectBefore && rotateRect(this.upright, rectBefore)
    for (const info of infos) this.#add(info)
  }

  /** The line of a character; of one without a box, the line of the character before it. */
  lineAt(offset: number): ParagraphLine {
    return this.lines.findLast(({ start }) => start <= offset) ?? this.lines[0]
  }

  /**
   * One rect for each line that the range touches, as high as the line. An empty range has the box of the character
   * behind it. Where there is no box, an empty one stands at the right edge of the character before.
   */
  getLineRects([start, end]: Readonly<TextRange>): Rect[] {
    const chars = this.#chars.slice(start, Math.max(end, start + 1)).flatMap((char) => char ?? [])
    const rects = [...new Set(chars.map(({ line }) => line))].map((line): Rect => {
      const [left, , right] = getBoundingRect(chars.filter((char) => char.line === line).map(({ rect }) => rect))
      return [left, line.rect[1], right, line.rect[3]]
    })
    // The space at which a line wraps has no width.
    const visible = rects.filter(([left, , right]) => right > left)
    if (visible.length) return visible
    const { rect: line } = this.lineAt(start)
    const x = this.#chars.slice(0, start).findLast(Boolean)?.rect[2] ?? line[0]
    return [[x, line[1], x, line[3]]]
  }

  /** The room between the line of a character and the text above it; 0 when that is not known. */
  getSpaceAbove(offset: number): number {
    const line = this.lineAt(offset)
    const above = this.lines[this.lines.indexOf(line) - 1]?.rect ?? this.#lineBefore
    return above ? Math.max(line.rect[1] - above[3], 0) : 0
  }

  /** By how many characters the first line is indented. */
  get indent(): number {
    const first = this.#chars.find(Boolean)?.rect
    const second = this.lines.at(1)?.rect
    if (!first || !second || first[2] === first[0]) return 0
    return Math.max(Math.round((first[0] - second[0]) / (first[2] - first[0])), 0)
  }

  /** The offset of the character with this index on the page, or of the nearest one that can be edited. */
  getOffset(pageCharIndex: number): number {
    const editable = this.infos.filter(({ isValidChar }) => isValidChar)
    const before = editable.slice(0, -1).filter(({ index }) => index < pageCharIndex)
    return [...before.map(({ text }) => text).join('')].length
  }

  #add({ text, rects, isBreak, isValidChar }: EachCharInfo): void {
    const { length } = [...text]
    if (isBreak || !isValidChar || !rects.length) {
      this.#chars.length += length
      return
    }
    const [left, top, right, bottom] = rotateRect(this.upright, getBoundingRect(rects))
    const line = this.#extendLine([left, top, right, bottom])
    // The letters of a ligature share its box.
    const width = (right - left) / length
    for (let letter = 0; letter < length; letter++) {
      this.#chars.push({ line, rect: [left + letter * width, top, left + (letter + 1) * width, bottom] })
    }
  }

  /** By the boxes: the line numbers of the page's answer miss wraps between lines that are set tight or on their side. */
  #extendLine(rect: Rect): ParagraphLine {
    const last = this.lines.at(-1)
    const isNewLine = !last || (getRectCenter(rect)[1] > last.rect[3] && rect[0] < last.rect[2] - 1)
    const line = isNewLine ? { start: this.#chars.length, rect } : last
    if (isNewLine) this.lines.push(line)
    line.rect = getBoundingRect([line.rect, rect])
    return line
  }
}
