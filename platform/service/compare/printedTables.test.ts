import { printInChromium } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { range } from 'lodash-es'
import type { Page } from 'playwright-core'
import { beforeAll, describe, expect, test } from 'vitest'
import { readPdf } from '../documents/readPdf'
import { textOf } from '../documents/Token'
import { compareDocuments } from './compareDocuments'

let page: Page
beforeAll(async () => {
  page = await (await fileBrowser()).newPage()
}, 120_000)

const STYLE = 'table { border-collapse: collapse; width: 100% } td, th { padding: 3pt 5pt; vertical-align: top }'
const GRID = 'td, th { border: 1px solid }'
const LEVEL = 'td { border: 0 solid; border-width: 1px 0 }'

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
  { name: 'white space', lines: '' },
  { name: 'level lines', lines: LEVEL },
])(
  'headings merged over a bill between narrow cells, in a grid and then $name: only an item that moves differs',
  async ({ lines }) => {
    const heading = (letter: string, text: string) => row(letter, `<td colspan=3>${text}`, letter)
    const [topsoil, trench, slab] = [
      ['1', 'Strip topsoil', '120', '4.10', 'x'],
      ['2', 'Excavate trench', '85', '18.50', 'y'],
      ['3', 'Foundation slab', '42', '165.00', 'z'],
    ].map((cells) => row(...cells))
    const bill = (
      ...rows: string[]
    ) => `<p>The prices include delivery.<table>${row('No.', 'Work', 'Qty', 'Price', 'Lot')}
    ${heading('A', 'Included')}${topsoil}${rows.join('')}${slab}</table><p>Payment is due.`
    const grid = await print(bill(trench, heading('B', 'Extra')), `${GRID} table { width: auto }`)
    const compareWith = async (...rows: string[]) =>
      summarize(compareDocuments(grid, await print(bill(...rows), lines)))
    expect(await compareWith(trench, heading('B', 'Extra'))).toEqual([])
    expect(await compareWith(heading('B', 'Extra'), trench)).toEqual([
      'line_insert: >B Extra B',
      'line_delete: B Extra B>',
    ])
  },
)

test('behind a number like those below it stands no heading: it counts for each column that it goes over', async () => {
  const fees = (second: string) => `<p>The fees are due in advance.<table>${row('Lot', 'North', 'South')}
    ${row('1', 'fixed', 'by the hour')}${second}${row('3', 'by the hour', 'fixed')}</table><p>Payment is due.`
  const both = await print(fees(row('2', '<td colspan=2>free')))
  const north = await print(fees(row('2', 'free', '')), LEVEL)
  expect(summarize(compareDocuments(both, north))).toEqual(['cells_change: free>'])
})

test.each([
  { name: 'two in place of four, in a grid', columns: 2, style: GRID, uncovered: 2 },
  { name: 'two in place of four, where no line tells', columns: 2, style: LEVEL, uncovered: 0 },
  { name: 'one, which it fills line by line', columns: 1, style: LEVEL, uncovered: 3 },
])('an amount in words goes over $name', async ({ columns, style, uncovered }) => {
  const amount = 'Eighty thousand and three euros'
  const order = (...last: string[]) => `<p>The prices include delivery.<table style="table-layout: fixed">
    ${row('Item', 'Type', 'Pieces', 'Price', 'Sum')}${row('Printer', 'A3', '12', '100.00', '1,200.00')}
    ${row('Screen', '27 inch', '15', '210.00', '3,150.00')}${row('In words', ...last)}</table><p>Payment is due.`
  const blank = Array(4 - columns).fill('')
  const result = compareDocuments(
    await print(order(`<td colspan=4>${amount}`)),
    await print(order(`<td colspan=${columns}>${amount}`, ...blank), style),
  )
  expect(summarize(result)).toEqual(Array(uncovered).fill(`cells_change: ${amount}>`))
})

