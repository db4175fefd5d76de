import { textOf } from '@platform/service/documents/Token'
import { cell, makeDocx, paragraph, table } from '@tests/fixtures/makeDocx'
import { makePdf } from '@tests/fixtures/makePdf'
import { printInChromium } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { fileBrowser } from '@tests/harness/fileBrowser'
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'

let page: Page
beforeAll(async () => {
  page = await (await fileBrowser()).newPage()
}, 120_000)

type Rows = string[][]
const HEAD = ['Article', '10', '50']
const [BOLT, NUT, HOOK, RING] = [
  ['Bolt', '90', '70'],
  ['Nut', '40', '30'],
  ['Hook', '85', '60'],
  ['Ring', '25', '20'],
]
/** With an arrow of a symbol font, which the print lacks. */
const ARROWS = ['From \uf0e0 to', '10', '50']
const DUTIES = ['Work', 'Who pays']
const PAINT = ['Paint', 'Tenant, after Work']
const [ROOF, YARD] = [
  ['Mend the roof', 'Landlord'],
  ['Sweep the yard', 'Tenant'],
]

/** Tables as Word stores them, with a head that it repeats on each page, or with one that it doesn't. */
function word(tables: readonly Rows[], isStated = true): Uint8Array {
  const toXml = (rows: Rows) =>
    table(...rows).replace('<w:tr>', `<w:tr><w:trPr><w:tblHeader w:val="${Number(isStated)}"/></w:trPr>`)
  return makeDocx(paragraph('Valid from May.') + tables.map(toXml).join(paragraph('')) + paragraph('Payment is due.'))
}

const wide = (text: string) => `<td colspan="2">${text}`
const toCell = (content: string) => (content.startsWith('<td') ? content : `<td>${content}`)

/** The rows of each page, in a grid. */
function print(...pages: readonly Rows[]): Promise<Uint8Array> {
  const tables = pages.map((rows, index) => {
    const cells = rows.map((row) => `<tr>${row.map(toCell).join('')}`)
    return `<table style="${index > 0 ? 'break-before: page' : ''}">${cells.join('')}</table>`
  })
  const style = 'table { border-collapse: collapse; width: 100% } td { border: 1px solid; width: 30% }'
  return printInChromium(page, {
    html: `<style>${style}</style><p>Valid from May.${tables.join('')}<p>Payment is due.`,
  })
}

const PRICES = [HEAD, BOLT, NUT, HOOK, RING]

