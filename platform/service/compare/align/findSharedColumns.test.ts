import { makeDocx, table } from '@tests/fixtures/makeDocx'
import { makeXlsx } from '@tests/fixtures/makeXlsx'
import { summarize } from '@tests/fixtures/summarize'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { expect, test } from 'vitest'
import { addRow, type Table } from '../../documents/Passage'
import { findSharedColumns } from './findSharedColumns'

const GOODS = [
  ['水泥', '71'],
  ['钢筋', '424'],
  ['黄沙', '383'],
  ['石子', '131'],
  ['木方', '250'],
]
const REMARKS = [
  '按图纸要求的规格采购',
  '验收合格后三十日内付款',
  '由供应商送货至工地现场',
  '须附出厂合格证',
  '不得更换产地',
]
const REMARKED = GOODS.with(4, ['木方', '290'])
  .map((row, index) => [...row, REMARKS[index]])
  .toSpliced(2, 0, ['螺栓', '18', '损耗由乙方自行承担'])

test.each([
  { name: 'a Word table', file: 'a.docx', make: (rows: string[][]) => makeDocx(table(...rows)) },
  { name: 'a sheet', file: 'a.xlsx', make: (rows: string[][]) => makeXlsx({ name: '清单', rows }) },
])(
  '$name has a column of long remarks more, a new row and another price: each row is still the same one',
  async (own) => {
    const { result } = await compareOfficeFiles(own.make(GOODS), own.make(REMARKED), [own.file, own.file])
    const remarks = REMARKS.map((remark) => `cells_change: >${remark}`)
    expect(summarize(result)).toEqual([
      ...remarks.slice(0, 2),
      'line_insert: >螺栓 18 损耗由乙方自行承担',
      ...remarks.slice(2, 4),
      'cells_change: 250>290',
      remarks[4],
    ])
  },
)

test('a sheet may have more rows than a function takes arguments', () => {
  const table: Table = { rows: [], node: 1 }
  const row = addRow(table, [{ tokens: [] }])
  table.rows = Array(200_000).fill(row)
  expect(findSharedColumns([{ left: [row], right: [row] }]).size).toBe(0)
})
