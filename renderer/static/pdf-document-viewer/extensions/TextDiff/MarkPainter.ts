/*
 * Turns one planned text change into SVG shapes and a record of where they lie. The paragraph's
 * line boxes are scaled to CSS pixels, the shapes are built there, and the same geometry is
 * converted back to the unrotated page for the record. Insertions and replacements also need a box
 * for the new text, so they wait until the page has told which candidate place overlaps least.
 * Scale and font are fixed on construction, so another zoom needs another painter.
 */
import { type Point, type Rect, scaleRect, toPagePoint, toPageRect, type ViewportInfo } from '@viewer/core/viewerUtils'
import { countTextLines, type Font, measureTextWidth } from './dom'
import { drawAddMark, drawDeleteMark, drawReplaceMark } from './drawings/drawMarks'
import { drawSwapMark } from './drawings/drawSwapMark'
import { PROOFREAD_MARK_STYLE } from './drawings/markStyle'
import { ProofreadMarkBuilder } from './drawings/ProofreadMarkBuilder'
import { placeAddedTextBox, type Side, type TextBox } from './drawings/placeAddedTextBox'
import type { Paragraph } from './Paragraph'
import type { TextMarkSpec } from './planMarks'
import { type TextChange, TextChangeType, type TextRange } from './TextChange'
import type { MarkInfo, TextDiffPageMarks } from './TextDiffPageMarks'

// In CSS pixels: marks keep their weight at every zoom.
const FONT_SIZE = 12
const LINE_HEIGHT = 15.6
/**
 * Added for each character to the measured width of a new text.
 */
const LETTER_SPACING = 0.12
/** A leader's level run, and the slanted stroke before it in a replacement. */
const LEADER_RUN = 30
const LEADER_SLANT = 10
/** How far a leader rises where the lines leave room for it, and what it keeps free of that room. */
const ADD_RISE = 4 + LINE_HEIGHT / 2
const REPLACE_RISE = 8
/**
 * In a replacement the frame's height delta is added to this.
 */
const CLEARANCE = 4

/**
 * The elements are in CSS pixels at the painter's zoom, while `info` is in coordinates of the
 * unrotated page.
 */
export interface PaintedMark {
  elements: SVGElement[]
  info: MarkInfo
}

/** Makes the shapes of one paragraph's marks at one zoom, in CSS pixels of the upright page. */
export class MarkPainter {
  /** From the unrotated page to the shapes' pixels. */
  readonly view: ViewportInfo
  readonly #font: Font

  constructor(
    private readonly paragraph: Paragraph,
    private readonly page: TextDiffPageMarks,
    scale: number,
    { fontStyle, fontWeight, fontFamily }: Font,
  ) {
    // The scale comes last so that it replaces one that `upright` may carry.
    this.view = { ...paragraph.upright, scale }
    this.#font = { fontStyle, fontWeight, fontFamily, fontSize: `${FONT_SIZE}px` }
  }

  /**
   * Only a replacement and a swap read the second change. Every type not named here is painted as
   * a deletion.
   */
  async paint({ changeType, changes: [first, second], addTextRectDirection }: TextMarkSpec): Promise<PaintedMark> {
    if (changeType === TextChangeType.ADD) return this.#paintInsertion(first, addTextRectDirection)
    if (changeType === TextChangeType.REPLACE) return this.#paintReplacement(first, second, addTextRectDirection)
    if (changeType === TextChangeType.SWAP) return this.#paintSwap(first.anchorIndexes, second.anchorIndexes)
    return this.#paintDeletion(first.anchorIndexes)
  }

  #paintDeletion(range: TextRange): PaintedMark {
    const lines = this.#getLineRects(range)
    const [, top, right] = lines[lines.length - 1]
    // The sign sits at the upper right corner of the last line: with right 100 and top 50 it is
    // [94, 41, 115, 51]. It is recorded in the place of an added text's box.
    const sign: Rect = [right - 6, top - 9, right + 15, top + 1]
    return { elements: drawDeleteMark(lines), info: this.#describe(lines, sign) }
  }

  async #paintInsertion({ anchorIndexes, value }: TextChange, side: Side): Promise<PaintedMark> {
    const [[x, top, , bottom]] = this.#getLineRects(anchorIndexes)
    // The leader climbs from the foot of the line at the insertion point to this height, then runs
    // level to the box.
    const y = top - this.#getRise(anchorIndexes[0], ADD_RISE, CLEARANCE)
    const box = await this.#placeBox(value, [x, y], LEADER_RUN, side)
    const leader: Point[] = [
      [x, bottom],
      [x, y],
      [x + toward(box) * LEADER_RUN, y],
    ]
    // No line boxes are recorded, as an insertion covers no existing text.
    return { elements: drawAddMark(leader, box), info: this.#describe([], box.paintedRect, leader) }
  }

