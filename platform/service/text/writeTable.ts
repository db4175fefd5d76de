import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { range, uniq } from 'lodash-es'
import type { Table } from '../documents/Passage'
import { union } from '../documents/rectMaps'
import type { TextBlock } from './DocumentText'
import { blankAfter, spellOut, type TextChar, type TextWriter } from './TextWriter'

/** In points: a cell that ends no further than this beyond a line does not cross it. */
const TOLERANCE = 1

interface CellOnPage {
  chars: TextChar[]
  /** Where the cell is. It has no box where another cell covers its place. */
  box?: Box
}

/** Writes a table, with one block for each page that it reaches. Tabs part its cells, line breaks its rows. */
export function writeTable(writer: TextWriter, table: Table): void {
  const rows = table.rows.map(({ cells = [] }) =>
    cells.map(({ tokens, frame }) => ({ chars: spellOut(tokens), frame })),
  )
  const pagesOfRow = rows.map((cells) => uniq(cells.flatMap(({ chars }) => chars.map(({ page }) => page))))

  for (const [part, page] of uniq(pagesOfRow.flat()).entries()) {
    const cells = rows
      .filter((_, row) => pagesOfRow[row].includes(page))
      .map((row) =>
        row.map(({ chars: all, frame }): CellOnPage => {
          const chars = all.filter((char) => char.page === page)
          const boxes = frame?.page === page ? [frame.box] : chars.map(({ box }) => box)
          return { chars, box: boxes.length > 0 ? boxes.reduce(union) : undefined }
        }),
      )
    const written = cells.map((row) =>
      row.map(({ chars }, column) => {
        const last = chars.at(-1)
        const endsRow = row.slice(column + 1).every((cell) => cell.chars.length === 0)
        return writer.write(last ? [...chars, blankAfter(last, endsRow ? '\n' : '\t')] : [])
      }),
    )
    const [{ from }, { to }] = [written[0][0], written.flat().at(-1) ?? written[0][0]]
    writer.blocks.push({ type: 'table', page, continued: part > 0, from, to, rows: written, ...measureGrid(cells) })
    writer.breakLine()
  }
}

function measureGrid(cells: readonly CellOnPage[][]): Pick<TextBlock, 'outline' | 'grid' | 'merged'> {
  const outline = cells.flatMap((row) => row.flatMap(({ box }) => (box ? [box] : []))).reduce(union)
  const byColumn = range(Math.max(...cells.map((row) => row.length))).map((column) => cells.map((row) => row[column]))
  const [lefts, tops] = [startsOf(byColumn, 0, outline), startsOf(cells, 1, outline)]

  const covered = (starts: number[], first: number, end: number) =>
    range(first, starts.length).filter((index) => index === first || starts[index] < end - TOLERANCE)
  const merged = cells.flatMap((row, top) =>
    row.flatMap(({ box }, left) => {
      if (!box) return []
      const places = covered(tops, top, box[3]).flatMap((y) =>
        covered(lefts, left, box[2]).map((x): [number, number] => [y, x]),
      )
      const group = places.filter(([y, x], index) => index === 0 || !cells[y][x]?.box)
      return group.length > 1 ? [group] : []
    }),
  )
  const inner = (starts: number[], axis: 0 | 1) => starts.slice(1).map((start) => start - outline[axis])
  return { outline, grid: { columns: inner(lefts, 0), rows: inner(tops, 1) }, merged }
}

/** Where each column or row begins. One without a cell of its own has no width. */
function startsOf(lanes: readonly (readonly (CellOnPage | undefined)[])[], axis: 0 | 1, outline: Box): number[] {
  let next = outline[axis + 2]
  const starts = lanes.toReversed().map((lane) => {
    next = Math.min(next, ...lane.flatMap((cell) => cell?.box?.[axis] ?? []))
    return next
  })
  return starts.reverse()
}
