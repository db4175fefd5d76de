import { cell, makeDocx, paragraph, table } from '@tests/fixtures/makeDocx'
import { printInChromium } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { fileBrowser } from '@tests/harness/fileBrowser'
import type { Page } from 'playwright-core'
import { beforeAll, describe, expect, test } from 'vitest'
import { readPdf } from '../documents/readPdf'
import { renderWord } from '../office/renderDocument'
import { readWord } from '../office/word/readWord'
import { compareDocuments } from './compareDocuments'

let page: Page
beforeAll(async () => {
  page = await (await fileBrowser()).newPage()
}, 120_000)

/** The rows of a table. A cell has texts below each other, or tables; one that is alone in its row goes over all columns. */
type Rows = (string | Rows)[][][]

const spanOf = (row: Rows[number], rows: Rows) => Math.max(...rows.map(({ length }) => length)) / row.length

const PAGE_BREAK = '---'
const GRID = 'td { border: 1px solid }'
const LEVEL = 'td { border: 0 solid; border-width: 1px 0 } body { font-size: 13pt }'

function printOf(rows: Rows): string {
  const textOf = (text: string | Rows) =>
    typeof text !== 'string'
      ? printOf(text)
      : text === PAGE_BREAK
        ? '<p style="break-before: page">'
        : `<div>${text}</div>`
  const cells = rows.map((row) =>
    row.map((texts) => `<td colspan="${spanOf(row, rows)}">${texts.map(textOf).join('')}`).join(''),
  )
  return `<table>${cells.map((row) => `<tr>${row}`).join('')}</table>`
}

function wordOf(rows: Rows): string {
  const textOf = (text: string | Rows) =>
    typeof text !== 'string' ? wordOf(text) + paragraph('') : text === PAGE_BREAK ? '' : paragraph(text)
  return table(
    ...rows.map((row) => {
      const span = `<w:gridSpan w:val="${spanOf(row, rows)}"/>`
      return row.map((texts) => cell(texts.map(textOf).join('') || paragraph(''), span))
    }),
  )
}

const readWordFile = (rows: Rows) =>
  renderWord(readWord(makeDocx(paragraph('These are the duties.') + wordOf(rows)), 'a.docx'))

async function print(rows: Rows, style: string) {
  const design = 'table { border-collapse: collapse; width: 100% } td { padding: 3pt 5pt; vertical-align: top }'
  const html = `<style>${design}${style}</style><p>These are the duties.${printOf(rows)}`
  return readPdf(await printInChromium(page, { html }), 'a.pdf')
}

