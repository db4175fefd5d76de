import { type DocxParts, field, makeDocx, paragraph, run, table } from '@tests/fixtures/makeDocx'
import { makePdf, type TextSpec } from '@tests/fixtures/makePdf'
import { summarize } from '@tests/fixtures/summarize'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { expect, test } from 'vitest'

const CLAUSES = [
  'The lessee pays the rent in advance and shall not sublet the rooms.',
  'The lessor heats the rooms from October on.',
  'The lessee has the windows cleaned twice a year.',
  'The lease ends in May, without notice.',
  'Each party keeps a signed copy of this lease.',
  'The keys are handed over in April.',
]
const TEXT = CLAUSES.map((clause) => paragraph(clause)).join('')
const [PAGE, COUNT] = [field('PAGE', '1'), field('NUMPAGES', '1')]
const PAGE_OF_COUNT = run('page ') + PAGE + run(' of ') + COUNT
/** A header or footer with several blocks. */
const blocks = (xml: string) => `<w:r/></w:p>${xml}<w:p>`
const lines = (...texts: string[]) => texts.map((text) => paragraph(text)).join('')
const watermark = (text: string, opacity = '.5') =>
  `<w:r><w:pict><v:shape stroked="f"><v:fill opacity="${opacity}"/><v:textpath string="${text}"/></v:shape></w:pict></w:r>`

interface PrintedPage {
  header?: string
  footer?: string
  others?: TextSpec[]
}
const place = (text: string, x: number, y: number): TextSpec => ({ text, x, y, size: 9 })

/** The clauses on these pages, whose headers and footers may have several lines. */
function print(pages: readonly PrintedPage[]) {
  const count = CLAUSES.length / pages.length
  return makePdf({
    pages: pages.map(({ header = '', footer = '', others = [] }, page) => ({
      texts: [
        ...header.split('\n').map((text, line) => place(text, 72, 40 + 12 * line)),
        ...CLAUSES.slice(page * count, (page + 1) * count).map((text, line) => ({ text, x: 72, y: 130 + 30 * line })),
        ...footer.split('\n').map((text, line) => place(text, 72, 790 + 12 * line)),
        ...others,
      ],
    })),
  })
}

async function compareWithPrint(word: Uint8Array, print: Promise<Uint8Array>) {
  return summarize((await compareOfficeFiles(word, await print, ['a.docx', 'b.pdf'])).result)
}

const AMES = blocks(lines('Ames Ltd', 'Harbour Street 14', 'Hull'))
const PARTIES = blocks(table(['Buyer: Ames', 'Seller: Bird']))
const SWAPPED = { others: [place('Seller: Bird', 72, 40), place('Buyer: Ames', 300, 40)] }
const DRAFT = { others: [{ text: 'DRAFT', x: 150, y: 600, size: 80, angle: 45 }] }