test.each<{ name: string; tables: Rows[]; isStated?: boolean; pages: Rows[]; found: string[] }>([
  {
    name: 'repeats a stated head of whole numbers: no difference',
    tables: [PRICES],
    pages: [
      [HEAD, BOLT, NUT],
      [HEAD, HOOK, RING],
    ],
    found: [],
  },
  {
    name: 'repeats a stated head in which an arrow has become another sign: one difference',
    tables: [[ARROWS, BOLT, NUT]],
    pages: [
      [ARROWS, BOLT],
      [ARROWS, NUT],
    ],
    found: ['cells_change: →>□'],
  },
  {
    name: 'has the first article again below the repeated head',
    tables: [PRICES],
    pages: [
      [HEAD, BOLT, NUT],
      [HEAD, BOLT, HOOK, RING],
    ],
    found: ['line_insert: >Bolt 90 70'],
  },
  {
    name: 'has the first duty again at the top of a page, which repeats no head',
    tables: [[DUTIES, ROOF, YARD]],
    pages: [
      [DUTIES, ROOF],
      [ROOF, YARD],
    ],
    found: ['line_insert: >Mend the roof Landlord'],
  },
  {
    name: 'has another head on one page',
    tables: [PRICES],
    pages: [
      [HEAD, BOLT, NUT],
      [['Article', '10', '60'], HOOK, RING],
    ],
    found: ['line_insert: >Article 10 60'],
  },
  {
    name: 'begins a page with the next table, which has the same head: no difference',
    tables: [
      [DUTIES, ROOF],
      [DUTIES, YARD],
    ],
    pages: [
      [DUTIES, ROOF],
      [DUTIES, YARD],
    ],
    found: [],
  },
  {
    name: 'begins a page with that table, whose first entry it has in two rows: no difference',
    tables: [
      [DUTIES, ROOF],
      [DUTIES, PAINT],
    ],
    pages: [
      [DUTIES, ROOF],
      [DUTIES, ['Paint', 'Tenant, after'], ['', 'Work']],
    ],
    found: [],
  },
  {
    name: 'begins a page with a row that the Word document has twice: no difference',
    tables: [[DUTIES, ROOF, DUTIES, YARD]],
    isStated: false,
    pages: [
      [DUTIES, ROOF],
      [DUTIES, YARD],
    ],
    found: [],
  },
  {
    name: 'lacks that row',
    tables: [[DUTIES, ROOF, DUTIES, YARD]],
    isStated: false,
    pages: [[DUTIES, ROOF], [YARD]],
    found: ['line_delete: Work Who pays>'],
  },
  {
    name: 'repeats a head that the Word document doesn’t: no difference',
    tables: [[DUTIES, ROOF, YARD]],
    isStated: false,
    pages: [
      [DUTIES, ROOF],
      [DUTIES, YARD],
    ],
    found: [],
  },
  {
    name: 'begins a page with the rest of a cell, which is a word of the head: no difference',
    tables: [[DUTIES, PAINT, YARD]],
    pages: [
      [DUTIES, ['Paint', 'Tenant, after']],
      [['', 'Work'], YARD],
    ],
    found: [],
  },
  {
    name: 'begins a page with that word in another cell',
    tables: [[DUTIES, PAINT, YARD]],
    pages: [
      [DUTIES, ['Paint', 'Tenant, after']],
      [['Work', ''], YARD],
    ],
    found: ['cells_change: >Work', 'cells_change: Work>'],
  },
])('the print of a Word document $name', async ({ tables, isStated, pages, found }) => {
  const { result } = await compareOfficeFiles(word(tables, isStated), await print(...pages), ['a.docx', 'b.pdf'])
  expect(summarize(result)).toEqual(found)
})

const [WHOLE, CUT] = ['Mend the roof and the gutters behind it', 'Mend the roof and the gutters']

test.each([
  { name: 'a row', second: [['behind it', ''], YARD], read: [DUTIES, [WHOLE, 'Landlord'], YARD] },
  {
    name: 'a row above merged cells that begin in another column',
    upper: [wide(CUT), 'Landlord'],
    second: [
      [wide('behind it'), ''],
      ['Yard', wide('Sweep it')],
    ],
    read: [
      ['Work', 'Who pays', ''],
      [WHOLE, '', 'Landlord'],
      ['Yard', 'Sweep it', ''],
    ],
  },
  {
    name: 'a row, in the middle of whose height a short text stands',
    upper: [CUT, ''],
    second: [['behind it', 'Landlord'], YARD, ['Paint', '']],
    read: [DUTIES, [WHOLE, 'Landlord'], YARD, ['Paint', '']],
  },
  {
    name: 'a row, beside which another text begins',
    upper: [CUT, ''],
    second: [['behind it', 'Tenant'], YARD, ['Paint', '']],
    read: [DUTIES, [WHOLE, ''], ['', 'Tenant'], YARD, ['Paint', '']],
  },
  {
    name: 'a merged cell, beside which a row begins',
    second: [['behind it', 'Tenant'], YARD],
    read: [DUTIES, [WHOLE, 'Landlord'], ['', 'Tenant'], YARD],
  },
  {
    name: 'a row, whose further lines pass for rows',
    upper: [CUT, 'Land'],
    second: [['behind', 'lord'], ['it', ''], YARD],
    read: [DUTIES, [WHOLE, 'Land lord'], YARD],
  },
  {
    name: 'a merged cell, whose text begins some rows above',
    upper: [`<td rowspan="2">${CUT}`, 'Landlord'],
    last: [['Tenant']],
    second: [['behind it', ''], YARD],
    read: [DUTIES, [WHOLE, 'Landlord'], ['', 'Tenant'], YARD],
  },
  {
    name: 'a date, though its day is the text of a cell',
    upper: ['2023-6-', 'Landlord'],
    second: [['22', ''], YARD],
    read: [DUTIES, ['2023-6- 22', 'Landlord'], YARD],
  },
  {
    name: 'nothing that the Word document has, but another date',
    upper: ['2023-6-', 'Landlord'],
    second: [['23', ''], YARD],
    read: [DUTIES, ['2023-6-', 'Landlord'], ['23', ''], YARD],
  },
  {
    name: 'nothing, but begins with a new duty',
    second: [['behind the house', 'Tenant'], YARD],
    read: [DUTIES, [CUT, 'Landlord'], ['behind the house', 'Tenant'], YARD],
  },
])('a page of the print cuts $name', async ({ upper = [CUT, 'Landlord'], last = [], second, read }) => {
  const printed = await print([DUTIES, upper, ...last], [DUTIES, ...second])
  const stored = word([[DUTIES, [WHOLE, 'Landlord'], ['2023-6-22', '22'], YARD]])
  const { documents } = await compareOfficeFiles(stored, printed, ['a.docx', 'b.pdf'])
  const rows = documents[1].body.flatMap(({ cells }) => (cells ? [cells.map(({ tokens }) => textOf(tokens))] : []))
  expect(rows).toEqual(read)
})

