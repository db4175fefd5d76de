import { groupBy, partition } from 'lodash-es'
import { boxAround, boxBetween, centerX, centerY, heightOf, holdsCenter, toReadingFrame, widthOf } from '../../boxes'
import { joinRules, RULE_TOLERANCE, type Stroke } from '../../joinRules'
import type { Box, LayoutLine } from '../../PageLayout'
import { SEGMENT_SIZE } from '../../PaintedPath'
import { isThin, type Shape, type ShapeGroup, toGroup } from './Shape'

/** In em. More room above and below a line of text than this no cell or box leaves by itself. */
const MAX_ROOM = 3
/** In em, from the middle of a character to either side: what a line must touch to strike it out. */
const MIDDLE = 0.2
/** In em: so far the box of a text may reach beyond what it is highlighted with. */
const OVERHANG = 0.1
/** Rows may have two lines, where a blank one has one. */
const MAX_ROWS = 2
// In points.
const SAME_ROW = 1
/** Two round corners of a frame take up so much of a side. */
const MAX_CORNERS = 12

/** The part of each line that stands in the box. */
export function textIn(box: Box, lines: readonly LayoutLine[]): LayoutLine[] {
  return lines.flatMap((line) => {
    const [left, top, right, bottom] = line.box
    if (left > box[2] || right < box[0] || top > box[3] || bottom < box[1]) return []
    // a space is as wide as the tick box that it goes around
    const chars = line.chars.filter((char) => char.text !== ' ' && holdsCenter(box, char.box))
    return chars.length > 0 ? [{ ...line, chars, box: boxAround(chars) }] : []
  })
}

/** Whether something strikes text out, however crooked it is. An underline lies lower. */
export function strikesText(box: Box, lines: readonly LayoutLine[]): boolean {
  return lines.some(({ chars, direction, fontSize }) => {
    const [left, top, right, bottom] = toReadingFrame(box, direction)
    // a border beside the text may touch its first letter
    if (right - left < bottom - top) return false
    return chars.some((char) => {
      if (char.text === ' ') return false
      const own = toReadingFrame(char.box, direction)
      const reach = MIDDLE * fontSize
      return centerX(own) > left && centerX(own) < right && centerY(own) + reach > top && centerY(own) - reach < bottom
    })
  })
}

/** Whether a line goes below text, and no further than that. */
export function underlinesText(box: Box, lines: readonly LayoutLine[]): boolean {
  return lines.some(({ box: text, direction, fontSize }) => {
    const [[left, top, right, bottom], own] = [box, text].map((each) => toReadingFrame(each, direction))
    const reach = OVERHANG * fontSize
    const isBelow = top > centerY(own) && bottom < own[3] + reach
    return right - left > bottom - top && isBelow && left > own[0] - reach && right < own[2] + reach
  })
}

/** Whether lines go all across the net in both directions. Those of a table do, those between a chart's boxes don't. */
export function isTable({ shapes, box }: ShapeGroup): boolean {
  const { level, upright } = joinRules(edgesOf(shapes))
  const cross = (strokes: readonly Stroke[], length: number) =>
    strokes.some(({ from, to }) => to - from > length - MAX_CORNERS)
  return cross(level, widthOf(box)) && cross(upright, heightOf(box))
}

/** The tables of which a net is made, one upon the other: no upright line goes on from one to the next. */
export function partTables(net: ShapeGroup): ShapeGroup[] {
  if (isTable(net)) return [net]
  const { level, upright } = joinRules(edgesOf(net.shapes))
  const holds = (from: number, to: number, y: number) => from < y - RULE_TOLERANCE && to > y + RULE_TOLERANCE
  const joints = level.filter(
    ({ at }) => holds(net.box[1], net.box[3], at) && !upright.some(({ from, to }) => holds(from, to, at)),
  )
  const tableOf = ({ box }: Shape) => joints.filter(({ at }) => centerY(box) > at + RULE_TOLERANCE).length
  return Object.values(groupBy(net.shapes, tableOf)).map(toGroup)
}

/**
 * Whether there is nothing but the lines of a table, and shading that fills its cells. Where cells meet, a line goes on: no
 * corner stands by itself, as those of a chart's bars and of a plan's rooms do.
 */
