import type { Direction, LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { memoize, range } from 'lodash-es'
import type { DiffRecord } from '@/session/protocol/DiffRecord'
import { ApiError } from '../base/ApiError'
import { comparePassages, type PlacedChange } from '../compare/comparePassages'
import { describeChanges } from '../compare/describe/describeChanges'
import { boxesOf } from '../compare/records/toRecord'
import { classifyPassage } from '../documents/classifyPassage'
import { addRow, type Passage, type Table } from '../documents/Passage'
import type { Token } from '../documents/Token'
import { type TextRun, tokenize } from '../documents/tokenize'
import { boxAt, type DocumentText, PLACE_SIZE, type Stretch } from './DocumentText'

const DIRECTIONS: Direction[] = [0, 1, 2, 3]

/** The differences between two blocks, wherever they stand. No kind of difference is ignored. */
export function compareBlocks(
  leftText: DocumentText,
  lindex: number,
  rightText: DocumentText,
  rindex: number,
): DiffRecord[] {
  const [left, right] = [passagesOf(leftText, lindex), passagesOf(rightText, rindex)]
  const pair = { left, right }
  // Two paragraphs are counterparts because the user says so. The rows of two tables still have to be paired.
  const changes: PlacedChange[] = [...left, ...right].some(({ table }) => table)
    ? comparePassages(left, right, {}).flatMap(({ changes }) => changes)
    : describeChanges(pair, new Set(), {}).map((change) => ({ ...change, pair, neighbours: {} }))
  return changes.map((change, index) => ({
    id: index + 1,
    type: change.type,
    sub_diff_type: change.subType,
    left_box: boxesOf(change, 'left'),
    right_box: boxesOf(change, 'right'),
  }))
}

function passagesOf(document: DocumentText, index: number): Passage[] {
  const block = document.blocks.at(index)
  if (!block) throw new ApiError(404, '所选的段落或表格不存在')
  if (!block.rows) return [classifyPassage(tokensIn(document, block.page, block), false)]
  const table: Table = { rows: [] }
  for (const row of block.rows)
    addRow(
      table,
      row.map((cell) => ({ tokens: tokensIn(document, block.page, cell) })),
    )
  return table.rows
}

function tokensIn(document: DocumentText, page: number, { from, to }: Stretch): Token[] {
  const { text, looks, places } = document
  const runs: TextRun[] = []
  let at = from
  for (const look of looks.filter((look) => look.from >= from && look.to <= to)) {
    if (look.from > at) runs.push({ text: text.slice(at, look.from) })
    runs.push({ text: text.slice(look.from, look.to), styles: look.styles, hash: look.hash })
    at = look.to
  }
  runs.push({ text: text.slice(at, to) })

  // Marks ask of a line only which one it is and in what direction it runs.
  const lineOf = memoize(
    (code: number): LayoutLine => ({ box: [0, 0, 0, 0], direction: DIRECTIONS[code % 4], fontSize: 0, chars: [] }),
  )
  const charAt = (unit: number) => ({
    page,
    text: text[unit],
    box: boxAt(document, unit),
    line: lineOf(places[unit * PLACE_SIZE + 4]),
  })
  return tokenize(runs, (start, end) => ({ chars: range(from + start, from + end).map(charAt) }))
}