test('an item of a list that comes again at the top of a page is no head, though the list passes for a table', async () => {
  const list = 'The tenant hands over what this list names:'
  const [receipts, keys, rooms, photos] = ['Copies of all receipts', 'Both keys', 'One list', 'Photos']
  /** Some bullets are letters of a common font. */
  const printItems = (...pages: string[][]) =>
    makePdf({
      pages: pages.map((items, page) => ({
        texts: [
          ...(page === 0 ? [{ text: list, x: 72, y: 72 }] : []),
          ...items.flatMap((text, row) => [
            { text: 'o', x: 72, y: 100 + 24 * row },
            { text, x: 132, y: 100 + 24 * row },
          ]),
        ],
      })),
    })
  const printed = await printItems([receipts, keys, rooms], [receipts, rooms, photos])
  const compareWith = async (other: Uint8Array, name: string) =>
    summarize((await compareOfficeFiles(other, printed, [name, 'b.pdf'])).result)
  const store = (...items: string[]) =>
    makeDocx([list, ...items.map((text) => `o ${text}`)].map((text) => paragraph(text)).join(''))

  expect(await compareWith(store(receipts, keys, rooms, receipts, rooms, photos), 'a.docx')).toEqual([])
  const found = [`line_insert: >o ${receipts}`]
  expect(await compareWith(store(receipts, keys, rooms, rooms, photos), 'a.docx')).toEqual(found)
  expect(await compareWith(await printItems([receipts, keys, rooms], [rooms, photos]), 'a.pdf')).toEqual(found)
})

test.each([
  { name: 'the rest of the last cell', rest: 'behind it', read: [DUTIES, [WHOLE, '']] },
  { name: 'another text', rest: 'behind the house', read: [DUTIES, [CUT, '']] },
])('alone on the next page of the print stands $name', async ({ rest, read }) => {
  const printed = await print([DUTIES, [wide(CUT)]], [[`<td style="padding-bottom: 40px">${rest}`]])
  const { documents } = await compareOfficeFiles(word([[DUTIES, [WHOLE]]]), printed, ['a.docx', 'b.pdf'])
  const rows = documents[1].body.flatMap(({ cells }) => (cells ? [cells.map(({ tokens }) => textOf(tokens))] : []))
  expect(rows).toEqual(read)
})

test('the lines that stand above the other cells of a head are the beginning of theirs', async () => {
  const heads = ['Name', 'I give permission to all researchers', 'I sign here']
  const stored = makeDocx(paragraph('Valid from May.') + table(heads, ['Ames', 'Yes', 'No'], ['Bird', 'No', 'No']))
  const printWith = (first: string) => {
    const column = (x: number, foot: number, ...lines: string[]) =>
      lines.map((text, line) => ({ text, x, y: foot - 14 * (lines.length - 1 - line) }))
    const texts = [
      ...column(72, 72, 'Valid from May.'),
      ...column(72, 180, 'Name'),
      ...column(150, 180, first, 'permis', 'sion to all', 'researchers'),
      ...column(250, 180, 'I sign', 'here'),
      ...['Ames', 'Bird'].map((text, row) => ({ text, x: 72, y: 200 + 20 * row })),
      ...['Yes', 'No'].map((text, row) => ({ text, x: 150, y: 200 + 20 * row })),
      ...['No', 'No'].map((text, row) => ({ text, x: 250, y: 200 + 20 * row })),
    ]
    return makePdf({ pages: [{ texts }] })
  }
  const compare = async (first: string) =>
    summarize((await compareOfficeFiles(stored, await printWith(first), ['a.docx', 'b.pdf'])).result)
  expect(await compare('I give')).toEqual([])
  expect(await compare('I give no')).toEqual(['para_insert: >I give no permis', 'cells_change: I give permission>sion'])
})

