import { groupBy, partition, range } from 'lodash-es'
import { heightOf, widthOf } from './boxes'
import { MAX_BOX_GAP, MAX_BOX_SIZE } from './findGrids'
import { RULE_TOLERANCE } from './joinRules'
import type { Box } from './PageLayout'
import { splitBefore } from './whiteSpace'

// In points.
/** A box has room for a digit. */
const MIN_BOX_SIZE = 5
/** In points: the two edges of one line, and the ends of two that meet, are no further apart. */
const LINE = 1

const isNear = (a: number, b: number, tolerance = LINE) => Math.abs(a - b) <= tolerance

/** Cells side by side, no higher than a box for a digit, each closed by lines that begin and end at its corners. */
interface Row {
  box: Box
  /** How wide the widest of them is. */
  width: number
  rules: Box[]
}

/** The rows that upright lines of one height make. `levelAt` gives the level lines near a height. */
function findRows(uprights: readonly Box[], levelAt: (height: number) => Box[]): Row[] {
  const [[, top, , bottom]] = uprights
  const sorted = uprights.toSorted((a, b) => a[0] - b[0])
  const sides = splitBefore(sorted, ([x], [first]) => !isNear(x, first[0]))
  const sideAt = (x: number) => sides.findIndex(([first]) => isNear(first[0], x))
  const widthAt = (index: number) =>
    index < 0 || index + 2 > sides.length ? Infinity : sides[index + 1][0][0] - sides[index][0][0]
  // the border of a larger cell may happen to begin and end at corners too
  const isWhole = (from: number, to: number) => widthAt(from - 1) > MAX_BOX_SIZE && widthAt(to) > MAX_BOX_SIZE
  const [above, below] = [top, bottom].map((height) =>
    levelAt(height)
      .map((rule) => ({ rule, from: sideAt(rule[0]), to: sideAt(rule[2]) }))
      .filter(({ from, to }) => from >= 0 && (to === from + 1 || (to > from && isWhole(from, to)))),
  )
  const isClosed = (index: number) =>
    [above, below].every((lines) => lines.some(({ from, to }) => from <= index && to > index))
  const cells = range(sides.length - 1).filter(isClosed)
  const rows = splitBefore(cells, (cell, sofar) => {
    const last = sofar[sofar.length - 1]
    return cell - last > 2 || (cell - last === 2 && widthAt(last + 1) > MAX_BOX_GAP)
  })
  /** Whether a table goes on beyond a corner: both lines run further, and the next cell's begins there. */
  const goesOn = (index: number, step: number) => {
    const [[x]] = sides[index]
    const beyond = [top, bottom].map((height) =>
      levelAt(height).filter(([from, , to]) => from < x + step && to > x + step),
    )
    return beyond.every((lines) => lines.length > 0) && beyond.flat().some((rule) => isNear(rule[step > 0 ? 0 : 2], x))
  }
  const boxes = rows.filter((own) => !goesOn(own[0], -2 * LINE) && !goesOn(own[own.length - 1] + 1, 2 * LINE))
  return boxes.map((own) => {
    const [first, end] = [own[0], own[own.length - 1] + 1]
    const lines = [...above, ...below].filter(({ from, to }) => from >= first && to <= end)
    return {
      box: [sides[first][0][0], top, sides[end][0][0], bottom],
      width: Math.max(...own.map(widthAt)),
      rules: [...sides.slice(first, end + 1).flat(), ...lines.map(({ rule }) => rule)],
    }
  })
}

/**
 * The lines of boxes for one digit each, row by row, and all others. Such boxes may stand so close to the lines of a cell,
 * and to those in the cell below, that they would pass for one. A table's own cells have wider ones beside them, or rows
 * as long above or below.
 */
export function partDigitBoxes(rules: readonly Box[]): { boxes: Box[][]; others: Box[] } {
  const [upright, level] = partition(rules, (rule) => widthOf(rule) <= heightOf(rule))
  const short = upright.filter((rule) => heightOf(rule) >= MIN_BOX_SIZE && heightOf(rule) <= MAX_BOX_SIZE)
  const byHeight = groupBy(level, ([, y]) => Math.round(y))
  const levelAt = (height: number) =>
    [-1, 0, 1].flatMap((by) => byHeight[Math.round(height) + by] ?? []).filter(([, y]) => isNear(y, height))
  const rows = Object.values(groupBy(short, ([, top, , bottom]) => [top, bottom].map((y) => y.toFixed(1)))).flatMap(
    (own) => findRows(own, levelAt),
  )
  const isBelow = (upper: Box, lower: Box) =>
    isNear(upper[3], lower[1], RULE_TOLERANCE) && isNear(upper[0], lower[0]) && isNear(upper[2], lower[2])
  const boxes = rows
    .filter(({ width }) => width <= MAX_BOX_SIZE)
    .filter(({ box }) => !rows.some((other) => isBelow(box, other.box) || isBelow(other.box, box)))
    .map((row) => row.rules)
  const taken = new Set(boxes.flat())
  return { boxes, others: rules.filter((rule) => !taken.has(rule)) }
}
