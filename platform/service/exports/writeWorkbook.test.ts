import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { strFromU8, unzipSync } from 'fflate'
import { expect, test } from 'vitest'
import { columnsOf, writeWorkbook } from './writeWorkbook'

test('the title of a column stands above its numbers, which can be added up, and above its texts', async () => {
  const path = join(temporaryFolder(), 'a.xlsx')
  await writeWorkbook(path, { columns: columnsOf({ 用户: 14, 任务比对数: 14 }), rows: [['本地', 128]] })
  const parts = unzipSync(readFileSync(path))
  const [sheet, styles] = ['worksheets/sheet1', 'styles'].map((name) => strFromU8(parts[`xl/${name}.xml`]))
  const formats = styles.split('<cellXfs')[1].match(/<xf .*?<\/xf>/g)
  const isAtRight = (cell: string) =>
    formats?.[Number(sheet.match(`r="${cell}" s="(\\d+)"`)?.[1])].includes('horizontal="right"')
  expect(['A1', 'B1'].map(isAtRight)).toEqual([false, true])
  expect(sheet).toContain('<v>128</v>')
})