const placeParty = (text: string, column: number, row: number) => ({ text, x: 72 + 230 * column, y: 100 + 20 * row })
const placeParties = (rows: string[][]) =>
  rows.flatMap((row, at) => row.flatMap((text, column) => (text ? [placeParty(text, column, at)] : [])))

const [NAMES, ADDRESSES, CONTACTS, ACCOUNTS, DATES] = [
  ['For Northfield Precision Limited', 'For Harrow Numerical Controls'],
  ['Address: 14 Canal Street, Sheffield', 'Address: 7 Foundry Lane, Leeds LS9'],
  ['Contact: Eleanor Whitcombe', 'Contact: Jonathan Ashdown'],
  ['Account: 6016 1331 9268 1940', 'Account: 1020 1593 2013 7755'],
  ['Date:', 'Date:'],
]

test.each<{ name: string; rows: string[][]; linesBelow?: number[]; found: string[] }>([
  { name: 'nothing', rows: [NAMES, ADDRESSES, CONTACTS, ACCOUNTS, DATES], found: [] },
  {
    name: 'an address',
    rows: [NAMES, [ADDRESSES[0], 'Address: 9 Foundry Lane, Leeds LS9'], CONTACTS, ACCOUNTS, DATES],
    found: ['cells_change: 7>9'],
  },
  {
    name: 'a contact, below lines that leave no room',
    rows: [NAMES, ADDRESSES, ['Contact: Ann Holloway', CONTACTS[1]], ACCOUNTS, DATES],
    found: ['cells_change: Eleanor Whitcombe>Ann Holloway'],
  },
  {
    name: 'a contact, in one of two rows between lines',
    rows: [NAMES, ADDRESSES, ['Contact: Ann Holloway', CONTACTS[1]], ACCOUNTS, DATES],
    linesBelow: [1, 3],
    found: ['cells_change: Eleanor Whitcombe>Ann Holloway'],
  },
  {
    name: 'a contact, which it lacks',
    rows: [NAMES, ADDRESSES, ['', CONTACTS[1]], ACCOUNTS, DATES],
    found: ['cells_change: Contact: Eleanor Whitcombe>'],
  },
  {
    name: 'a contact, which it lacks in one of two rows between lines',
    rows: [NAMES, ADDRESSES, ['', CONTACTS[1]], ACCOUNTS, DATES],
    linesBelow: [0, 2],
    found: ['cells_change: Contact: Eleanor Whitcombe>'],
  },
  {
    name: 'whose account is whose',
    rows: [NAMES, ADDRESSES, CONTACTS, [...ACCOUNTS].reverse(), DATES],
    found: [
      'cells_change: 6016 1331 9268 1940>1020 1593 2013 7755',
      'cells_change: 1020 1593 2013 7755>6016 1331 9268 1940',
    ],
  },
])('parties stand side by side in a table, whose print has no grid and changes $name', async (print) => {
  const { rows, linesBelow = [], found } = print
  const title = { text: 'Signed by both parties.', x: 72, y: 72 }
  const rects = linesBelow.map((row) => ({ box: [72, 107 + 20 * row, 520, 108 + 20 * row], color: [0, 0, 0] }) as const)
  const printed = await makePdf({ pages: [{ texts: [title, ...placeParties(rows)], rects }] })
  const stored = makeDocx(paragraph('Signed by both parties.') + table(NAMES, ADDRESSES, CONTACTS, ACCOUNTS, DATES))
  const { result } = await compareOfficeFiles(stored, printed, ['a.docx', 'b.pdf'])
  expect(summarize(result)).toEqual(found)
})

