import { toReadingFrame } from '@platform/pdf-engine/layout/boxes'
import type { Box, Direction } from '@platform/pdf-engine/layout/PageLayout'
import { memoize } from 'lodash-es'
import type { Cell, Passage, Table } from '../../documents/Passage'
import type { Token } from '../../documents/Token'
import type { Place } from './Place'

export interface PlacedWord extends Place {
  token: Token
  /** The cell or the paragraph that it was read as a part of. */
  text: Cell | Passage
  /** In a print: its row, if it stands in a table. */
  row?: Passage
  isNote?: boolean
}

/** In points, for what has no type size of its own, such as a picture. */
const USUAL_SIZE = 10

/** A word that is broken over two lines counts where it begins. */
function placeOnPage(token: Token, text: Cell | Passage): PlacedWord[] {
  const [first] = token.chars
  if (!first) return []
  const { page, line } = first
  const last = token.chars.findLast((char) => char.line === line) ?? first
  const [a, b] = [toReadingFrame(first.box, line.direction), toReadingFrame(last.box, line.direction)]
  const box: Box = [Math.min(a[0], b[0]), Math.min(a[1], b[1]), Math.max(a[2], b[2]), Math.max(a[3], b[3])]
  // an index or a power stands on the line of its word
  if (token.styles?.some((style) => style === 'lowered' || style === 'raised'))
    [, box[1], , box[3]] = toReadingFrame(line.box, line.direction)
  return [{ token, text, page, area: line.direction, box, em: line.fontSize || USUAL_SIZE }]
}

const frameOf = ({ frame }: Cell, { page, area }: Place) =>
  frame?.page === page ? toReadingFrame(frame.box, area as Direction) : undefined

/** Of the places that a Word document's table is given: all that counts is that rows and columns stand apart. */
const CELL = { width: 100, gap: 20, em: USUAL_SIZE }

/** A cell that goes over several columns is aligned with none of them, but reaches into the last one. */
function boxOfCell(from: number, to: number): Box {
  const inset = 4 * Math.min(to - from - 1, 9)
  return [from * CELL.width + inset, 0, to * CELL.width - CELL.gap - 2 * inset, CELL.em]
}

/**
 * The words of some passages with their places. A Word document doesn't state any, but its tables tell rows and columns,
 * and its paragraphs stand by themselves.
 */
export function placeWords(passages: readonly Passage[]): PlacedWord[] {
  const areas = new Map<Table | Passage, number>()
  const widest = memoize(({ rows }: Table) => Math.max(...rows.map(({ cells }) => cells?.length ?? 0)))
  return passages.flatMap((passage, page): PlacedWord[] => {
    const { tokens, cells, table = passage } = passage
    if (tokens[0]?.node === undefined) {
      if (!cells)
        return tokens
          .flatMap((token) => placeOnPage(token, passage))
          .map((word) => ({ ...word, isNote: passage.isNote }))
      return cells.flatMap((cell) =>
        cell.tokens
          .flatMap((token) => placeOnPage(token, cell))
          .map((word) => ({
            ...word,
            frame: passage.table?.isSpaced ? undefined : frameOf(cell, word),
            row: passage,
          })),
      )
    }
    const area = areas.get(table) ?? areas.size
    areas.set(table, area)
    const isInner = Boolean(passage.table?.within?.length)
    // the cells of a row that lacks some may be printed wider
    const isWhole = passage.table && cells?.length === widest(passage.table)
    return (cells ?? [{ tokens } satisfies Cell]).flatMap((cell: Cell, column, row: Cell[]) => {
      const next = row.findIndex(({ isRest }, at) => at > column && !isRest)
      const box = boxOfCell(column, next < 0 ? row.length : next)
      const { tables = [] } = cell
      // what stands below a table inside the cell stands apart from what is above it
      const boxes = [0, ...tables].map((_, above): Box => {
        const top = above * CELL.width
        return above > 0 ? [box[0], top, box[2], top + CELL.em] : box
      })
      const countTablesAbove = ({ node }: Token) => tables.filter((table) => node && table < node.id).length
      return cell.tokens.map((token) => ({
        ...{ token, text: cell, page, area, isInner, em: CELL.em, cell: isWhole ? cell : undefined },
        box: boxes[countTablesAbove(token)],
      }))
    })
  })
}
