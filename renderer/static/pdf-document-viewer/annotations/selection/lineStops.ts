import type { PageTextQueries } from '@viewer/core/pageText/PageTextQueries'
import { type ElementBlockInfo, getRectCenter, isTableCell, type Point, type Rect } from '@viewer/core/viewerUtils'

/** How far from the point asked, in points, the first character of a row may stand. */
const ROW_START_TOLERANCE = 5

/** Where in a block the engine is asked for its character. The corner is also asked when the centre has none. */
export type RowStartPoint = 'center' | 'corner'

export interface TableRowBreak {
  tableId: ElementBlockInfo['tableId']
  /** The first cell of a row, or the block after the table. */
  nextOutline: Rect
}

/** The places at which the Up and Down keys stop, `start` among them: one in each line, and in each row of a table. */
export async function findLineStops(page: PageTextQueries, start: number, askAt: RowStartPoint): Promise<number[]> {
  const findNeighbors = (direction: -1 | 1) =>
    page.selectTextService.getNeighborIndexes({ pageIndex: page.pageNumber - 1, start, direction })
  const [above, below, tables] = await Promise.all([findNeighbors(-1), findNeighbors(1), findRowStarts(page, askAt)])
  return mergeTableRowBreaks([...above.toReversed(), ...below], tables, start)
}

export function getTableRowBreaks(blocks: readonly ElementBlockInfo[]): TableRowBreak[] {
  return blocks.slice(1).flatMap((next, position) => {
    const block = blocks[position]
    const cell = isTableCell(block) ? block.row !== next.row && block : isTableCell(next) && next
    return cell && next.outline ? { tableId: cell.tableId, nextOutline: next.outline } : []
  })
}

/** Inside each table the starts of its rows take the place of the lines. */
export function mergeTableRowBreaks(lines: readonly number[], tables: readonly number[][], start: number): number[] {
  const stops = [...lines]
  for (const rows of tables) {
    const first = stops.findIndex((stop) => stop >= rows[0])
    const after = stops.findIndex((stop) => stop > rows[rows.length - 1])
    if (first >= 0 && after >= 0) stops.splice(first, after - first, ...rows)
    else stops.push(...rows)
  }
  return [...new Set([...stops, start])].sort((a, b) => a - b)
}

/** For each table of the page, the characters at which its rows and the block after it start. */
async function findRowStarts(page: PageTextQueries, askAt: RowStartPoint): Promise<number[][]> {
  const breaks = getTableRowBreaks(await page.getElementBlockInfos())
  const starts = await Promise.all(breaks.map(({ nextOutline }) => findCharIn(page, nextOutline, askAt)))
  const tables = new Map<TableRowBreak['tableId'], number[]>()
  for (const [position, { tableId }] of breaks.entries()) {
    if (starts[position] >= 0) tables.set(tableId, [...(tables.get(tableId) ?? []), starts[position]])
  }
  return [...tables.values()]
}

async function findCharIn(page: PageTextQueries, outline: Rect, askAt: RowStartPoint): Promise<number> {
  const [x1, y1, x2, y2] = outline
  const xTolerance = Math.min(ROW_START_TOLERANCE, (x2 - x1) / 2)
  const yTolerance = Math.min(ROW_START_TOLERANCE, (y2 - y1) / 2)
  const ask = async (point: Point) => (await page.getNearPointIndexes(...point, xTolerance, yTolerance))[1]
  const atCenter = askAt === 'center' ? await ask(getRectCenter(outline)) : -1
  return atCenter >= 0 ? atCenter : ask([x1 + xTolerance, y1 + yTolerance])
}
