import { map, partition } from 'lodash-es'
import { boxAround, centerY } from '../../boxes'
import { MAX_BOX_GAP } from '../../findGrids'
import { RULE_TOLERANCE } from '../../joinRules'
import type { Box, LayoutLine } from '../../PageLayout'
import {
  followsText,
  isPlainTable,
  isShadedRow,
  isTable,
  partTables,
  strikesText,
  textIn,
  underlinesText,
} from './followsText'
import { areNear, joinNearby } from './joinNearby'
import { joinTouching } from './joinTouching'
import {
  isFrame,
  isPlain,
  isRound,
  isStraight,
  isThin,
  longSide,
  MAX_RULE_THICKNESS,
  type Shape,
  type ShapeGroup,
  toGroup,
} from './Shape'

// In points. Like the other distances here these lie between the whole pixels that browsers draw with.
const NEAR = 1.3
/** No icon or tick box is larger. */
const SMALL = 26
/** The joint of a border, or a dot of a dotted one. */
const SPECK = 2
/** The bars of a barcode are no further apart. */
const BAR_GAP = 5.6
const MIN_BARS = 8
/** In em. */
const MAX_BULLET = 0.45
/** The share of an axis or a frame along which a drawing on it reaches. */
const MIN_REACH = 0.4

/**
 * What is drawn on a page: everything that is neither a rule, a border nor shading, for these belong to the text and
 * change their size with it. `tables` may be some, too: they leave more room than their text needs. `covers` hide pictures
 * or strike them out.
 */
export function findDrawings(
  shapes: readonly Shape[],
  lines: readonly LayoutLine[],
  images: readonly Box[],
  { partsTables = false, covers = new Set<Shape>() } = {},
): { drawings: ShapeGroup[]; tables: ShapeGroup[] } {
  const strikes = (shape: Shape) => isThin(shape.box) && !isStraight(shape) && strikesText(shape.box, lines)
  const [plain, crooked] = partition(shapes, (shape) => isPlain(shape) && !strikes(shape) && !covers.has(shape))
  const parts = joinNearby(crooked, NEAR).map(toGroup)
  const borders: ShapeGroup[] = []
  /** What may be a table that leaves more room than its text needs. */
  const roomy: ShapeGroup[] = []
  const nets = joinTouching(plain).map(toGroup)
  const charBoxes = findCharBoxes(nets, lines)
  for (const net of nets) {
    const isTickBox = longSide(net.box) <= SMALL && textIn(net.box, lines).length === 0 && !charBoxes.has(net)
    if (!isTickBox && (isThin(net.box) || isFrame(net))) borders.push(net)
    else if (!isTextTable(net, lines, images)) (isTickBox || !partsTables ? parts : roomy).push(net)
  }
  // what lies on a picture or a signature hides it
  const hidesNothing = ({ box }: Shape) =>
    textIn(box, lines).length === 0 && ![...images, ...map(parts, 'box')].some((other) => areNear(other, box, 0))
  const [tables, others] = partition(
    roomy,
    (net) => isPlainTable(withFrame(net, borders)) || (isShadedRow(net, nets) && net.shapes.every(hidesNothing)),
  )
  parts.push(...others)
  parts.push(...findBarcodes([...borders, ...parts], lines))
  const drawings = joinNearby(parts, NEAR)
    .map(joinGroups)
    .filter((drawing) => {
      const isPart = longSide(drawing.box) < SPECK || isThin(drawing.box) || isBullet(drawing, lines)
      return !isPart || drawing.shapes.some((shape) => strikes(shape) || covers.has(shape))
    })
  return { drawings: addFrames(drawings, borders, lines), tables }
}