test('options stand below each other, or in a line: they have no columns in the tables above and below', async () => {
  const ask = (question: string, ...options: string[]) =>
    `<p>${question}<p>${options.map((option) => `<span>${option}</span> `).join('')}`
  const form = `<table>${row('Name:', 'Henrik Solberg', 'Date of birth:', '2 September 1954')}</table>
    ${ask('1. Has an application been declined before?', '☒ Yes', '☐ No')}
    ${ask('2. May we contact your doctor?', '☒ Yes', '☐ No', '☐ Only after asking me')}
    ${ask('3. How often do you exercise?', '☐ never', '☐ once a week', '☒ two or three times a week', '☐ daily')}
    ${ask('4. Preferred payment', '☐ monthly', '☐ quarterly', '☐ half-yearly', '☒ annually')}
    ${ask('5. Employment', '☒ employed', '☐ self-employed', '☐ in training', '☐ retired')}
    <p>How satisfied are you?<table>${row('<td width=40%>', '1', '2', '3', '4', '5')}${row('Staff', '☐', '☐', '☐', '☒', '☐')}
    ${row('Speed', '☐', '☐', '☒', '☐', '☐')}${row('Price', '☐', '☐', '☒', '☐', '☐')}</table>`
  const below = await print(form, 'body { font-size: 9.5pt } span { display: block }')
  const inLine = await print(form, 'span { margin-right: 1.5em }')
  expect(summarize(compareDocuments(below, inLine))).toEqual([])
})

test('a symbol with an index moves to the empty column beside it', async () => {
  const sheet = (...leakage: string[]) => `<p>Measured at 25 °C.<table style="width: 100%">
    ${row('Parameter', 'Symbol', 'Min.', 'Typ.', 'Unit')}
    ${row('Supply voltage', 'V<sub>DD</sub>', '1.3', '3.4', 'V')}${row('Ripple rejection', 'PSRR', '45', '62', 'dB')}
    ${row('Leakage', ...leakage, '0.05', 'µA')}${row('Line regulation', 'R<sub>L</sub>', '', '0.60', 'mV/V')}
    </table><p>Not tested in production.`
  const [before, after] = [await print(sheet('I<sub>L</sub>', ''), ''), await print(sheet('', 'I<sub>L</sub>'), '')]
  expect(summarize(compareDocuments(before, after))).toHaveLength(2)
})

const STOPS = ['Harbour', 'Town Hall', 'University', 'Old Bridge', 'Airport']