describe.each([
  { name: 'a Word document and a grid', readFirst: readWordFile, style: GRID },
  { name: 'a Word document and level lines', readFirst: readWordFile, style: LEVEL },
  { name: 'a grid and level lines', readFirst: (rows: Rows) => print(rows, GRID), style: LEVEL },
])('$name', ({ readFirst, style }) => {
  const compare = async (first: Rows, second: Rows) =>
    summarize(compareDocuments(await readFirst(first), await print(second, style)))

  test('a row that a page cuts is the same, but for what goes over to another cell', async () => {
    const duties = (supplier: string[], customer: string[], next = ['Paint']): Rows => [
      [['Supplier'], ['Customer']],
      [['Power'], ['Water']],
      [supplier, customer],
      [next, ['Glass']],
      [['Lamps'], ['Locks']],
    ]
    const whole = duties(['Roof', 'Walls', 'Doors', 'Stairs'], ['Garden', 'Fence', 'Paths', 'Snow'])
    const compareCut = (supplier: string[], customer: string[], next?: string[]) =>
      compare(whole, duties(supplier.toSpliced(2, 0, PAGE_BREAK), customer.toSpliced(2, 0, PAGE_BREAK), next))
    expect(await compareCut(['Roof', 'Walls', 'Doors', 'Stairs'], ['Garden', 'Fence', 'Paths', 'Snow'])).toEqual([])
    expect(await compareCut(['Roof', 'Walls', 'Doors'], ['Garden', 'Fence', 'Paths', 'Stairs', 'Snow'])).toEqual([
      'cells_change: Stairs>',
      'cells_change: >Stairs',
    ])
    const toNextRow = await compareCut(
      ['Roof', 'Walls', 'Doors', 'Stairs'],
      ['Garden', 'Fence', 'Paths'],
      ['Snow', 'Paint'],
    )
    expect(toNextRow).toEqual(['cells_change: Snow>', 'cells_change: >Snow'])
    const exchanged = await compareCut(['Roof', 'Doors', 'Walls', 'Stairs'], ['Garden', 'Fence', 'Paths', 'Snow'])
    expect(exchanged).toEqual(['cells_change: Walls>, >Walls'])
  })

  test('a table inside a cell is the same, but for what stands in another of its cells', async () => {
    const terms = (...credits: string[][]): Rows => [
      [['Term'], ['One year from the date of the order']],
      [
        ['Service'],
        ['The credit depends on the uptime:', credits.map((row) => row.map((text) => [text])), 'It is paid in May.'],
      ],
      [['Support'], ['On working days']],
    ]
    const [head, ...credits] = [
      ['Uptime', 'Credit', 'Notice'],
      ['99%', '5%', ''],
      ['98%', '10%', 'a week'],
    ]
    const original = terms(head, ...credits)
    expect(await compare(original, original)).toEqual([])
    const inNextColumn = await compare(original, terms(head, ['99%', '', '5%'], credits[1]))
    expect(inNextColumn.join()).toContain('5%')
    const inRowAbove = await compare(original, terms(head, ['99%', '5%', 'a week'], ['98%', '10%', '']))
    expect(inRowAbove.join()).toContain('a week')
    const [term, [service, [text, table, note]], ...others] = original
    const noteAbove = await compare(original, [term, [service, [text, note, table]], ...others])
    expect(noteAbove).not.toEqual([])
  })
})

test('the end of a single cell, with which a page begins, still belongs to the cell above it', async () => {
  const duties = (supplier: string[], customer: string[]): Rows => [
    [['Supplier'], ['Customer'], ['Bank']],
    [['He answers each notice'], ['He keeps the room free'], ['It pays in May']],
    [supplier, customer, ['It tells both of them']],
    [['He sends an engineer'], ['He hands over the keys'], ['It pays in June']],
    [['He carries the cost'], ['He confirms the end'], ['It pays in July']],
  ]
  const [replaces, keeps, end] = ['He replaces all parts for', 'He keeps the parts for', '16 months after acceptance.']
  const word = readWordFile(duties([replaces, end], [keeps]))
  const compare = async (rows: Rows) => summarize(compareDocuments(word, await print(rows, LEVEL)))
  expect(await compare(duties([replaces, PAGE_BREAK, end], [keeps]))).toEqual([])
  expect((await compare(duties([replaces], [keeps, PAGE_BREAK, end]))).join()).toContain(end)
})

test.each([GRID, LEVEL])(
  'what leaves a table inside a cell, or goes past it, is listed in a print: %s',
  async (style) => {
    const credits = (last: string): Rows => [
      [['Uptime'], ['Credit'], ['Notice']],
      [['99%'], ['5%'], ['']],
      [['98%'], [''], [last]],
    ]
    const terms = (...service: (string | Rows)[]): Rows => [
      [['Term'], ['One year from the date of the order']],
      [['Service'], service],
      [['Support'], ['On working days']],
    ]
    const [above, below] = ['This is the credit:', 'It is paid in May.']
    const word = readWordFile(terms(above, credits('a week'), below))
    const compare = async (...service: (string | Rows)[]) =>
      summarize(compareDocuments(word, await print(terms(...service), style))).join()
    expect(await compare(above, credits('a week'), below)).toBe('')
    expect(await compare(above, credits(''), 'a week', below)).toContain('a week')
    // either the text or the table has gone past the other
    expect(await compare(credits('a week'), above, below)).not.toBe('')
    expect(await compare(above, below, credits('a week'))).not.toBe('')
  },
)