/** The boxes for one character each, and the empty ones in a row with a digit: these are no tick boxes. */
function findCharBoxes<T extends { box: Box }>(boxes: readonly T[], lines: readonly LayoutLine[]): Set<T> {
  const small = boxes.filter(({ box }) => !isThin(box) && longSide(box) <= SMALL)
  const textOf = ({ box }: T) => textIn(box, lines).flatMap(({ chars }) => chars.map(({ text }) => text))
  const filled = new Map(small.map((box) => [box, textOf(box)] as const).filter(([, { length }]) => length === 1))
  if (filled.size === 0) return new Set()
  const inRows = joinNearby(small, MAX_BOX_GAP).flatMap((near) => {
    const digits = near.filter((box) => /\d/.test(filled.get(box)?.[0] ?? ''))
    return near.filter(({ box }) =>
      digits.some((digit) => Math.abs(digit.box[1] - box[1]) < NEAR && Math.abs(digit.box[3] - box[3]) < NEAR),
    )
  })
  return new Set([...filled.keys(), ...inRows])
}

/** A double frame stands apart from the lines inside it. */
function withFrame(net: ShapeGroup, borders: readonly ShapeGroup[]): ShapeGroup {
  const frames = borders.filter(({ box }) =>
    box.every((edge, side) => Math.abs(edge - net.box[side]) <= RULE_TOLERANCE),
  )
  return joinGroups([net, ...frames])
}

/** Whether it is a table or several, the fields of a form that stand one upon the other, or what words are highlighted with. */
function isTextTable(net: ShapeGroup, lines: readonly LayoutLine[], images: readonly Box[]): boolean {
  const isBox = (shape: Shape) => !isThin(shape.box) && isFrame(toGroup([shape]))
  // that of a blank or a comma is no box, and words may be underlined as well
  const isHighlight = (shape: Shape) => (shape.fill && !shape.stroke) || underlinesText(shape.box, lines)
  if (isTable(net) || net.shapes.every(isBox) || net.shapes.every(isHighlight)) return followsText(net, lines, images)
  // boxes for one character each may touch the table's border
  const charBoxes = findCharBoxes(net.shapes, lines)
  const table = toGroup(net.shapes.filter((shape) => !charBoxes.has(shape)))
  return partTables(table).every((part) => isTable(part) && followsText(part, lines, images))
}

const joinGroups = (groups: readonly ShapeGroup[]) => toGroup([...new Set(groups.flatMap(({ shapes }) => shapes))])

function findBarcodes(groups: readonly ShapeGroup[], lines: readonly LayoutLine[]): ShapeGroup[] {
  const bars = groups.filter(({ shapes }) => shapes.every(({ box }) => isThin(box)))
  return joinNearby(bars, BAR_GAP)
    .map(joinGroups)
    .filter(
      (group) => group.shapes.length >= MIN_BARS && !isThin(group.box) && !isFrame(group) && !followsText(group, lines),
    )
}

/** The dot, ring or square before an item of a list. */
function isBullet({ box, shapes }: ShapeGroup, lines: readonly LayoutLine[]): boolean {
  const line = lines.find((line) => centerY(box) > line.box[1] && centerY(box) < line.box[3])
  return (
    line !== undefined &&
    longSide(box) < MAX_BULLET * line.fontSize &&
    shapes.every((shape) => isPlain(shape) || isRound(shape))
  )
}

/** Adds the axes and the grid of a chart, and the box that something was drawn in. They show where and how large it is. */
function addFrames(drawings: ShapeGroup[], borders: readonly ShapeGroup[], lines: readonly LayoutLine[]): ShapeGroup[] {
  let framed = drawings
  for (const border of borders) {
    const near = framed.filter(({ box }) => areNear(box, border.box, 0))
    const inside = isThin(border.box) ? near.filter(({ box }) => fills(box, border.box)) : near
    const around = boxAround(inside)
    if (longSide(around) <= SMALL || !fills(around, border.box) || followsText(border, lines)) continue
    framed = [...framed.filter((drawing) => !inside.includes(drawing)), joinGroups([border, ...inside])]
  }
  return framed
}

const fills = (drawing: Box, frame: Box) =>
  ([0, 1] as const).every((axis) => {
    const length = frame[axis + 2] - frame[axis]
    const shared = Math.min(drawing[axis + 2], frame[axis + 2]) - Math.max(drawing[axis], frame[axis])
    return shared > length * MIN_REACH || (shared >= 0 && length < MAX_RULE_THICKNESS)
  })
