import { makeDocx, table } from '@tests/fixtures/makeDocx'
import { summarize } from '@tests/fixtures/summarize'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { expect, test } from 'vitest'

const ROWS = [
  ['名称', '借方', '贷方'],
  ['租金', '500', ''],
  ['水费', '', '80'],
  ['电费', '35', ''],
]
const MOVED = ROWS.with(1, ['租金', '', '500'])
const withColumn = (rows: string[][], place: number, cells: string[]) =>
  rows.map((row, index) => row.toSpliced(place, 0, cells[index]))
const NOTES = ['备注', '', '一月', '']

test.each([
  { name: 'a column more', right: withColumn(ROWS, 1, NOTES), found: ['>备注', '>一月'] },
  { name: 'an empty column more', right: withColumn(ROWS, 1, ['', '', '', '']), found: [] },
  {
    name: 'a column more, and an amount under another head',
    right: withColumn(MOVED, 3, NOTES),
    found: ['>备注', '500>', '>500', '>一月'],
  },
  {
    name: 'an empty column more, and an amount under another head',
    right: withColumn(MOVED, 1, ['', '', '', '']),
    found: ['500>', '>500'],
  },
])('a Word table has $name', async ({ right, found }) => {
  const compare = async (one: string[][], other: string[][]) =>
    summarize((await compareOfficeFiles(makeDocx(table(...one)), makeDocx(table(...other)))).result)
  expect(await compare(ROWS, right)).toEqual(found.map((change) => `cells_change: ${change}`))
  expect(await compare(right, ROWS)).toHaveLength(found.length)
})
