import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { read, utils } from '@e965/xlsx'
import { makeDocx, paragraph } from '@tests/fixtures/makeDocx'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { expect, test } from 'vitest'
import { writeResult } from '../storage/resultFiles'
import { differenceTable } from './differenceTable'

test.each([
  { names: ['初稿.docx', '终稿.docx'], titles: ['文档1内容：初稿.docx', '文档2内容：终稿.docx'] },
  { names: ['合同.docx', '合同.docx'], titles: ['文档1内容：合同.docx', '文档2内容：合同.docx'] },
  { names: ['', ''], titles: ['文档1内容', '文档2内容'] },
])('who has only the table can tell which document each text is from: $names', async ({ names, titles }) => {
  const [left, right] = ['四十五', '六十'].map((days) => makeDocx(paragraph(`乙方应在${days}日内交货。`)))
  const { result } = await compareOfficeFiles(left, right)
  const path = join(temporaryFolder(), 'result.json')
  writeResult(path, result)
  const resultPath = `${path}.xlsx`
  await differenceTable({ path, names, resultPath })

  const rows = utils.sheet_to_json<string[]>(read(readFileSync(resultPath)).Sheets.Sheet1, { header: 1 })
  expect(rows.map((row) => [row[3], row[5]])).toEqual([titles, ['四十五', '六十']])
})
