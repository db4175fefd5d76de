import { read } from '@e965/xlsx'
import { strFromU8, unzipSync } from 'fflate'
import { expect, test } from 'vitest'
import { writeSheets } from './writeSheets'

test('a row is as high as the lines of its longest text, and a page as wide as all columns', async () => {
  const clause =
    '任何一方违约给对方造成的损失超过违约金的，违约方还应当赔偿超过部分，但赔偿总额不超过合同总价的百分之二十。'
  const cell = (value: string) => ({ value, wrap: true })
  const columns = [{ width: 6 }, { width: 60 }, { width: 60 }]
  const data = [
    [{ value: 1 }, cell('（无）'), cell(clause)],
    [{ value: 2 }, cell('甲'), cell('乙')],
  ]
  const workbook = await writeSheets([{ columns, data }])
  const [long, short] = read(workbook, { cellStyles: true }).Sheets.Sheet1['!rows'] ?? []
  expect(long.hpt).toBeGreaterThanOrEqual(2 * 15)
  expect(short.hpt).toBeLessThan(2 * 15)

  const xml = strFromU8(unzipSync(workbook)['xl/worksheets/sheet1.xml'])
  expect(xml).toMatch(/<sheetPr><pageSetUpPr fitToPage="1"\/>.*<pageSetup [^>]*fitToHeight="0"/s)
})