test.each<{ name: string; word: DocxParts; pages: PrintedPage[]; found: string[] }>([
  {
    name: 'a new number in the footer of a single page',
    word: { footers: ['Amendment to the lease'] },
    pages: [{ footer: 'Amendment 1 to the lease' }],
    found: ['para_insert: >Amendment 1 to the lease', 'page_footer_delete: Amendment to the lease>'],
  },
  {
    name: 'no sign of a symbol font',
    word: { footers: ['© 2026 Ames Ltd'] },
    pages: [{ footer: '\uf0d3 2026 Ames Ltd' }],
    found: [],
  },
  {
    name: 'another sign of a symbol font',
    word: { footers: ['© 2026 Ames Ltd'] },
    pages: [{ footer: '\uf0d2 2026 Ames Ltd' }],
    found: ['page_footer_change: ©>®'],
  },
  {
    name: 'one that ends its header',
    word: { headers: ['Offer'] },
    pages: [{ header: 'Offer 1' }],
    found: ['para_insert: >Offer 1', 'page_header_delete: Offer>'],
  },
  {
    name: 'a page’s number that was never stored',
    word: { headers: [run('Offer ') + field('PAGE', '')] },
    pages: [{ header: 'Offer 1' }],
    found: [],
  },
  { name: 'a number where no page has one', word: {}, pages: [{ footer: '1' }], found: ['para_insert: >1'] },
  {
    name: 'a number where only the further pages have one',
    word: { footers: [PAGE, ''] },
    pages: [{ footer: '1' }],
    found: ['para_insert: >1'],
  },
  {
    name: 'an amount beside the place of the page’s number',
    word: { footers: [PAGE] },
    pages: [{ footer: 'Total', others: [place('1', 300, 790)] }],
    found: ['para_insert: >Total 1'],
  },
  {
    name: 'an amendment whose number is gone, beside that of the page',
    word: { footers: [blocks(table(['Amendment 1', paragraph(PAGE)]))] },
    pages: [{ others: [place('Amendment', 72, 790), place('1', 300, 790)] }],
    found: ['para_insert: >Amendment 1', 'page_footer_change: Amendment 1>'],
  },
  {
    name: 'numbers between dashes',
    word: { footers: [field('PAGE', '- 1 -')] },
    pages: [{ footer: '- 1 -' }],
    found: [],
  },
  {
    name: 'one behind a full-width comma',
    word: { footers: [run('HT-2026，') + PAGE] },
    pages: [{ footer: 'HT-2026，1' }],
    found: [],
  },
  {
    name: 'one behind the number of another contract',
    word: { footers: [run('HT-2026，') + PAGE] },
    pages: [{ footer: 'HT-2027，1' }],
    found: ['para_insert: >HT-2027，1', 'page_footer_delete: HT-2026，>'],
  },
  {
    name: 'Chinese numbers',
    word: { footers: [run('第') + field('PAGE \\* CHINESENUM3', '一') + run('页')] },
    pages: [{ footer: '第一页' }, { footer: '第二页' }],
    found: [],
  },
  {
    name: 'a revision with the number of the last page',
    word: { footers: [run('Revision 2, ') + PAGE_OF_COUNT] },
    pages: [{ footer: 'Revision 2, page 1 of 2' }, { footer: 'Revision 2, page 2 of 2' }],
    found: [],
  },
  {
    name: 'another revision',
    word: { footers: [run('Revision 3, ') + PAGE_OF_COUNT] },
    pages: [{ footer: 'Revision 2, page 1 of 2' }, { footer: 'Revision 2, page 2 of 2' }],
    found: ['page_footer_change: 3>2'],
  },
  {
    name: 'a page too few',
    word: { footers: [PAGE_OF_COUNT] },
    pages: [{ footer: 'page 1 of 3' }, { footer: 'page 2 of 3' }],
    found: ['page_footer_change: >3'],
  },
  {
    name: 'no second page for the second header',
    word: { headers: ['Lease', 'Draft'] },
    pages: [{ header: 'Draft' }],
    found: [],
  },
  {
    name: 'the header of the further pages on the first one',
    word: { headers: ['Lease', 'Draft'] },
    pages: [{ header: 'Lease' }, { header: 'Lease' }],
    found: ['page_header_change: Draft>Lease'],
  },
  {
    name: 'the headers of left-hand and right-hand pages exchanged',
    word: { headers: ['Lease', 'Draft', 'Ames'] },
    pages: [{ header: 'Draft' }, { header: 'Lease' }, { header: 'Ames' }],
    found: ['page_header_change: Ames>Lease', 'page_header_change: Lease>Ames'],
  },
  {
    name: 'a footer on the first page only',
    word: { footers: ['Not binding'] },
    pages: [{ footer: 'Not binding' }, {}, {}],
    found: ['page_footer_delete: Not binding>'],
  },
  {
    name: 'one line of a letterhead',
    word: { headers: [AMES] },
    pages: Array(2).fill({ header: 'Ames Ltd\nHarbour Street 41\nHull' }),
    found: ['page_header_change: 14>41'],
  },
  {
    name: 'parties that change places',
    word: { headers: [PARTIES] },
    pages: [SWAPPED, SWAPPED],
    found: ['page_header_change: Buyer: Ames>', 'page_header_insert: >Buyer: Ames'],
  },
  {
    name: 'parties whose cells stand close',
    word: { headers: [PARTIES] },
    pages: [{ header: 'Buyer: Ames Seller: Bird' }],
    found: [],
  },
  {
    name: 'another party in cells that stand close',
    word: { headers: [PARTIES] },
    pages: [{ header: 'Buyer: Ames Seller: Cole' }],
    found: ['para_insert: >Buyer: Ames Seller: Cole', 'page_header_change: Buyer: Ames Seller: Bird>'],
  },
  {
    name: 'a line for a signature where the print has many short ones',
    word: { footers: [`${'_'.repeat(30)} Ames`] },
    pages: [{ others: Array.from({ length: 30 }, (_, index) => place('_', 72 + 15 * index, 790)) }],
    found: [`para_insert: >${Array(30).fill('_').join(' ')}`, `page_footer_delete: ${'_'.repeat(30)} Ames>`],
  },
  {
    name: 'telephone numbers that change places',
    word: { headers: [blocks(table([lines('Ames', 'Tel. 12'), lines('Bird', 'Tel. 13')]))] },
    pages: Array(2).fill({ header: 'Ames\nTel. 13', others: [place('Bird', 300, 40), place('Tel. 12', 300, 52)] }),
    found: ['page_header_change: Tel. 12>', 'page_header_insert: >Tel. 12'],
  },
  {
    name: 'an amount that changes places with the page’s number',
    word: { headers: [blocks(table(['Rent', '3'], ['Page', paragraph(PAGE)]))] },
    pages: ['1', '2'].map((number) => ({
      header: 'Rent\nPage',
      others: [place(number, 300, 40), place('3', 300, 52)],
    })),
    found: ['page_header_change: 3>', 'page_header_insert: >3'],
  },
  {
    name: 'a watermark',
    word: { headers: [watermark('DRAFT') + run('Lease')] },
    pages: [{ header: 'Lease', ...DRAFT }],
    found: [],
  },
  {
    name: 'a watermark that is seen, but not printed',
    word: { headers: [watermark('DRAFT') + run('Lease')] },
    pages: [{ header: 'Lease' }],
    found: ['page_header_delete: DRAFT>'],
  },
  {
    name: 'a watermark that fades, and is not printed',
    word: { headers: [watermark('DRAFT', '0" opacity2="1') + run('Lease')] },
    pages: [{ header: 'Lease' }],
    found: ['page_header_delete: DRAFT>'],
  },
  {
    name: 'a watermark that nobody sees',
    word: { headers: [watermark('DRAFT', '0') + run('Lease')] },
    pages: [{ header: 'Lease' }],
    found: [],
  },
  {
    name: 'another watermark',
    word: { headers: [watermark('FINAL') + run('Lease')] },
    pages: Array(2).fill({ header: 'Lease', ...DRAFT }),
    found: ['page_header_change: FINAL>DRAFT'],
  },
])('a Word document against a print: $name', async ({ word, pages, found }) => {
  expect(await compareWithPrint(makeDocx(TEXT, word), print(pages))).toEqual(found)
})

