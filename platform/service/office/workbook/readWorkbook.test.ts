import { makeXlsx, type XlsxCell } from '@tests/fixtures/makeXlsx'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { layOutSheet } from './layOutSheet'
import { readWorkbook } from './readWorkbook'

function rewritten(bytes: Uint8Array, path: string, change: (xml: string) => string) {
  const entries = unzipSync(bytes)
  return zipSync({ ...entries, [path]: strToU8(change(strFromU8(entries[path]))) })
}

const withCell = (cell: XlsxCell) => makeXlsx({ name: 'S', rows: [[cell]] })
const SHEET = 'xl/worksheets/sheet1.xml'

test.each<[XlsxCell, string]>([
  [{ value: 1234.5, format: '&quot;¥&quot;#,##0.00' }, '¥1,234.50'],
  [{ value: 45356, format: 31 }, '2024年3月5日'],
  [{ value: 45356, format: 57 }, '2024年3月'],
  [{ value: 45356, format: 14 }, '2024/3/5'],
  [{ value: -150, format: 39 }, '-150.00'],
  [{ value: 150, format: 43 }, '150.00'],
  [{ value: -1234.5, format: 44 }, '¥-1,234.50'],
  [{ value: 0, format: 42 }, '¥-'],
  [{ value: 0.03125, format: 47 }, '45:00.0'],
  [{ value: 0.1 + 0.2 }, '0.3'],
  [{ value: 500, format: ';;;' }, '500'],
  [{ value: 7, formula: '3+4' }, '7'],
  [{ formula: 'SUM(B1:B9)' }, '=SUM(B1:B9)'],
  ['a &lt; b', 'a < b'],
])('%j shows as %s', (cell, text) => {
  expect(readWorkbook(withCell(cell), 'a.xlsx')[0].cells).toMatchObject([{ text }])
})

const PREFIXED = 'xmlns:x="http://schemas.openxmlformats.org/spreadsheetml/2006/main"'

test.each([
  {
    name: 'an empty text before the formatted ones',
    pieces: '<t></t><r><t>1</t></r><r><t>5 %</t></r>',
    texts: ['15 %'],
  },
  {
    name: 'an empty text, where each element has a prefix',
    pieces: `<x:t ${PREFIXED}/>\n<x:r ${PREFIXED}><x:t>15 %</x:t></x:r>`,
    texts: ['15 %'],
  },
  {
    name: 'more before the formatted texts',
    pieces: '<t>EUR </t><r><t xml:space="preserve">5 </t></r>',
    texts: ['EUR 5'],
  },
  { name: 'its pronunciation', pieces: '<t/><r><t>東京</t></r><rPh sb="0" eb="2"><t>トウ</t></rPh>', texts: ['東京'] },
  { name: 'only a pronunciation', pieces: '<t/><rPh sb="0" eb="2"><t>トウ</t></rPh>', texts: [] },
  { name: 'a comment', pieces: '<r><t>1<!-- <t>2</t> -->5 %</t></r>', texts: ['15 %'] },
  { name: 'a literal', pieces: '<r><t><![CDATA[a < b & c]]></t></r>', texts: ['a < b & c'] },
  { name: 'rare characters by their numbers', pieces: '<t>&#134071;&#x2a6d6; &lt;</t>', texts: ['𠮷𪛖 <'] },
  { name: 'nothing in it', pieces: '', texts: [] },
])('a text with $name is read whole, in its cell or shared, and so is the next', ({ pieces, texts }) => {
  for (const isShared of [false, true]) {
    const rows = [
      [
        { pieces, isShared },
        { pieces: '<t>next</t>', isShared },
      ],
    ]
    const [{ cells }] = readWorkbook(makeXlsx({ name: 'S', rows }), 'a.xlsx')
    expect(cells.map(({ text }) => text)).toEqual([...texts, 'next'])
  }
})

test('dates of a workbook that counts from 1904', () => {
  const bytes = rewritten(withCell({ value: 43894, format: 31 }), 'xl/workbook.xml', (xml) =>
    xml.replace('<sheets>', '<workbookPr date1904="1"/>$&'),
  )
  expect(readWorkbook(bytes, 'a.xlsx')[0].cells[0].text).toBe('2024年3月5日')
})

test('only the used rows and columns are laid out, and a merge never covers a value', () => {
  const merges = '<mergeCells><mergeCell ref="A1:XFD1"/><mergeCell ref="A2:B2"/></mergeCells>'
  const bytes = rewritten(makeXlsx({ name: 'S', rows: [['title'], ['a', 'b']], after: merges }), SHEET, (xml) =>
    xml.replace('</sheetData>', '<row r="1048576"><c r="XFD1048576"><v>1</v></c></row>$&'),
  )
  const { sheet, rows } = layOutSheet(readWorkbook(bytes, 'a.xlsx')[0])
  expect(sheet?.columns.map(({ label }) => label)).toEqual(['A', 'B', 'XFD'])
  const spans = rows.map(({ heading, cells }) => [
    heading?.label,
    ...cells.map((cell) => (cell.coveredBy ? 0 : cell.colSpan)),
  ])
  expect(spans.slice(1)).toEqual([
    ['1', 3, 0, 0],
    ['2', 1, 1, 1],
    ['1048576', 1, 1, 1],
  ])
})

test('a link or a merge that claims a whole sheet, again and again, takes no time', () => {
  const after = '<hyperlinks><hyperlink ref="A1:XFD1048576"/></hyperlinks>'
  const start = performance.now()
  const [sheet] = readWorkbook(makeXlsx({ name: 'S', rows: [['a']], after }), 'a.xlsx')
  const cells = Array.from({ length: 1000 }, (_, place) => [
    { ...sheet.cells[0], column: place },
    { ...sheet.cells[0], row: place },
  ])
  const merge = { top: 1, left: 1, bottom: 1000, right: 1000 }
  layOutSheet({ ...sheet, cells: cells.flat(), merges: Array(2000).fill(merge) })
  expect(performance.now() - start).toBeLessThan(20_000)
})

test.each([
  { name: 'a renamed text', bytes: strToU8('a,b\n1,2'), reason: '的内容与扩展名不符' },
  {
    name: 'a sheet that breaks off',
    bytes: rewritten(withCell(1), SHEET, (xml) => xml.slice(0, -30)),
    reason: '已损坏',
  },
  {
    name: 'a sheet of comments that never end',
    bytes: rewritten(withCell(1), SHEET, (xml) => xml.replace('<sheetData>', `$&${'<!--'.repeat(500_000)}`)),
    reason: '已损坏',
  },
  {
    name: 'a cell that names a text which is not there',
    bytes: rewritten(withCell(1), SHEET, (xml) => xml.replace('s="0"', 't="s"')),
    reason: '已损坏',
  },
])('$name is refused, not taken for a sheet', ({ bytes, reason }) => {
  expect(() => readWorkbook(bytes, '报价.xlsx')).toThrow(`“报价.xlsx”${reason}`)
})