test.each([
  {
    name: 'a price schedule, the number of each chapter beside its rows',
    lines: 'td { border: 0 solid; border-width: .5pt 0; vertical-align: middle }',
    table: (amount: string) =>
      row('No.', 'Description', 'Unit', 'Quantity', 'Amount') +
      [1, 2, 3, 4]
        .map((chapter) =>
          [
            row(`<td rowspan=3>${chapter}`, 'Concrete C25/30', 'm³', '13', chapter === 1 ? amount : '940.10'),
            row('Door frame, primed and ready for painting', 'pcs', '14', '2,350.00'),
            row('Waterproofing', 'm²', '15', '812.40'),
          ].join(''),
        )
        .join(''),
  },
  {
    name: 'a balance sheet, its headings in rows of their own',
    lines: '',
    table: (amount: string) =>
      row('EUR thousand', 'Note', '2024', '2023') +
      ['Fixed assets', 'Current assets', 'Liabilities']
        .map((group, index) =>
          [
            row(group, '', '', ''),
            row('Property, plant and equipment', `${index + 4}`, index ? '78,713' : amount, '79,449'),
            row('Goodwill', '', '51,210', '–'),
            row(`Total ${group}`, '', '129,923', '79,449'),
          ].join(''),
        )
        .join(''),
  },
  {
    name: 'a tender with centred cells, some of two lines',
    lines: 'td { padding: 0 5pt; vertical-align: middle; line-height: 2 } td:nth-child(2) { width: 35% }',
    table: (amount: string) =>
      row('No.', 'Description', 'Unit', 'Amount') +
      STOPS.map((stop, index) =>
        row(
          `${index}`,
          index % 2 ? stop : `${stop}, with switchboard, cables and fixings`,
          'pcs',
          index ? '640.00' : amount,
        ),
      ).join(''),
  },
  {
    name: 'a timetable',
    lines: 'table { border: 1px solid } td { border-left: 1px solid }',
    table: (time: string) =>
      row('Stop', 'Run 1', 'Run 2', 'Run 3', 'Run 4') +
      STOPS.map((stop, index) =>
        row(stop, `05:1${index}`, index === 2 ? time : `07:2${index}`, index % 2 ? '' : `09:3${index}`, `11:4${index}`),
      ).join(''),
  },
])('$name, has a grid, then fewer lines or none and smaller type: one figure alone differs', async (table) => {
  const [left, right] = table.name === 'a timetable' ? ['07:22', '07:29'] : ['33,500.00', '33,800.00']
  const printed = (figure: string, style?: string) =>
    print(
      `<p>These are the figures:<table>${table.table(figure)}</table><p>They hold until the end of the year.`,
      style,
    )
  const smaller = `${table.lines} body, table { font: 9pt Arial }`
  const result = compareDocuments(await printed(left), await printed(right, smaller))
  expect(summarize(result)).toEqual([`cells_change: ${left}>${right}`])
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

test('between level lines, a label says the same anywhere in its merged cell, but not over other rows', async () => {
  const level = 'td { border: 0 solid; border-width: 1px 0; vertical-align:'
  const rents = (shop: number, align: string) => {
    const rows = ['127.00', '134.00', '141.00', '148.00', '155.00', '162.00'].map((rent, index) => {
      const label = { 0: `<td rowspan=${shop}>Shop`, [shop]: `<td rowspan=${6 - shop}>Cellar` }[index]
      return row(...(label ? [label] : []), `1 May ${2024 + index}`, rent)
    })
    return print(
      `<p>The tenant pays:<table>${row('Part', 'From', 'Rent')}${rows.join('')}</table>`,
      `${level} ${align} }`,
    )
  }
  const middle = await rents(3, 'middle')
  expect(summarize(compareDocuments(middle, await rents(3, 'top')))).toEqual([])
  expect(summarize(compareDocuments(middle, await rents(4, 'top')))).toEqual([
    'cells_change: Cellar>',
    'cells_change: >Cellar',
  ])
})

test('heads and figures are broken in columns that are too narrow for them: only another figure is a difference', async () => {
  const tender = (price: string) => `<p>The prices include packing.<table>
    ${row('Item', 'Quantity', 'Unit', 'Unit price', 'Total EUR')}
    ${row('Strip topsoil, average depth 20 cm', '307.000', 'm²', '353.80', '108,616.60')}
    ${row('Excavate trench, soil class 3 to 5', '523.000', 't', price, '48,181.49')}
    </table><p>They hold until the end of the year.`
  const narrow = `td { padding: 1pt 2pt; vertical-align: middle; word-break: break-all }
    td:nth-child(2) { width: 36pt; text-align: right } td:nth-child(3) { width: 18pt }`
  const printed = await print(tender('21.24'))
  expect(summarize(compareDocuments(printed, await print(tender('21.24'), narrow)))).toEqual([])
  const changed = summarize(compareDocuments(printed, await print(tender('27.24'), narrow)))
  expect(changed.join()).toMatch(/21\.24.*>.*27\.24/)
})

test('an amount moves to the remarks, which stand close to the amounts where no line parts them', async () => {
  const order = (...cells: string[]) => `<p>These are ordered:<table>
    ${row('No.', 'Item', 'Price EUR', 'Amount EUR', 'Remarks')}
    ${row('1', 'Printer', '8,613.00', '267,003.00', 'installed')}
    ${row('2', 'Cabinet', '6,157.00', ...cells)}
    ${row('3', 'Monitor', '4,819.00', '154,208.00', '')}
    ${row('4', 'Switch', '1,848.00', '109,032.00', '')}
    </table><p>Payment is due within thirty days.`
  const style = 'td { padding: 2pt 3pt } td:nth-child(3), td:nth-child(4) { text-align: right }'
  const result = compareDocuments(
    await print(order('110,826.00', ''), style),
    await print(order('', '110,826.00'), `${style} ${GRID} td { padding: 4pt }`),
  )
  expect(summarize(result)).toEqual(['cells_change: 110,826.00>', 'cells_change: >110,826.00'])
})

describe('texts in two columns, in two designs', () => {
  const TEXTS = [
    'insures the building against fire, storm and water and gives the other party a copy of the policy',
    'keeps the roof, the walls and the heating in good repair and bears the costs of all inspections',
    'clears snow and ice from the paths before seven in the morning and scatters sand where needed',
    'cleans the staircase and the cellar once a week and keeps all the escape routes clear of things',
  ].map((text) => `<p>${text}`)
  const narrow = 'body { margin: 0 25mm; font-family: serif }'

  test('a duty that goes over to the other party is a difference, though the texts keep their order', async () => {
    const duties = (landlord: number) => `<p>The parties share the duties.<table>
      ${row('The landlord', 'The tenant')}
      ${row(`<td>${TEXTS.slice(0, landlord).join('')}`, `<td>${TEXTS.slice(landlord).join('')}`)}</table>`
    const found = summarize(compareDocuments(await print(duties(2), ''), await print(duties(3), narrow)))
    expect(found.join()).toMatch(/clears snow .*>.*clears snow /)
  })

  test('newspaper columns below a table may be broken elsewhere', async () => {
    const news = (columns: string) => `<table>${row('Fee', 'Class A', 'Class B')}${row('Entry', '5.00', '3.00')}</table>
      <div style="${columns}; column-gap: 8mm">${TEXTS.join('')}</div>`
    const [left, right] = [news('columns: 2'), news('columns: 2; column-fill: auto; height: 70mm')]
    expect(summarize(compareDocuments(await print(left, ''), await print(right, narrow)))).toEqual([])
  })
})

test('an amount goes to a blank cell, above a name: the lines of both tables tell its column', async () => {
  const table = (...cells: string[]) => `<p>These are the shares:<table>
    ${row('1', ...cells, '16', '8,049.10')}${row('2', 'Gus Hale', '', '', '8,915.80')}
    ${row('3', '', '', '8,831.50', '7,629.30')}</table><p>They hold until the end of the year.`
  const result = compareDocuments(
    await print(table('', '8,315.50')),
    await print(table('8,315.50', ''), `${GRID} table { width: auto }`),
  )
  expect(summarize(result)).toEqual(['cells_change: >8,315.50', 'cells_change: 8,315.50>'])
})

test('the numbers of two rows are no single one that is broken at the end of its line', async () => {
  const stock = (...rows: string[][]) =>
    print(`<p>In stock:<table>${rows.map((cells) => row(...cells)).join('')}</table>`)
  const result = compareDocuments(
    await stock(['Pump', '1234567'], ['', '8'], ['Fan', '9']),
    await stock(['Pump', '12345678'], ['', ''], ['Fan', '9']),
  )
  expect(summarize(result)).toEqual(['cells_change: 1234567>12345678', 'line_delete: 8>'])
})

test('an amount is none of two columns where nothing stands in the second one on its page', async () => {
  const ledger = (lastPage: string) =>
    print(
      `<table>${row('Date', 'Text', 'Debit', 'Credit')}
      ${row('1.3.', 'Rent', '900.00', '')}${row('2.3.', 'Sale', '', '250.00')}${row('3.3.', 'Water', '40.00', '')}
      <tbody${lastPage}>${row('4.3.', 'Power', '61.00', '')}${row('5.3.', 'Phone', '35.00', '')}</table>`,
      'td { border: 0 solid; border-width: 1px 0 }',
    )
  expect(summarize(compareDocuments(await ledger(''), await ledger(' style="break-before: page"')))).toEqual([])
})

test('an amount stays in its column where only the border of its row was dragged a little', async () => {
  const rents = (width: number, ...amounts: string[]) => {
    const part = (first: number, ...cells: string[]) =>
      `<table style="table-layout: fixed; margin-top: -1px"><col style="width: ${first}pt">${row(...cells)}</table>`
    return print(part(120, 'Month', 'Rent', 'Service') + part(width, 'January', ...amounts))
  }
  const left = await rents(116, '500.00', '')
  expect(summarize(compareDocuments(left, await rents(124, '500.00', '')))).toEqual([])
  expect(summarize(compareDocuments(left, await rents(124, '', '500.00')))).toHaveLength(2)
})

test('a table of two rows is the same in any line spacing', async () => {
  const text = 'Water is lowered by seven wells inside the pit, and none outside, lest the old house lose its ground. '
  const table = `<table>${row('No', 'Work', 'Method', 'Chief')}${row('1', 'Wells', text.repeat(5), 'Pike')}</table>`
  const result = compareDocuments(await print(table), await print(table, `${GRID} td { line-height: 2.4 }`))
  expect(summarize(result)).toEqual([])
})

test.each([
  {
    name: 'with lines as far apart as rows',
    html: `<style>td { width: 33%; line-height: 2.4 }</style><table>${row('Item', 'Supplier', 'Customer')}${row(
      'Valves',
      'brings them to the house, fits them and shows the owner how each of them is shut',
      'keeps the cellar free and dry',
    )}</table>`,
  },
  {
    name: 'with indented paragraphs',
    html: `<style>p { margin: 0; text-indent: 2em; text-align: justify }</style><table>${row('买家', '卖家', '平台')}
      ${row('<td><p>收货后三天内核对数量，发现短少应当立即书面通知对方', '<td><p>按照约定的时间送货上门，并且承担途中发生的全部费用', '<td><p>保存双方往来的记录，直到最后一笔货款已经结清为止')}</table>`,
  },
])('a row of texts side by side is one, $name', async ({ html }) => {
  const { body } = await print(html, `${GRID} table { table-layout: fixed; width: 330px }`)
  expect(body.map(({ cells }) => cells?.length)).toEqual([3, 3])
})

test('an amount moves to the next row, where lines part the columns of both tables only', async () => {
  const fees = (gas: string, water: string) =>
    `<p>The fees are due in May.<table>${row('Work', 'Since', 'Who pays', 'Fee')}${row('Gas', 'May', 'Tenant', gas)}
    ${row('Water', 'June', 'Landlord', water)}${row('Power', 'July', 'Tenant', '7.00')}</table><p>Payment is due.`
  const lines = 'table { border: 1px solid } td { border-left: 1px solid }'
  const result = compareDocuments(await print(fees('12.00', ''), lines), await print(fees('', '12.00'), lines))
  expect(summarize(result)).toEqual(['cells_change: 12.00>', 'cells_change: >12.00'])
})

test('rows that no line parts are several, also where a cell of one has two paragraphs', async () => {
  const work = (name: string, text: string) => row(name, text, 'Tenant', '7.00')
  const { body } = await print(
    `<table>${row('Part', 'Work', 'Who pays', 'Fee')}${work('Gas', 'Read the meter')}
    ${work('Water', 'Clean the filter<p>Tell the supplier')}${work('Power', 'Change the lamps')}</table>`,
    'p { margin: 12pt 0 0 } table { border-collapse: collapse; border: 1px solid } td { border: solid; border-width: 0 1px }',
  )
  expect(body.map(({ cells }) => cells?.length)).toEqual([4, 4, 4, 4, 4])
})

test('a page may begin with a row that the table begins with too; only a repeated head is none of its own', async () => {
  const years = (second: string) =>
    print(`<table><thead>${row('项目', '2023', '2024')}</thead>${row('Rent', '500.00', '520.00')}
      ${row('Heating', '80.00', '95.00')}<tbody style="break-before: page">${second}${row('Tax', '12.00', '13.00')}</table>`)
  const result = compareDocuments(await years(row('Rent', '500.00', '520.00')), await years(''))
  expect(summarize(result)).toEqual(['line_delete: Rent 500.00 520.00>'])
})

describe('a table that goes on on two more pages', () => {
  const details = `<table style="width: auto; margin-bottom: 5mm">
    ${row('Customer:', 'Ames Trading Ltd')}${row('Period:', 'May to July 2025')}</table>`
  const entries = [
    row('1.3.', 'Rent', '900.00', '12.00'),
    row('2.3.', 'Sale', '250.00', '13.00'),
    row('3.3.', 'Water', '40.00', '14.00'),
    row('4.3.', 'Power', '61.00', '15.00'),
    row('5.3.', 'Phone', '35.00', '16.00'),
  ]
  const duties = [
    row('Smoke detector', 'Tenant', 'always'),
    row('Window', 'Landlord', 'from May'),
    row('Valve', 'Caretaker', 'never'),
  ]
  const BREAK = '<tbody style="break-before: page">'
  const printed = (above: string, head: string, rows: string[], style = '') =>
    print(`${above}<table><thead>${head}</thead><tbody>${rows.join('')}</table><p>Objections end in six weeks.`, style)

  test.each([
    { name: 'below a customer’s details', head: row('Date', 'Text', 'Amount', 'Balance') },
    { name: 'below details, with level lines', head: row('Date', 'Text', 'Amount', 'Balance'), style: LEVEL },
    {
      name: 'of two rows with merged cells',
      head: row('<td rowspan=2>Date', '<td rowspan=2>Text', '<td colspan=2>Amounts of the year') + row('Own', 'Shared'),
    },
    { name: 'with an amount in it', head: row('Date', 'Text', 'Up to EUR 1,000.00', 'Above'), style: GRID },
  ])('repeats its head $name: no difference', async ({ head, style }) => {
    const [first, second, third, ...others] = entries
    const parted = [first, second, BREAK, third, BREAK, ...others]
    const result = compareDocuments(
      await printed(details, head, entries, style),
      await printed(details, head, parted, style),
    )
    expect(summarize(result)).toEqual([])
  })

  test.each([
    { name: 'below the repeated head', head: row('Work', 'Who pays', 'Since'), first: '' },
    { name: 'where no head is repeated', head: '', first: row('Work', 'Who pays', 'Since') },
  ])('has its first entry again at the top of a page, $name: a difference', async ({ head, first }) => {
    const above = '<p>These are the duties.'
    const result = compareDocuments(
      await printed(above, head, [first, ...duties]),
      await printed(above, head, [first, duties[0], BREAK, ...duties]),
    )
    expect(summarize(result)).toEqual(['line_insert: >Smoke detector Tenant always'])
  })

  test.each([
    { name: 'years', head: ['2023', '2024'] },
    { name: 'days', head: ['1', '2'] },
  ])('repeats a head of $name above whole numbers: no difference', async ({ head }) => {
    const rows = ['Rent', 'Water', 'Power', 'Phone'].map((name, index) => row(name, `${7 * index + 3}`, `${index}900`))
    const print = (own: string[]) => printed('', row('Item', ...head), own)
    const result = compareDocuments(await print(rows), await print(rows.toSpliced(2, 0, BREAK)))
    expect(summarize(result)).toEqual([])
  })

  test.each([
    { name: 'which repeat its head of whole numbers: no difference', again: [], found: [] },
    {
      name: 'one of which begins with the first article again: a difference',
      again: [row('Bolt', '90', '70')],
      found: ['line_insert: >Bolt 90 70'],
    },
  ])('is a price list on pages $name', async ({ again, found }) => {
    const prices = ['Bolt 90 70', 'Nut 40 30', 'Hook 85 60', 'Ring 25 20', 'Nail 9 7'].map((line) =>
      row(...line.split(' ')),
    )
    const [first, second, third, ...others] = prices
    const print = (rows: string[]) => printed('', row('Article', '10', '50'), rows, GRID)
    const parted = [first, second, BREAK, ...again, third, BREAK, ...others]
    const result = compareDocuments(await print(prices), await print(parted))
    expect(summarize(result)).toEqual(found)
  })

  test.each([
    { name: 'below the head', head: row('No', 'Work', 'Pieces') },
    { name: 'without a head', head: '' },
  ])('begins each page with the same work for another lot, $name: it is missed where it is gone', async ({ head }) => {
    const lots = (...setUp: string[]) =>
      printed('', head, [
        ...[row('1', 'Set up the site', '1'), row('2', 'Lay the pipes', '120'), BREAK, setUp[0]],
        ...[row('2', 'Plant the trees', '15'), BREAK, setUp[1], row('2', 'Build the wall', '40')],
      ])
    const both = row('1', 'Set up the site', '1')
    const result = compareDocuments(await lots(both, both), await lots('', ''))
    expect(summarize(result)).toEqual(Array(2).fill('line_delete: 1 Set up the site 1>'))
  })

  test('begins each month of a budget with the same rent: it is missed where it is gone', async () => {
    const rent = row('Rent', '500')
    const months = (inLast: string) =>
      printed('', '', [
        ...[rent, row('Water', '40'), row('Power', '90'), BREAK, rent, row('Repairs', '70')],
        ...[row('Phone', '25'), BREAK, inLast, row('Insurance', '65'), row('Garden', '30')],
      ])
    expect(summarize(compareDocuments(await months(rent), await months('')))).toEqual(['line_delete: Rent 500>'])
  })

  test.each([
    { name: 'an amount', values: ['100.00', '7.50', '1,214.50', '21.50'] },
    { name: 'a percentage', values: ['5%', '7%', '11%', '9%'] },
    { name: 'a date', values: ['12.03.2025', '14.04.2025', '15.04.2025', '16.04.2025'] },
    { name: 'a number of pieces', values: ['12', '5', '10', '15'] },
    { name: 'a tick', values: ['✓', '✓', '', '✓'] },
  ])('has its first entry, $name, again at the top of a page: a difference', async ({ values }) => {
    const [first, second, ...others] = values.map((value, index) => row(index ? `Lot ${index}` : 'Spare', value))
    const compareBelow = async (head: string) => {
      const print = (...again: string[]) => printed('', head, [first, second, BREAK, ...again, ...others])
      return summarize(compareDocuments(await print(first), await print()))
    }
    const found = [`line_delete: Spare ${values[0]}>`]
    expect([await compareBelow(''), await compareBelow(row('Part', 'Value'))]).toEqual([found, found])
  })

  test.each([
    { name: 'below the repeated head', head: row('Date', 'Text', 'Amount', 'Balance') },
    { name: 'above the next line, alone', head: '', style: LEVEL },
  ])('cuts a row, whose rest stands $name: it is read as one', async ({ head, style }) => {
    const read = async (between: string) => {
      const text = `Water for the house ${'and for the garden behind it '.repeat(6)}${between}and the cellar`
      const rows = [...entries.slice(0, 2), row('3.3.', text, '40.00', '14.00'), ...entries.slice(3)]
      const { body } = await printed('<p>These are the entries.', head, rows, style)
      return body.map(({ tokens }) => textOf(tokens))
    }
    expect(await read('<div style="break-before: page"></div>')).toEqual(await read(''))
  })

  test.each([
    {
      name: 'whose numbers count up like those of a head',
      head: '',
      entries: [
        ['1', 'Clean the stairs', '2'],
        ['2', 'Sweep the yard', '3'],
        ['3', 'Check the lift', '6'],
        ['4', 'Paint the door', '60'],
      ],
    },
    {
      name: 'which has empty cells',
      head: row('Part', 'Wood', 'Colour'),
      entries: [
        ['Frame', '', 'white'],
        ['Door', 'oak', 'red'],
        ['Sill', 'ash', 'grey'],
        ['Pane', '', 'clear'],
      ],
    },
  ])('has its first entry, $name, again at the top of a page: a difference', async ({ head, entries }) => {
    const [first, second, ...others] = entries.map((cells) => row(...cells))
    const print = (...again: string[]) => printed('', head, [first, second, BREAK, ...again, ...others])
    const result = compareDocuments(await print(first), await print())
    expect(summarize(result)).toEqual([`line_delete: ${entries[0].filter(Boolean).join(' ')}>`])
  })

  test('has its last entry again at the top of a page, alone: a difference', async () => {
    const head = row('Work', 'Who pays', 'By')
    const rows = [row('Draft the letter', 'Tenant', '4 August'), row('Check the lift', 'Landlord', '4 January')]
    const result = compareDocuments(
      await printed(details, head, rows),
      await printed(details, '', [head, ...rows, BREAK, rows[1]]),
    )
    expect(summarize(result)).toEqual(['line_insert: >Check the lift Landlord 4 January'])
  })
})

describe.each([
  { name: 'that touch', gap: '-1px' },
  { name: 'a little apart', gap: '1mm' },
])('digits in boxes $name', ({ gap }) => {
  const style = `${GRID} td { padding: 1pt } body { font: 11pt/1.4 Arial }
    span { display: inline-block; width: 1.2em; border: 1px solid; margin-right: ${gap}; text-align: center }`
  const holder = row('Account holder', 'Ames Trading Ltd', 'Customer since', '2014')
  const bank = row('Bank', 'First Bank of Ames', 'Currency', 'EUR')

  test.each([
    {
      name: 'in its cell',
      form: (iban: string) => `<table>${holder}${row('IBAN', `<td colspan=3>${iban}`)}${bank}</table>`,
    },
    { name: 'right above it', form: (iban: string) => `${iban}<table>${holder}${bank}</table>` },
    { name: 'right below it', form: (iban: string) => `<table>${holder}${bank}</table>${iban}` },
    {
      name: 'beside it',
      form: (iban: string) =>
        `<div style="display: flex; gap: 2mm"><table style="width: 35%">${row('Bank', 'Ames')}${row('Currency', 'EUR')}</table><p>${iban}</div>`,
    },
  ])('near the lines of a table, $name, differ by themselves only, whatever their size', async ({ form }) => {
    const printed = (iban: string, more = '') =>
      print(
        `<p>The customer opens this account.${form([...iban].map((digit) => `<span>${digit}</span>`).join(''))}`,
        style + more,
      )
    const original = await printed('DE8937040044')
    const resized = await printed('DE8937040047', 'body { font-size: 10pt } td { width: 30%; padding: 3pt }')
    expect(summarize(compareDocuments(original, resized))).toEqual(['cells_change: 4>7'])
    const emptied = await printed('DE893704004\u00a0')
    expect(summarize(compareDocuments(original, emptied))).toEqual(['cells_change: 4>'])
  })
})

test('a form whose digits stand in boxes is the same with more room in its cells and without their lines', async () => {
  const boxes = (digits: string) => [...digits].map((digit) => `<span>${digit}</span>`).join('')
  const style = `span { display: inline-block; width: 1.1em; border: .5pt solid; margin-right: 1pt; text-align: center }
    body, table { font: 10pt Arial }`
  const form = (account: string) => `<p>Please fill in with capital letters.<table>
    ${row('Account holder', 'Ames Trading Ltd', 'Customer no.', '7741902')}
    ${row('Account to be debited', `<td colspan=3>${boxes(account)}`)}
    ${row('Account of beneficiary', `<td colspan=3>${boxes('DE8937040044')}`)}
    ${row('Currency CHF', boxes('001250'), 'Execution date', boxes('311224'))}</table><p>Place, date and signature`
  const close = await print(form('CH9300762011'), `${style} td { border: .5pt solid; padding: 1px }`)
  const wide = await print(form('CH9300762017'), `${style} td { padding: 8pt }`)
  expect(summarize(compareDocuments(close, wide))).toEqual(['line_replace: 1>7'])
})

test.each([
  {
    name: 'a figure goes over to another year',
    lines: 'td { border-bottom: 1px solid } td:first-child { border-right: 1px solid }',
    from: row('Leases', '310', '') + row('Loans', '1,200', '1,350'),
    to: row('Leases', '', '310') + row('Loans', '1,200', '1,350'),
  },
  {
    name: 'a price goes over to the next item',
    lines: 'td { border-left: 1px solid } tr:nth-child(-n + 3) td { border-bottom: 1px solid }',
    from: row('Pump', '1', '310') + row('Fixings', '2', '') + row('Seal', '2', '7'),
    to: row('Pump', '1', '') + row('Fixings', '2', '310') + row('Seal', '2', '7'),
  },
])('$name, between which no line is drawn: a difference', async ({ lines, from, to }) => {
  const printRows = (rows: string) =>
    print(
      `<table>${row('Item', '2024', '2025')}${row('Valve', '12', '80')}${row('Taxes', '77', '81')}${rows}</table>`,
      `table { border: 1px solid } ${lines}`,
    )
  const found = summarize(compareDocuments(await printRows(from), await printRows(to)))
  expect(found.toSorted()).toEqual(['cells_change: 310>', 'cells_change: >310'])
})

test('a bill whose items are painted behind all other cells of their page: a new row and a moved price are all that differs', async () => {
  const bill = (items: string[], prices: Record<string, string>) =>
    print(
      `<table>${items.map((item) => row(item.slice(-2), `Item ${item}`, `${item}0`, prices[item] ?? '')).join('')}</table>`,
      `${GRID} td:nth-child(2) { position: relative }`,
    )
  const items = range(100, 200).map(String)
  const [first, later] = [items, items.toSpliced(3, 0, '999')]
  const result = compareDocuments(await bill(first, { 150: '41.70' }), await bill(later, { 151: '41.70' }))
  expect(summarize(result)).toEqual(['line_insert: >99 Item 999 9990', 'cells_change: 41.70>', 'cells_change: >41.70'])
})