  async #paintReplacement({ anchorIndexes }: TextChange, { value }: TextChange, side: Side): Promise<PaintedMark> {
    const lines = this.#getLineRects(anchorIndexes)
    const [left, top, right] = ProofreadMarkBuilder.toFrameRect(lines[0])
    // The leader starts at the middle of the first line's frame, even if the replaced text runs
    // over several lines.
    const x = (left + right) / 2
    const clearance = CLEARANCE + PROOFREAD_MARK_STYLE.TEXT_RECT_HEIGHT_DELTA
    const y = top - this.#getRise(anchorIndexes[0], REPLACE_RISE, clearance)
    // The box begins 40 pixels from the start point, where slant and level run end. It has to be
    // placed before the leader is built, because its side decides the leader's direction.
    const box = await this.#placeBox(value, [x, y], LEADER_SLANT + LEADER_RUN, side)
    const leader: Point[] = [
      [x, top],
      [x + toward(box) * LEADER_SLANT, y],
      [x + toward(box) * (LEADER_SLANT + LEADER_RUN), y],
    ]
    return { elements: drawReplaceMark(lines, leader, box), info: this.#describe(lines, box.paintedRect, leader) }
  }

  #paintSwap(firstRange: TextRange, secondRange: TextRange): PaintedMark {
    const [first, second] = [this.#getLineRects(firstRange), this.#getLineRects(secondRange)]
    // Ranges [2, 4] and [7, 9] have [4, 7] between them. For [2, 4] and [4, 6], which adjoin,
    // there is nothing between, and the same holds if the first range does not come before the
    // second.
    const between = firstRange[1] < secondRange[0] ? this.#getLineRects([firstRange[1], secondRange[0]]) : undefined
    const info = this.#describe([...first, ...second, ...(between ?? [])])
    return { elements: drawSwapMark(first, second, between), info }
  }

  #getLineRects(range: TextRange): Rect[] {
    return this.paragraph.getLineRects(range).map((rect) => scaleRect(rect, this.view.scale))
  }

  /** Between lines that are close, a leader runs along the middle of the gap. */
  #getRise(offset: number, fullRise: number, clearance: number): number {
    // A space of 10 at scale 1.5 with clearance 4 leaves 11, so the rise is 5.5. A space of 20
    // leaves 26, whose half is cut to the full rise of 11.8 for an insertion.
    const space = this.paragraph.getSpaceAbove(offset) * this.view.scale - clearance
    // Without room left the full rise is used, and the leader may then reach into the line above.
    return space > 0 ? Math.min(space / 2, fullRise) : fullRise
  }

  #placeBox(value: string, startPoint: Point, offsetX: number, addTextRectDirection: Side): Promise<TextBox> {
    const { width, height, rotation, scale } = this.view
    // A quarter turn swaps the sides: 600 by 800 at 90 degrees is 800 across and 600 down.
    const [across, down] = rotation % 180 === 0 ? [width, height] : [height, width]
    // Pasted line feeds and tabs would take more room than is measured.
    const text = value.replace(/[\t\n\r]/g, ' ')
    // Letter spacing is counted by code point and the sum rounded up, so ten characters add 1.2
    // pixels before rounding.
    return placeAddedTextBox({
      text,
      textWidth: Math.ceil(measureTextWidth(text, this.#font) + [...text].length * LETTER_SPACING),
      countLines: (width) => countTextLines(text, width, this.#font),
      lineHeight: LINE_HEIGHT,
      fontSize: FONT_SIZE,
      startPoint,
      offsetX,
      pageWidth: across * scale,
      pageHeight: down * scale,
      addTextRectDirection,
      getMinOverlapAreaRect: async (candidates) => {
        // Overlaps are compared in page coordinates, so the candidates are converted first and the
        // chosen one is mapped back by its position.
        const onPage = candidates.map((rect) => toPageRect(this.view, rect))
        // `indexOf` compares by identity: the page must return one of the very arrays it was
        // given, since an equal copy would not be found.
        return candidates[onPage.indexOf(await this.page.getMinOverlapAreaRect(onPage))]
      },
    })
  }

  /**
   * A swap passes neither box nor leader, so those two fields stay undefined.
   */
  #describe(lines: readonly Rect[], box?: Rect, leader?: readonly Point[]): MarkInfo {
    return {
      rects: lines.map((rect) => toPageRect(this.view, rect)),
      addTextRect: box && toPageRect(this.view, box),
      polylinePoints: leader?.map((point) => toPagePoint(this.view, point)),
    }
  }
}

/**
 * The sign for horizontal steps: from x = 200 a level run of 30 ends at 230 on the right and at
 * 170 otherwise.
 */
function toward({ side }: TextBox): 1 | -1 {
  return side === 'right' ? 1 : -1
}
