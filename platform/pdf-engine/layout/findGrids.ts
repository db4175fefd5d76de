import { areaOf, centerX, centerY, holdsCenter } from './boxes'
import { RULE_TOLERANCE, type Stroke, type Strokes } from './joinRules'
import type { Box } from './PageLayout'
import { type Group, type Placed, splitBefore } from './whiteSpace'

/** More than any table has; beyond it the lines are those of a chart or of squared paper. */
const MAX_CELLS = 5000

/** In points: how wide and how high a box for one digit is at most, and what lies between two of them. */
export const MAX_BOX_SIZE = 36
export const MAX_BOX_GAP = 8

/** The drawn lines of one table. */
export interface Grid extends Strokes {
  box: Box
  /** The edges of its columns and of its rows, the outer ones included, which need not be drawn. */
  xs: number[]
  ys: number[]
}

const reaches = ({ from, to }: Stroke, at: number) => at >= from - RULE_TOLERANCE && at <= to + RULE_TOLERANCE
const passes = ({ from, to }: Stroke, at: number) => at > from + RULE_TOLERANCE && at < to - RULE_TOLERANCE

function toGrid(net: Strokes): Grid {
  const [xs, ys] = [edgesOf(net.upright, net.level), edgesOf(net.level, net.upright)]
  return { ...net, xs, ys, box: [xs[0], ys[0], xs[xs.length - 1], ys[ys.length - 1]] }
}

const isForDigits = ({ xs, ys }: Grid) =>
  ys.length === 2 &&
  [xs, ys].every((edges) => edges.slice(1).every((edge, index) => edge - edges[index] <= MAX_BOX_SIZE))

/** Boxes for one digit each, side by side, are one row, whether they touch or not. */
function joinBoxes(grids: readonly Grid[]): Grid[] {
  const boxes = grids.filter(isForDigits).sort((a, b) => a.ys[0] - b.ys[0] || a.ys[1] - b.ys[1] || a.xs[0] - b.xs[0])
  const rows = splitBefore(boxes, ({ xs, ys }, before) => {
    const last = before[before.length - 1]
    return ys.some((y, index) => y !== last.ys[index]) || xs[0] - last.box[2] > MAX_BOX_GAP
  })
  const joined = rows.map((row) =>
    toGrid({ level: row.flatMap(({ level }) => level), upright: row.flatMap(({ upright }) => upright) }),
  )
  return [...grids.filter((grid) => !isForDigits(grid)), ...joined]
}

/** The lines that hang together. */
function findNets({ level, upright }: Strokes): Strokes[] {
  let nets: Strokes[] = []
  for (const stroke of level) {
    const met = upright.filter((other) => reaches(stroke, other.at) && reaches(other, stroke.at))
    // an underline may begin at a border, but neither crosses it nor runs on to the next one
    if (met.length < 2 && !met.some(({ at }) => passes(stroke, at))) continue
    const joined = nets.filter((net) => met.some((other) => net.upright.includes(other)))
    nets = nets.filter((net) => !joined.includes(net))
    nets.push({
      level: [...joined.flatMap((net) => net.level), stroke],
      upright: [...new Set([...joined.flatMap((net) => net.upright), ...met])],
    })
  }
  return nets
}

/** The nets of lines that part at least two columns, the smallest first. `boxes` are rows of boxes for digits. */
export function findGrids(strokes: Strokes, boxes: readonly Strokes[]): Grid[] {
  const nets = [...findNets(strokes), ...boxes.flatMap(findNets)]
  return joinBoxes(nets.map(toGrid))
    .filter(({ xs, ys }) => xs.length > 2 && ys.length > 1 && xs.length * ys.length <= MAX_CELLS)
    .sort((a, b) => areaOf(a.box) - areaOf(b.box))
}

/** Where the strokes lie, and where those that cross them end on an open side. */
function edgesOf(strokes: readonly Stroke[], crossing: readonly Stroke[]): number[] {
  const edges = [...new Set(strokes.map(({ at }) => at))].sort((a, b) => a - b)
  const from = Math.min(...crossing.map((stroke) => stroke.from))
  const to = Math.max(...crossing.map((stroke) => stroke.to))
  if (edges[0] - from > RULE_TOLERANCE) edges.unshift(from)
  if (to - edges[edges.length - 1] > RULE_TOLERANCE) edges.push(to)
  return edges
}

/** A grid's cells, row by row, with the items that stand in them. Where a line is missing, cells are merged. */
export function fillGrid({ box, xs, ys, level, upright }: Grid, items: readonly Placed[]): (Group | undefined)[][] {
  const isDrawn = (strokes: Stroke[], edge: number, from: number, to: number) =>
    strokes.some((stroke) => stroke.at === edge && stroke.from < (from + to) / 2 && stroke.to > (from + to) / 2)
  /** For each place the cell that covers it. */
  const covering: Group[][] = []
  const rows = ys.slice(1).map((bottom, row) => {
    covering.push([])
    return xs.slice(1).map((right, column) => {
      const [left, top] = [xs[column], ys[row]]
      const merged =
        (!isDrawn(upright, left, top, bottom) && covering[row][column - 1]) ||
        (!isDrawn(level, top, left, right) && covering[row - 1]?.[column])
      const cell = merged || { items: [], box: [left, top, right, bottom] }
      cell.box = [cell.box[0], cell.box[1], Math.max(cell.box[2], right), bottom]
      covering[row].push(cell)
      return merged ? undefined : cell
    })
  })
  const indexIn = (edges: number[], at: number) =>
    edges.findLastIndex((edge, index) => edge <= at && index < edges.length - 1)
  for (const item of items.filter((item) => holdsCenter(box, item.box))) {
    covering[indexIn(ys, centerY(item.box))][indexIn(xs, centerX(item.box))].items.push(item)
  }
  return rows
}