test('a head in the middle of its column has not left that, whatever stands further left below it', async () => {
  const rows = (head: string[]): Rows => [
    [[head[0]], [head[1]], [head[2]]],
    [['1'], ['Clean the stairs'], ['May']],
    [['2'], ['Sweep the yard'], ['June']],
    [['3'], ['Check the lift'], ['July']],
  ]
  const centred = `${GRID} tr:first-child td { text-align: center } table { table-layout: fixed }`
  const word = readWordFile(rows(['No', 'Duty', '']))
  expect(summarize(compareDocuments(word, await print(rows(['No', 'Duty', '']), centred)))).toEqual([])
  expect(summarize(compareDocuments(word, await print(rows(['No', '', 'Duty']), centred)))).toEqual([
    'cells_change: Duty>',
    'cells_change: >Duty',
  ])
})

test('two rows that have become one are listed, also where a page cuts that', async () => {
  const duties = (...rows: Rows): Rows => [[['Supplier'], ['Customer']], ...rows, [['Paint'], ['Glass']]]
  const [answers, sends] = ['The supplier answers each notice within one day.', 'He sends an engineer within two days.']
  const [clears, hands] = ['The customer clears the room for the engineer.', 'All keys are handed over the day before.']
  const parted = duties([[answers], [clears]], [[sends], [hands]])
  const joined = duties([
    [answers, sends],
    [clears, hands],
  ])
  const cut = duties([
    [answers, PAGE_BREAK, sends],
    [clears, hands],
  ])
  for (const original of [readWordFile(parted), await print(parted, GRID)]) {
    const found = summarize(compareDocuments(original, await print(joined, GRID)))
    expect(found).toContain(`cells_change: >${sends}`)
    expect(found).toContain(`line_delete: ${sends} ${hands}>`)
    expect(summarize(compareDocuments(original, await print(cut, GRID))).join()).toContain(hands)
  }
  expect(summarize(compareDocuments(readWordFile(joined), await print(cut, GRID)))).toEqual([])
})

/** The rows with the text of one cell in another, which was blank. */
function withMoved(rows: Rows, [row, column]: readonly number[], [toRow, toColumn]: readonly number[]): Rows {
  const moved = rows.map((cells) => [...cells])
  moved[toRow][toColumn] = rows[row][column]
  moved[row][column] = ['']
  return moved
}

test.each([
  { lines: 'below its entries', style: 'td:nth-child(even) { border-bottom: 1px solid }' },
  { lines: 'nowhere', style: '' },
])('what goes to a blank cell of a signature block is listed in a print with lines $lines', async ({ style }) => {
  const block: Rows = [
    [[''], ['PROVIDER'], [''], ['CUSTOMER']],
    [['Signature'], [''], [''], ['']],
    [['Name'], ['Ann Lee'], [''], ['Bo Ek']],
    [['Title'], ['Director'], [''], ['']],
    [['Notice address'], ['12 Hill Road', 'Leeds'], [''], ['3 Mill Lane']],
    [['Place'], ['York'], [''], ['']],
  ]
  const printed = await print(block, style)
  const compare = (rows: Rows) => summarize(compareDocuments(readWordFile(rows), printed)).join()
  expect(compare(block)).toBe('')
  expect(compare(withMoved(block, [3, 1], [3, 3]))).toContain('Director')
  expect(compare(withMoved(block, [0, 3], [0, 2]))).toContain('CUSTOMER')
  expect(compare(withMoved(block, [1, 0], [0, 0]))).toContain('Signature')
  expect(compare(withMoved(block, [5, 1], [5, 2]))).toContain('York')
})

test.each([
  { place: 'a row that is blank otherwise', label: '', style: GRID },
  { place: 'the first row of a page', label: 'Hose', style: `${GRID} tr:nth-child(4) { break-before: page }` },
])('an entry that goes up from $place is listed in a print', async ({ label, style }) => {
  const prices: Rows = [
    [['Article'], ['Remark']],
    [['Pump'], ['It is sold by the piece.']],
    [['Valve'], ['']],
    [[label], ['It is part of the price if the order has more than nine of them.']],
    [['Seal'], ['']],
  ]
  const word = readWordFile(prices)
  expect(summarize(compareDocuments(word, await print(prices, style)))).toEqual([])
  expect(summarize(compareDocuments(word, await print(withMoved(prices, [3, 1], [2, 1]), style)))).toHaveLength(2)
})

