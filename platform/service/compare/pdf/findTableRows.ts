import type { Box, LayoutLine } from '@platform/pdf-engine/layout/PageLayout'

/** Longer texts side by side are columns of prose, in characters per line. */
const LONGEST_USUAL_CELL = 22

/** Gathers lines whose extents along one axis (0 across, 1 down) overlap, in the order of that axis. */
function cluster(lines: readonly LayoutLine[], axis: 0 | 1): LayoutLine[][] {
  // the boxes of closely set lines touch, so only their middle part counts
  const extent = (box: Box) => {
    const inset = axis === 1 ? (box[3] - box[1]) / 5 : 0
    return [box[axis] + inset, box[axis + 2] - inset]
  }
  const clusters: LayoutLine[][] = []
  let end = Number.NEGATIVE_INFINITY
  for (const line of lines.toSorted((a, b) => a.box[axis] - b.box[axis])) {
    const [from, to] = extent(line.box)
    if (from > end) clusters.push([])
    clusters.at(-1)?.push(line)
    end = Math.max(end, to)
  }
  return clusters
}

/** A row is its cells from left to right, a cell its lines from top to bottom. */
export type TableRow = LayoutLine[][]

function isTable(rows: TableRow[]): boolean {
  const lengths = rows.flat(2).map(({ chars }) => chars.length)
  const short = lengths.filter((length) => length <= LONGEST_USUAL_CELL)
  return rows.length >= 2 && short.length >= lengths.length / 2
}

/** The tables of a page: two or more bands of text in a row that each fall apart into short cells. */
export function findTableRows(lines: readonly LayoutLine[]): TableRow[][] {
  const upright = lines.filter(({ direction }) => direction === 0)
  const runs: TableRow[][] = [[]]
  for (const band of cluster(upright, 1)) {
    const cells = cluster(band, 0).map((cell) => cell.sort((a, b) => a.box[1] - b.box[1]))
    if (cells.length >= 2) runs.at(-1)?.push(cells)
    else runs.push([])
  }
  return runs.filter(isTable)
}