test('each section has its own header in the print', async () => {
  const section = `<w:sectPr><w:headerReference w:type="default" r:id="header1"/></w:sectPr>`
  const [main, annex] = [CLAUSES.slice(0, 3), CLAUSES.slice(3)].map((clauses) => lines(...clauses))
  const word = makeDocx(main + paragraph('', section) + annex, { headers: ['Annex', 'Lease'], hidesOthers: true })
  expect(await compareWithPrint(word, print([{ header: 'Lease' }, { header: 'Annex' }]))).toEqual([])
  expect(await compareWithPrint(word, print([{ header: 'Lease' }, { header: 'Lease' }]))).toEqual([
    'page_header_change: Annex>Lease',
  ])
})

test('left-hand and right-hand pages keep their headers over all sections', async () => {
  const references = `<w:headerReference w:type="default" r:id="header0"/><w:headerReference w:type="even" r:id="header2"/>`
  const endSection = (type: string) => paragraph('', `<w:sectPr>${references}<w:type w:val="${type}"/></w:sectPr>`)
  const text = lines(CLAUSES[0]) + endSection('nextPage') + lines(...CLAUSES.slice(1, 3)) + endSection('oddPage')
  const word = makeDocx(text + lines(...CLAUSES.slice(3)), { headers: ['Right', 'Draft', 'Left'] })
  const printWith = (headers: string) => print(headers.split(' ').map((header) => ({ header })))
  // the blank page before the second section is not printed
  expect(await compareWithPrint(word, printWith('Right Right Left Draft Left Right'))).toEqual([])
  expect(await compareWithPrint(word, printWith('Left Left Right Draft Right Left'))).toEqual([
    'page_header_change: Right>Left',
    'page_header_change: Left>Right',
  ])
})

