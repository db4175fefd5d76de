import { makeXlsx, type XlsxCell } from '@tests/fixtures/makeXlsx'
import { summarize } from '@tests/fixtures/summarize'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { expect, test } from 'vitest'

const ROWS = [
  ['名称', '借方', '贷方'],
  ['租金', 500, null],
  ['水费', null, 80],
  ['电费', 35, null],
]
/** Each row with another cell, before the one at `place`. */
const withColumn = (place: number, cells: (string | null)[]) =>
  ROWS.map((row, index) => row.toSpliced(place, 0, cells[index]))
const NOTES = ['备注', '一月', null, '三月']

test.each<{ name: string; left: XlsxCell[][]; right: XlsxCell[][]; found: string[] }>([
  { name: 'inserted', left: ROWS, right: withColumn(1, NOTES), found: ['>备注', '>一月', '>三月'] },
  { name: 'deleted in front', left: withColumn(0, NOTES), right: ROWS, found: ['备注>', '一月>', '三月>'] },
  { name: 'added at the end', left: ROWS, right: withColumn(3, NOTES), found: ['>备注', '>一月', '>三月'] },
  {
    name: 'inserted, and an amount moved beside it',
    left: ROWS,
    right: withColumn(1, NOTES).with(1, ['租金', '一月', null, 500]),
    found: ['>备注', '>一月', '500>', '>500', '>三月'],
  },
  {
    name: 'emptied, and the one behind it moved on',
    left: [['租金', 500, '含税']],
    right: [['租金', null, 500]],
    found: ['500>', '含税>500'],
  },
  { name: 'left free', left: [['租金', 500]], right: [['租金', null, 500]], found: ['500>', '>500'] },
])('in a workbook a column is $name', async ({ left, right, found }) => {
  const workbooks = [left, right].map((rows) => makeXlsx({ name: '账目', rows }))
  const { result } = await compareOfficeFiles(workbooks[0], workbooks[1], ['a.xlsx', 'b.xlsx'])
  expect(summarize(result)).toEqual(found.map((change) => `cells_change: ${change}`))
})
