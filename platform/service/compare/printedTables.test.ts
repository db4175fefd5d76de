import { printInChromium } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { fileBrowser } from '@tests/harness/fileBrowser'
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { readPdf } from '../documents/readPdf'
import { compareDocuments } from './compareDocuments'

let page: Page
beforeAll(async () => {
  page = await (await fileBrowser()).newPage()
}, 120_000)

const STYLE = 'table { border-collapse: collapse; width: 100% } td, th { padding: 3pt 5pt; vertical-align: top }'
const GRID = 'td, th { border: 1px solid }'

const print = async (body: string, style = GRID) =>
  readPdf(await printInChromium(page, { html: `<style>${STYLE}${style}</style>${body}` }), 'a.pdf')

const row = (...cells: string[]) => `<tr>${cells.map((cell) => (cell.startsWith('<') ? cell : `<td>${cell}`)).join('')}`

test.each([
  { name: 'level lines', lines: 'td, th { border-bottom: 1px solid }' },
  { name: 'lines between its columns', lines: 'table { border: 1px solid } td, th { border-left: 1px solid }' },
])('a tender with a merged first column has a grid, then $name: its price alone differs', async ({ lines }) => {
  const tender = (price: string) => `<p>The prices include packing and insurance.<table>
    ${row('Section', 'No', 'Item', 'Specification', 'Pieces', 'Price EUR')}
    ${row('<td rowspan=3>Mechanical works of the ground floor', '1.1', 'Valve', 'DN 50', '12', '80.50')}
    ${row('1.2', 'Pump', 'as drawing A-12, with all its fixings and sealing, and a certificate', '4', price)}
    ${row('1.3', 'Fan coil unit', 'white', '9', '310.00')}
    ${row('<td rowspan=2>Lifts', '2.1', 'Door leaf', 'stainless steel, brushed on the visible side', '2', '95.00')}
    ${row('2.2', 'Switchboard', '230 V', '1', '640.00')}
    </table><p>Payment is due within thirty days.`
  const result = compareDocuments(await print(tender('120.00')), await print(tender('130.00'), lines))
  expect(summarize(result)).toEqual(['cells_change: 120.00>130.00'])
})

test.each([
  {
    name: 'two months',
    both: row('January', '<td rowspan=2>500.00', '20.00') + row('February', '30.00'),
    one: row('January', '500.00', '20.00') + row('February', '', '30.00'),
  },
  { name: 'two columns', both: row('January', '<td colspan=2>500.00'), one: row('January', '500.00', '') },
])('an amount for $name that holds for one only is a difference', async ({ both, one }) => {
  const rents = (months: string) =>
    print(
      `<p>The tenant pays:<table>${row('Month', 'Rent', 'Service')}${months}${row('March', '600.00', '40.00')}</table>`,
    )
  const result = compareDocuments(await rents(both), await rents(one))
  expect(summarize(result)).toEqual(['cells_change: 500.00>'])
  expect(result.differences[0].right_box).toHaveProperty('page0')
})

test('a page may begin with a row that the table begins with too; only a repeated head is none of its own', async () => {
  const years = (second: string) =>
    print(`<table><thead>${row('项目', '2023', '2024')}</thead>${row('Rent', '500.00', '520.00')}
      ${row('Heating', '80.00', '95.00')}<tbody style="break-before: page">${second}${row('Tax', '12.00', '13.00')}</table>`)
  const result = compareDocuments(await years(row('Rent', '500.00', '520.00')), await years(''))
  expect(summarize(result)).toEqual(['line_delete: Rent 500.00 520.00>'])
})

test('digits in boxes, near the lines of a table, add no columns and no rows to it', async () => {
  const boxes = `${GRID} td { padding: 1pt } span { display: inline-block; width: 13pt; border: 1px solid; margin-right: -1px }`
  const form = (iban: string, style = '') =>
    print(
      `<table>${row('Account holder', 'Ames Trading Ltd', 'Customer since', '2014')}
      ${row('IBAN', `<td colspan=3>${[...iban].map((digit) => `<span>${digit}</span>`).join('')}`)}
      ${row('Bank', 'First Bank of Ames', 'Currency', 'EUR')}</table>`,
      boxes + style,
    )
  const result = compareDocuments(
    await form('DE89370400440532'),
    await form('DE89370400440537', 'td { width: 30%; padding: 3pt }'),
  )
  expect(summarize(result)).toEqual(['line_replace: 2>7'])
})