test('a header for further pages counts between Word documents, which do not tell their pages', async () => {
  const [left, right] = ['Lease', 'Sublease'].map((header) => makeDocx(TEXT, { headers: [header, 'Draft'] }))
  expect(summarize((await compareOfficeFiles(left, right)).result)).toEqual(['page_header_change: Lease>Sublease'])
  for (const word of [left, right]) expect(await compareWithPrint(word, print([{ header: 'Draft' }]))).toEqual([])
})

test('what repeats a header in the text is none, on a page without a header either', async () => {
  const title = { others: [{ text: 'Lease', x: 72, y: 90, size: 18 }] }
  const word = (...headers: string[]) => makeDocx(paragraph('Lease') + TEXT, { headers })
  expect(await compareWithPrint(word('Lease', ''), print([title, { header: 'Lease' }]))).toEqual([])
  expect(await compareWithPrint(word('Lease'), print([title]))).toEqual(['page_header_delete: Lease>'])

  const parties = makeDocx(table(['Tenant', 'Ames Ltd'], ['Rent', '900.00']) + TEXT, { headers: ['Ames Ltd', ''] })
  const cells = [place('Tenant', 72, 80), place('Ames Ltd', 300, 80), place('Rent', 72, 95), place('900.00', 300, 95)]
  expect(await compareWithPrint(parties, print([{ others: cells }, { header: 'Ames Ltd' }]))).toEqual([])

  const shares = makeDocx(TEXT + table(['Shares', '1']), { footers: [PAGE] })
  const withoutShares = print([{ others: [place('Shares', 72, 760)], footer: '1' }])
  expect(await compareWithPrint(shares, withoutShares)).toEqual(['line_replace: 1>'])
})

test('a title page with a header of its own may say in its text what the further headers say', async () => {
  const title = 'Lease of Mill Lane 3'
  const word = makeDocx(paragraph(title) + TEXT, { headers: [title, 'Ames'] })
  const printWith = (header: string) =>
    print([{ header, others: [{ text: title, x: 72, y: 90, size: 18 }] }, { header: title }])
  expect(await compareWithPrint(word, printWith('Ames'))).toEqual([])
  expect(await compareWithPrint(word, printWith('Bird'))).toEqual(['para_insert: >Bird', 'page_header_delete: Ames>'])
})

test('a letterhead stands beside the address, and a footer close below a table, without being part of them', async () => {
  const items = [
    ['Rent', '1,200.00'],
    ['Heating', '140.00'],
    ['Water', '35.00'],
  ]
  const word = makeDocx(lines('Dora Cole', 'Mill Lane 3') + TEXT + table(...items), {
    headers: [blocks(table(['', lines('Ames Ltd', 'Harbour Street 14')]))],
    footers: [`${run('Ames Ltd, Hull')}<w:r><w:tab/></w:r>${PAGE}${run(' / ')}${COUNT}`],
  })
  const printWith = (water: string) => {
    const rows = [...items.slice(0, 2), ['Water', water], ['Ames Ltd, Hull', '1 / 1']]
    const letter = [place('Ames Ltd', 400, 60), place('Dora Cole', 72, 72), place('Harbour Street 14', 400, 72)]
    const cells = rows.flatMap(([left, right], row) => [
      place(left, 72, 745 + 14 * row),
      place(right, 400, 745 + 14 * row),
    ])
    return print([{ others: [...letter, place('Mill Lane 3', 72, 84), ...cells] }])
  }
  expect(await compareWithPrint(word, printWith('35.00'))).toEqual([])
  expect(await compareWithPrint(word, printWith('53.00'))).toEqual(['cells_change: 35.00>53.00'])
})

