import { compact, difference, map, maxBy, minBy, partition } from 'lodash-es'
import { boxAround, centerX, heightOf, holdsCenter, toPageFrame, toReadingFrame, widthOf } from '../../boxes'
import type { Box, Direction, LayoutBlock } from '../../PageLayout'
import type { Glyph } from '../../readGlyphs'
import { findOutlines } from './findOutlines'
import { TOUCH } from './joinTouching'
import { isErasure } from './readDrawings'
import type { Shape, ShapeGroup } from './Shape'

/** More than any form has. */
const MOST_OUTLINES = 2000
// In em.
/** The height of a box around one line of text. */
const MAX_HEIGHT = 2.4
const SAME_BASELINE = 0.1
/** From a field to the text that it stands in. */
const NEAR = 1
/** From a framed word to the next one: options may stand far apart. */
const FAR = 8
/** Between framed words and either side of their frame, and how much the two may differ. */
const MAX_ROOM = 1.3
const MAX_SHIFT = 0.4

interface Placed {
  glyph: Glyph
  box: Box
}

/** A box around text of one line. Boxes are in the reading frame. */
interface LineBox {
  outline: ShapeGroup
  box: Box
  direction: Direction
  em: number
  inside: Placed[]
  /** The characters of the line that stand next to it. */
  next: Placed[]
}

const isSameSize = (a: Box, b: Box) =>
  Math.abs(widthOf(a) - widthOf(b)) < TOUCH && Math.abs(heightOf(a) - heightOf(b)) < TOUCH

function readLineBox(outline: ShapeGroup, glyphs: readonly Glyph[]): LineBox[] {
  const first = glyphs.find((glyph) => holdsCenter(outline.box, glyph.box))
  if (!first) return []
  const { direction, fontSize: em } = first
  const box = toReadingFrame(outline.box, direction)
  if (heightOf(box) > MAX_HEIGHT * em) return []
  const across = direction % 2 ? 'x' : 'y'
  const line = glyphs
    .filter((glyph) => glyph.direction === direction && Math.abs(glyph[across] - first[across]) < SAME_BASELINE * em)
    .map((glyph) => ({ glyph, box: toReadingFrame(glyph.box, direction) }))
  const [inside, others] = partition(line, ({ glyph }) => holdsCenter(outline.box, glyph.box))
  const [before, behind] = partition(others, (other) => centerX(other.box) < box[0])
  return [{ outline, box, direction, em, inside, next: compact([maxBy(before, 'box.2'), minBy(behind, 'box.0')]) }]
}

/** How far the nearest text of the line stands from a box. */
const gapBeside = ({ box, em, next }: LineBox) =>
  Math.min(...next.map((other) => Math.max(other.box[0] - box[2], box[0] - other.box[2]) / em))

/** Whether a box is as large as its words. A field is as large as what may be entered there. */
function isFitted({ box, em, inside }: LineBox): boolean {
  const [left, , right] = boxAround(inside)
  const rooms = [left - box[0], box[2] - right]
  return Math.max(...rooms) < MAX_ROOM * em && Math.abs(rooms[0] - rooms[1]) < MAX_SHIFT * em
}

/**
 * The boxes around some of a line's words, where those next to them have none. `frames` were drawn around words, such as
 * the option that was chosen; `fields` were there to be filled.
 */
export function findLineBoxes(shapes: readonly Shape[], glyphs: readonly Glyph[]) {
  const outlines = findOutlines(shapes)
  const boxes = outlines.length > MOST_OUTLINES ? [] : outlines.flatMap((outline) => readLineBox(outline, glyphs))
  const countAround = ({ box }: Pick<Glyph, 'box'>) =>
    outlines.filter((outline) => holdsCenter(outline.box, box)).length
  /** Cells may have a border each, in which a word may have its own. */
  const isBoxed = ({ glyph }: Placed, { outline }: LineBox) => countAround(glyph) >= countAround(outline)
  const unfitted = difference(outlines, map(boxes.filter(isFitted), 'outline'))
  /** A field that is just filled is as large as others, and those for a date are as large as their figures. */
  function isField({ outline, box, direction, inside, next }: LineBox): boolean {
    if (unfitted.some((other) => isSameSize(other.box, outline.box))) return true
    if (!inside.every(({ glyph }) => /\d/.test(glyph.text))) return false
    const isInRow = (other: ShapeGroup) => Math.abs(toReadingFrame(other.box, direction)[1] - box[1]) < TOUCH
    return (
      next.some(({ glyph }) => /[年月日]/.test(glyph.text)) ||
      outlines.some((other) => other !== outline && isInRow(other))
    )
  }

  const inText = boxes.filter((box) => gapBeside(box) < FAR && !box.next.some((glyph) => isBoxed(glyph, box)))
  const [frames, fields] = partition(inText, (box) => isFitted(box) && !isField(box) && !isErasure(box.outline, shapes))
  return { frames, fields: fields.filter((box) => gapBeside(box) < NEAR) }
}

/** Lets what was entered in a field fill it: the rest of the field is no gap in its line. */
export function fillFields(fields: readonly LineBox[]): void {
  for (const { box, direction, inside } of fields) {
    const [first, last] = [minBy(inside, 'box.0'), maxBy(inside, 'box.2')]
    if (first) first.box[0] = box[0]
    if (last) last.box[2] = box[2]
    for (const { glyph, box: filled } of inside) glyph.box = toPageFrame(filled, direction)
  }
}

/** A frame changes what its words say. */
export function markFramed(blocks: readonly LayoutBlock[], frames: readonly LineBox[]): void {
  if (frames.length === 0) return
  for (const char of blocks.flatMap(({ lines }) => lines.flatMap(({ chars }) => chars))) {
    if (frames.some(({ outline }) => holdsCenter(outline.box, char.box))) char.looks = [...(char.looks ?? []), 'framed']
  }
}
