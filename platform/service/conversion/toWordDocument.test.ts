import { expect, test } from 'vitest'
import { addRow, type Table } from '../documents/Passage'
import { runsOf, runsText } from '../office/OfficeDocument'
import { readWord } from '../office/word/readWord'
import { toWordDocument } from './toWordDocument'

test('a merged cell reaches over its columns in Word too, but not over one that has a text of its own', async () => {
  const cell = (text?: string, isRest = false) => ({
    tokens: text ? [{ text, spaceBefore: false, chars: [] }] : [],
    isRest,
  })
  const table: Table = { rows: [] }
  const rows = [
    addRow(table, [cell('合计（大写）'), cell('', true), cell('5,072,000.00')]),
    addRow(table, [cell('运费'), cell('另计', true), cell()]),
  ]
  const [converted] = readWord(await toWordDocument(rows), 'a.docx').body
  const cells = 'rows' in converted ? converted.rows.map((row) => row.cells) : []
  expect(cells.map((row) => row.map(({ blocks, colSpan }) => [runsText(blocks.flatMap(runsOf)), colSpan]))).toEqual([
    [
      ['合计（大写）', 2],
      ['5,072,000.00', 1],
    ],
    [
      ['运费', 1],
      ['另计', 1],
      ['', 1],
    ],
  ])
})