test('a duty that goes to another framed box of a form is listed in a print, but no box that a page cuts', async () => {
  const signatures = (...names: [string, string]) =>
    [['For the Seller', 'For the Buyer'], names, ['Director', 'Head of Purchasing'], ['London', 'Leeds']].map((line) =>
      line.join('\u3000'.repeat(8)),
    )
  const form = (provider: string[], customer: string[], signed = signatures('Ann Lee', 'Bo Ek')): Rows => [
    [['Project'], ['Alpha'], ['Date'], ['1 May']],
    [['Provider:', 'Deliver the goods', ...provider]],
    [[...customer, 'Customer:', 'Pay the price']],
    [['Term: Two years']],
    [signed],
  ]
  const word = readWordFile(form(['Insure the goods'], []))
  const compare = async (rows: Rows) => summarize(compareDocuments(word, await print(rows, GRID)))
  expect(await compare(form([], ['Insure the goods']))).toEqual([
    'cells_change: Insure the goods>',
    'cells_change: >Insure the goods',
  ])
  expect(await compare(form([PAGE_BREAK, 'Insure the goods'], []))).toEqual([])
  const exchanged = await compare(form(['Insure the goods'], [], signatures('Bo Ek', 'Ann Lee')))
  expect(exchanged.join()).toMatch(/Ann Lee|Bo Ek/)
})

test('an amount for all columns that now counts for one is listed in a print, where it stands in the same place', async () => {
  const forAll = (amount: string) => cell(amount, '<w:gridSpan w:val="3"/>')
  const heads = ['Cost', 'Seller', 'Buyer', 'Surety']
  const costs = table(heads, ['Freight', forAll('500')], ['Tax', forAll('70')])
  const word = renderWord(readWord(makeDocx(paragraph('These are the duties.') + costs), 'a.docx'))
  const printFor = (place: (amount: string) => string[], style: string) => {
    const rows = [heads, ['Freight', ...place('500')], ['Tax', ...place('70')]].map((row) => row.map((text) => [text]))
    return print(rows, `${style} td { width: 25% } td + td { text-align: center }`)
  }
  const forBuyer = (amount: string) => ['', amount, '']
  const listed = ['cells_change: 500>', 'cells_change: 70>']
  expect(summarize(compareDocuments(word, await printFor(forBuyer, GRID)))).toEqual(listed)
  // without lines between the columns, an amount for all looks like one for the column in the middle, but not the last one
  expect(summarize(compareDocuments(word, await printFor(forBuyer, LEVEL)))).toEqual([])
  expect(summarize(compareDocuments(word, await printFor((amount) => ['', '', amount], LEVEL)))).toEqual(listed)
})

test('a blank cell is the same where no line parts it from a text, so that its print has both as one', async () => {
  const open = (text: string, merge = '') =>
    cell(text, `${merge}<w:tcBorders><w:top w:val="nil"/><w:bottom w:val="nil"/></w:tcBorders>`)
  const hidden = table(
    ['Group', 'Item'],
    [open(''), 'Fan'],
    [open('Pumps'), 'Valve'],
    [open('', '<w:vMerge w:val="restart"/>'), 'Hose'],
    [open('', '<w:vMerge/>'), 'Seal'],
  )
  // other programs state just the lines that there are
  const unstated = hidden.replace(/<w:(tbl|tc)Borders>.*?<\/w:\1Borders>/g, '')
  const rows = [
    ['Group', 'Item'],
    ['', 'Fan'],
    ['Pumps', 'Valve'],
    ['', 'Hose'],
    ['', 'Seal'],
  ].map((row) => row.map((text) => [text]))
  const printed = await print(rows, `${GRID} table { border: 1px solid } tr + tr td:first-child { border-block: 0 }`)
  for (const goods of [hidden, unstated]) {
    const word = renderWord(readWord(makeDocx(paragraph('These are the duties.') + goods), 'a.docx'), true)
    expect(summarize(compareDocuments(word, printed))).toEqual([])
  }
})

