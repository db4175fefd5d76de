import { expect, test } from 'vitest'
import { fitColumns } from './fitColumns'

/** How many characters of Latin text a column holds, in 10 points. */
const roomIn = (width: number) => (width - 240) / 104

test('no amount of a price table with nine columns is broken, and the names get more room than the units', () => {
  const rows = [
    ['序号', '设备名称', '规格型号', '品牌', '单位', '数量', '单价（元）', '合计（元）', '备注'],
    ['2', '数控车床及自动送料装置', 'CK-6150', '新桥', '台', '6', '1,386,000.00', '15,103,000.00', '含安装'],
  ]
  const widths = fitColumns(rows, 9026)
  expect(roomIn(widths[6])).toBeGreaterThanOrEqual('1,386,000.00'.length)
  expect(roomIn(widths[7])).toBeGreaterThanOrEqual('15,103,000.00'.length)
  expect(widths[1]).toBeGreaterThan(1.5 * widths[4])
  expect(widths.reduce((sum, width) => sum + width)).toBeLessThanOrEqual(9026)
})

test('more amounts than have room share the page, and so do columns without a text', () => {
  for (const text of ['15,103,000.00', '']) {
    const widths = fitColumns([Array(20).fill(text)], 9000)
    expect(new Set(widths).size).toBe(1)
    expect(widths[0]).toBeCloseTo(450, -1)
  }
})
