import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { partition, sortBy } from 'lodash-es'
import type { Passage } from '../../documents/Passage'
import { isPicture, type Token } from '../../documents/Token'
import { heightTo, type Place } from './Place'
import type { PlacedWord } from './placeWords'

/** In points: the lines around the cells of a row meet so exactly. */
const ROUNDING = 1

export const turnOf = ({ chars }: Token) => chars[0]?.turn ?? 0

const framesOf = ({ cells = [] }: Passage) => cells.flatMap(({ frame }) => frame ?? [])

const overlap = (a: Box, b: Box) => a[1] < b[3] - ROUNDING && b[1] < a[3] - ROUNDING

/** Whether the cells of a row are equally high, and the text of each was written before the next one was begun. */
function isSingleRow(row: Passage): boolean {
  const boxes = framesOf(row).map(({ box }) => box)
  const areLevel = boxes.every((box) => [1, 3].every((edge) => Math.abs(box[edge] - boxes[0][edge]) < ROUNDING))
  const turns = row.cells?.map(({ tokens }) => tokens.filter((token) => !isPicture(token)).map(turnOf)) ?? []
  const written = sortBy(
    turns.filter((own) => own.length > 0),
    ([first]) => first,
  )
  return areLevel && written.every((own, at) => at === 0 || Math.min(...own) >= Math.max(...written[at - 1]))
}

/**
 * The rows of a document's words that lines draw by themselves, without a cell that they share with another one. Where lines draw
 * several rows as one, only the order of writing tells what is in which.
 */
export function findDrawnRows(words: readonly PlacedWord[]): Set<Passage> {
  const rows = [...new Set(words.flatMap(({ row }) => (row?.table?.isGrid ? row : [])))]
  const [single, others] = partition(rows, isSingleRow)
  const shared = others.flatMap(framesOf)
  const isBesideShared = (row: Passage) => {
    const [own] = framesOf(row)
    return shared.some((other) => own?.page === other.page && overlap(own.box, other.box))
  }
  return new Set(single.filter((row) => !isBesideShared(row)))
}

/**
 * The texts of a page in the order in which they were written, but each of the rows in `drawn` with all its cells, from the left:
 * a spreadsheet program writes some cells behind all others.
 */
export function gatherRows<Text extends Place & Pick<PlacedWord, 'row' | 'text'>>(
  written: readonly Text[],
  drawn: ReadonlySet<Passage>,
): Text[] {
  const columnOf = ({ row, text }: Text) => row?.cells?.indexOf(text) ?? 0
  const gathered: Text[] = []
  for (const text of written) {
    const { row } = text
    const isInRow = (other: Text) => other.row === row
    const isBehind = (other: Text) =>
      isInRow(other) ? columnOf(other) > columnOf(text) : other.row?.table === row?.table && heightTo(other, text) === 1
    const isDrawn = row !== undefined && drawn.has(row)
    const next = isDrawn ? gathered.findIndex(isBehind) : -1
    const last = isDrawn ? gathered.findLastIndex(isInRow) : -1
    gathered.splice(next >= 0 ? next : last >= 0 ? last + 1 : gathered.length, 0, text)
  }
  return gathered
}