test('a blank cell is the same where its print has it as one with the text beside it', async () => {
  const open = (text: string, edge: string) => cell(text, `<w:tcBorders><w:${edge} w:val="nil"/></w:tcBorders>`)
  const heads = ['Party', 'Place', 'Date']
  const places = table(heads, ['Seller', open('Leeds', 'right'), open('', 'left')], ['Buyer', 'York', 'May'])
  const word = renderWord(readWord(makeDocx(paragraph('These are the duties.') + places), 'a.docx'), true)
  const rows = [heads, ['Seller', 'Leeds', ''], ['Buyer', 'York', 'May']].map((row) => row.map((text) => [text]))
  const joined = `${GRID} tr:nth-child(2) td:nth-child(2) { border-right: 0 } tr:nth-child(2) td:nth-child(3) { border-left: 0 }`
  expect(summarize(compareDocuments(word, await print(rows, joined)))).toEqual([])
})

test('an amount that now counts for the next row too is listed, though no line parts the blank cells there', async () => {
  const open = (edge: string) => cell('', `<w:tcBorders><w:${edge} w:val="nil"/></w:tcBorders>`)
  const heads = ['Cost', 'Seller', 'Buyer', 'Due']
  const costs = table(heads, ['Freight', '500', '20', 'May'], ['Tax', open('right'), open('left'), 'June'])
  const word = renderWord(readWord(makeDocx(paragraph('These are the duties.') + costs), 'a.docx'), true)
  const rows = [heads, ['Freight', '500', '20', 'May'], ['Tax', '', '', 'June']].map((row) => row.map((text) => [text]))
  expect(summarize(compareDocuments(word, await print(rows, GRID)))).toEqual([])
  const forBoth = `${GRID} tr:nth-child(2) td:nth-child(2) { border-bottom: 0 } tr:nth-child(3) td:nth-child(2) { border-top: 0 }`
  expect(summarize(compareDocuments(word, await print(rows, forBoth)))).toEqual(['cells_change: >500'])
})

test('an amount that now counts for the next rows too is listed where only level lines part the cells', async () => {
  const rows = [
    ['Work', 'Days', 'Paid by', 'Price'],
    ['Roof', '3', 'Tenant', '10'],
    ['Heating', '4', '', '20'],
    ['Lift', '5', '', '30'],
  ]
  const works = table(...rows).replace(/<w:(left|right|insideV) [^>]*>/g, '')
  const word = renderWord(readWord(makeDocx(paragraph('These are the duties.') + works), 'a.docx'), true)
  const cells = rows.map((row) => row.map((text) => [text]))
  expect(summarize(compareDocuments(word, await print(cells, LEVEL)))).toEqual([])
  const forTwo = `${LEVEL} tr:nth-child(2) td:nth-child(3) { border-bottom: 0 } tr:nth-child(3) td:nth-child(3) { border-top: 0 }`
  expect(summarize(compareDocuments(word, await print(cells, forTwo)))).toEqual(['cells_change: >Tenant'])
})

test('a table without lines that goes on in the next column of the page is the same', async () => {
  const prices: Rows = Array.from({ length: 12 }, (_, row) => [[`Part ${row}`], ['piece'], [`${row + 20} EUR`]])
  const columns = 'body { columns: 2 }'
  expect(summarize(compareDocuments(readWordFile(prices), await print(prices, columns)))).toEqual([])
})

test('a table is the same where each row is printed as a line, also one that is too long for that', async () => {
  const terms = (days: string): Rows => [
    [['Investor:'], ['Ames Ltd']],
    [['Exclusivity:'], [`${days} days from signing`]],
    [
      ['Dilution:'],
      ['An average that is weighted. It does not apply to shares that are issued under the option pool.'],
    ],
    [['Costs:'], ['Each party bears its own costs; the company reimburses the investor up to EUR 21,000 at closing.']],
    [['Maturity:'], ['11 February 2023']],
  ]
  const asLines = 'table, tbody, tr { display: block } td, td div { display: inline; padding: 0 2pt 0 0 }'
  const printed = await print(terms('30'), asLines)
  expect(summarize(compareDocuments(readWordFile(terms('30')), printed))).toEqual([])
  expect(summarize(compareDocuments(readWordFile(terms('60')), printed)).join()).toContain('60>30')
})
