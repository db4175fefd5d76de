import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import type { Passage } from '../../documents/Passage'
import { textOf } from '../../documents/Token'

/** "12", "12." or "（12）", alone in its cell. */
const ROW_NUMBER = /^[(（]?(\d{1,6})[.、．)）]?$/
/** What heads a column that only counts. Months, lots and quantities are values, also where they run from 1 on. */
const HEAD =
  /^(序号?|编号|番号|項番|项次|项号|行号|№|#|id|index|item|pos(ition)?\.?|s\/n|((item|line|row|serial|s[rl]?|lfd)\.? ?)?(no|nr|n[°º]|num(ber)?|nummer)\.?)$/i
/** One row in so many may break the count: another was deleted, or a number was typed twice. */
const ROWS_PER_BREAK = 10

const firstText = ({ cells = [] }: Passage) => textOf(cells[0]?.tokens ?? [])
const hasOneCell = ({ cells = [] }: Passage) => cells.filter(({ tokens }) => tokens.length > 0).length === 1

/** The rows of one table, or of its part on a page, with their numbers. None unless all that these do is count. */
function findNumbered(rows: readonly Passage[], before: number) {
  const numbered = rows.flatMap((row, index) => {
    const number = ROW_NUMBER.exec(firstText(row))?.[1]
    return number ? [{ row, index, number: Number(number) }] : []
  })
  if (numbered.length === 0 || ![1, before + 1].includes(numbered[0].number)) return []
  const head = rows.slice(0, numbered[0].index).findLast((row) => firstText(row) && !hasOneCell(row))
  const breaks = numbered.slice(1).filter(({ number, index }, at) => {
    const isSection = head !== undefined && number === 1 && index > numbered[at].index + 1
    return number !== numbered[at].number + 1 && !isSection
  })
  const isCount = (!head || HEAD.test(firstText(head))) && breaks.length * ROWS_PER_BREAK <= numbered.length
  return isCount ? numbered : []
}

function findNumberedRows(passages: readonly Passage[]): Passage[] {
  let last = 0
  const tables = splitBefore(
    passages.filter(({ table }) => table),
    (row, [first]) => row.table !== first.table,
  )
  return tables.flatMap((rows) => {
    const numbered = findNumbered(rows, last)
    last = numbered.at(-1)?.number ?? last
    return numbered.map(({ row }) => row)
  })
}

/**
 * Where the first column of tables in both documents only counts their rows, 1, 2, 3 …, the numbers become the rows'
 * `numbering`: a row stays itself when one is inserted above it.
 */
export function numberRows(documents: readonly Passage[][]): void {
  const numbered = documents.map(findNumberedRows)
  if (numbered.some(({ length }) => length === 0)) return
  for (const row of numbered.flat()) row.numbering = row.cells?.[0].tokens.length ?? 0
}