test('the numbers of a few lines, which the Word document states, are left out of its print', async () => {
  const section = '<w:sectPr><w:lnNumType w:countBy="1"/></w:sectPr>'
  const text = lines(...CLAUSES.slice(0, 3)) + paragraph(CLAUSES[3], section)
  const printWith = (...numbers: string[]) => {
    const others = [
      ...CLAUSES.slice(0, 4).map((clause, line) => place(clause, 72, 130 + 15 * line)),
      ...numbers.map((number, line) => place(number, 50, 130 + 15 * line)),
    ]
    return makePdf({ pages: [{ texts: others }] })
  }
  expect(await compareWithPrint(makeDocx(text), printWith('1', '2', '3', '4'))).toEqual([])
  expect(await compareWithPrint(makeDocx(text), printWith('1', '2', '8', '4'))).not.toEqual([])
  expect(await compareWithPrint(makeDocx(lines(...CLAUSES.slice(0, 4))), printWith('1', '2', '3', '4'))).not.toEqual([])
})

test('a header that repeats the title of each chapter is found, but no other one', async () => {
  const titles = ['1. Rent', '2. Rooms', '3. End']
  const text = titles.flatMap((title, index) => [title, ...CLAUSES.slice(2 * index, 2 * index + 2)])
  const header = field('STYLEREF "Title" \\n', '1') + run(' ') + field('STYLEREF "Title"', 'Rent')
  const word = makeDocx(lines(...text), { headers: [header] })
  const printWith = (...headers: string[]) =>
    makePdf({
      pages: headers.map((own, page) => ({
        texts: [
          place(own, 72, 40),
          ...text.slice(3 * page, 3 * page + 3).map((line, index) => place(line, 72, 90 + 40 * index)),
        ],
      })),
    })
  expect(await compareWithPrint(word, printWith('1 Rent', '2 Rooms', '3 End'))).toEqual([])
  expect(await compareWithPrint(word, printWith('1 Rent', '2 Rooms', '3 Annex'))).toEqual(['para_insert: >3 Annex'])
  // the title of the text is none
  expect(await compareWithPrint(word, printWith('', '2. Rooms', '3. End'))).toEqual([])
})

test('a line with which most pages begin is no header where the text of the Word document has it as often', async () => {
  const chapters = CLAUSES.slice(0, 4).map((clause) => ['Plan of the rooms:', clause])
  const word = makeDocx(lines(...chapters.flat()))
  const printWith = (...titles: string[]) =>
    makePdf({
      pages: titles.map((title, page) => ({ texts: [place(title, 72, 40), place(chapters[page][1], 72, 130)] })),
    })
  const PLAN = 'Plan of the rooms:'
  expect(await compareWithPrint(word, printWith(PLAN, PLAN, PLAN, PLAN))).toEqual([])
  expect(await compareWithPrint(word, printWith(PLAN, PLAN, 'Plan of the cellar:', PLAN))).toEqual([
    'para_delete: Plan of the rooms:>',
    'page_header_insert: >Plan of the cellar:',
  ])
  const withoutOne = makeDocx(lines(...chapters.flat().slice(1)))
  expect(await compareWithPrint(withoutOne, printWith(PLAN, PLAN, PLAN, PLAN))).toEqual([`para_insert: >${PLAN}`])
  // a header that the Word document lacks
  expect(await compareWithPrint(makeDocx(lines(...CLAUSES.slice(0, 4))), printWith(PLAN, PLAN, PLAN, PLAN))).toEqual([
    'page_header_insert: >Plan of the rooms:',
  ])
})