test('text in two columns is no table, though the Word document has the same words in one', async () => {
  const rows = [NAMES, ADDRESSES, CONTACTS, ACCOUNTS, DATES]
  const [left, right] = [0, 1].map((column) => rows.map((row) => row[column]))
  const changed = left.with(1, 'Address: 15 Canal Street, Sheffield')
  const inColumns = [changed, right].flatMap((texts, column) => texts.map((text, at) => placeParty(text, column, at)))
  const printed = await makePdf({ pages: [{ texts: placeParties(rows) }, { texts: inColumns }] })
  const stored = makeDocx(table(...rows) + [...left, ...right].map((text) => paragraph(text)).join(''))
  const { result } = await compareOfficeFiles(stored, printed, ['a.docx', 'b.pdf'])
  expect(summarize(result)).toEqual(['chars_change: 14>15'])
})

test('a label at the foot of its cell begins no row of a table without lines', async () => {
  const titles = ['Director of Numerical Controls', 'Director of Precision Engineering']
  const [names, dates] = [
    ['Name', 'Jonathan Ashdown', 'Eleanor Whitcombe'],
    ['Date', 'May 2026', 'June 2026'],
  ]
  const [label, first, second] = [72, 130, 280]
  const level = (y: number, cells: string[]) => cells.map((text, at) => ({ text, x: [label, first, second][at], y }))
  const texts = [
    { text: 'Signed by both parties.', x: label, y: 72 },
    ...level(100, names),
    { text: 'Title', x: label, y: 128 },
    { text: 'Director of Numerical Con', x: first, y: 114 },
    { text: 'trols', x: first, y: 128 },
    { text: 'Director of Precision Engi', x: second, y: 114 },
    { text: 'neering', x: second, y: 128 },
    ...level(142, dates),
  ]
  const stored = makeDocx(
    paragraph('Signed by both parties.') +
      table(names, [cell('Title', '<w:vAlign w:val="bottom"/>'), ...titles], dates),
  )
  const { result } = await compareOfficeFiles(stored, await makePdf({ pages: [{ texts }] }), ['a.docx', 'b.pdf'])
  expect(summarize(result)).toEqual([])
})

test('the last digit of a changed account begins no row, though another cell begins with it', async () => {
  const [founded, account, date] = [
    ['Founded', '1940'],
    ['Account', '2260721578908221831'],
    ['Date', 'May 2026'],
  ]
  const printed = [founded, ['Account', '226072157870822183'], ['', '1'], date]
  const texts = printed.flatMap((row, line) =>
    row.flatMap((text, at) => (text ? [{ text, x: [72, 150][at], y: 100 + 14 * line }] : [])),
  )
  const stored = makeDocx(table(founded, account, date))
  const { result } = await compareOfficeFiles(stored, await makePdf({ pages: [{ texts }] }), ['a.docx', 'b.pdf'])
  expect(summarize(result)).toEqual(['cells_change: 2260721578908221831>226072157870822183 1'])
})

test('between two lines, a row that only the print has takes in neither the one above nor the one below it', async () => {
  const [steel, brass, heavy] = [
    ['Hinges', 'Steel hinge', '420.00'],
    ['', 'Brass hinge', '960.00'],
    ['', 'Heavy hinge for the doors of the cold store', '185.00'],
  ]
  const others = [
    ['Rails', 'Mounting rail', '150.00'],
    ['', 'Cable tray', '75.00'],
    ['Fitting', 'Work on site', '640.00'],
    ['', 'Travel', '80.00'],
  ]
  const lines = [steel, brass, ['', 'Heavy hinge for the', '185.00'], ['', 'doors of the cold store', ''], ...others]
  const placed = lines.flatMap((row, line) =>
    row.flatMap((text, at) => (text ? [{ text, x: [72, 162, 330][at], y: 100 + 14 * line }] : [])),
  )
  // cell by cell, as programs write them
  const texts = placed.toSpliced(6, 2, placed[7], placed[6])
  const rects = [0, 4, 6, 8].map(
    (line) => ({ box: [72, 89 + 14 * line, 370, 90 + 14 * line], color: [0, 0, 0] }) as const,
  )
  const printed = await makePdf({ pages: [{ texts, rects }] })
  const { result } = await compareOfficeFiles(makeDocx(table(steel, heavy, ...others)), printed, ['a.docx', 'b.pdf'])
  expect(summarize(result)).toEqual(['cells_change: >Brass hinge', 'cells_change: >960.00'])
})