export function isPlainTable(net: ShapeGroup): boolean {
  const lines = net.shapes.filter((shape) => !isShading(shape))
  return lines.length > 0 && isTable(toGroup(lines)) && fillsCells(net)
}

const isShading = (shape: Shape) => Boolean(shape.fill) && !isThin(shape.box)

function fillsCells({ shapes, box }: ShapeGroup): boolean {
  const [shading, lines] = partition(shapes, isShading)
  const { level, upright } = joinRules(edgesOf(lines))
  const goesOn = (strokes: readonly Stroke[], place: number, across: number) =>
    strokes.some(
      ({ at, from, to }) =>
        Math.abs(at - across) <= RULE_TOLERANCE && from < place - RULE_TOLERANCE && to > place + RULE_TOLERANCE,
    )
  const isAtEdge = (place: number, side: 0 | 1) =>
    place < box[side] + RULE_TOLERANCE || place > box[side + 2] - RULE_TOLERANCE
  const corners = [
    ...level.flatMap(({ at, from, to }) => [
      [from, at],
      [to, at],
    ]),
    ...upright.flatMap(({ at, from, to }) => [
      [at, from],
      [at, to],
    ]),
    ...shading.flatMap(({ box: [x1, y1, x2, y2] }) => [
      [x1, y1],
      [x2, y1],
      [x1, y2],
      [x2, y2],
    ]),
  ]
  return corners.every(([x, y]) => isAtEdge(x, 0) || isAtEdge(y, 1) || goesOn(level, x, y) || goesOn(upright, y, x))
}

/**
 * Whether it is the shading of a table's row: about a row above or below, the table goes on with a line or another shaded
 * row that is as wide.
 */
export function isShadedRow(net: ShapeGroup, others: readonly ShapeGroup[]): boolean {
  const shading = net.shapes.filter(isShading)
  if (shading.length === 0 || !fillsCells(net)) return false
  const row = boxAround(shading)
  return others.some((other) => {
    const parts = other.shapes.filter(isShading)
    const box = parts.length > 0 ? boxAround(parts) : other.box
    const gap = Math.max(box[1] - row[3], row[1] - box[3])
    const isAsWide = [0, 2].every((side) => Math.abs(box[side] - row[side]) <= RULE_TOLERANCE)
    return other !== net && isAsWide && gap > 0 && gap < MAX_ROWS * heightOf(row)
  })
}

/**
 * Whether shapes go where the text in them goes. The lines of a table do, whose rows are as high as what they hold,
 * which may be `images` with their captions, and so does the box around a paragraph; the walls of a plan don't.
 */
export function followsText(
  { shapes, box }: ShapeGroup,
  lines: readonly LayoutLine[],
  images: readonly Box[] = [],
): boolean {
  const texts = textIn(box, lines)
  if (texts.length === 0) return false
  const things = [...texts.map((text) => text.box), ...edgesOf(shapes), ...images]
  /** The middles of the lines that have neighbours or edges close above and below. */
  const fitting: number[] = []
  for (const { box: own, direction, fontSize } of texts) {
    const [along, across] = direction % 2 ? ([1, 0] as const) : ([0, 1] as const)
    let [before, behind] = [-Infinity, Infinity]
    const overhang = Math.max(SAME_ROW, OVERHANG * fontSize)
    for (const other of things) {
      if (other[along] > own[along + 2] || other[along + 2] < own[along]) continue
      if (other[across + 2] <= own[across] + overhang) before = Math.max(before, other[across + 2])
      else if (other[across] >= own[across + 2] - overhang) behind = Math.min(behind, other[across])
    }
    if (own[across] - before + behind - own[across + 2] > MAX_ROOM * fontSize) continue
    const middle = (own[across] + own[across + 2]) / 2
    const inRow = fitting.filter((other) => Math.abs(other - middle) < SAME_ROW)
    fitting.push(middle)
    // a calendar has a single row that is as low as its text
    if (fitting.length > texts.length / 4 || inRow.length > 1) return true
  }
  return false
}

function edgesOf(shapes: readonly Shape[]): Box[] {
  return shapes.flatMap(({ segments, box }) => {
    if (isThin(box)) return [box]
    const edges: Box[] = []
    for (let at = 0; at < segments.length; at += SEGMENT_SIZE) {
      edges.push(boxBetween(segments[at], segments[at + 1], segments[at + 4], segments[at + 5]))
    }
    return edges
  })
}
