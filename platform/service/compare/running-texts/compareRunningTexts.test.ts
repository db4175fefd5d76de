import { makePdf, type PageSpec, type TextSpec } from '@tests/fixtures/makePdf'
import { summarize } from '@tests/fixtures/summarize'
import { fillerParagraphs, typeset } from '@tests/fixtures/typeset'
import { expect, test } from 'vitest'
import { readPdf } from '../../documents/readPdf'
import { compareDocuments } from '../compareDocuments'

async function compare(left: Promise<Uint8Array>, right: Promise<Uint8Array>) {
  return compareDocuments(await readPdf(await left, 'a.pdf'), await readPdf(await right, 'b.pdf'))
}

const TEXTS = fillerParagraphs(30)
/** Twenty lines, which fill a page. */
const COVER = fillerParagraphs(20, 5, 30)
const CONTRACT = () => 'Contract'
const inTurn = (names: string) => (page: number) => names.split(' ')[page - 1]

type Footer = (page: number) => string
test.each<{ name: string; left: Footer; right: Footer; found: string[] }>([
  {
    name: 'numbers that rise with the pages, but are not theirs',
    left: (page) => `Invoice ${2100 + page}`,
    right: (page) => `Invoice ${2180 + page}`,
    found: ['page_footer_change: 2101>2181, 2102>2182, 2103>2183, 2104>2184'],
  },
  {
    name: 'amounts that rise with the pages',
    left: (page) => `Carried forward: ${page},000.00`,
    right: (page) => `Carried forward: ${page === 3 ? 8 : page},000.00`,
    found: ['chars_change: 3,000.00>8,000.00'],
  },
  {
    name: 'full-width ones with nothing beside them',
    left: (page) => `${'１２３４'[page - 1]}，５００`,
    right: (page) => `${'３４５６'[page - 1]}，５００`,
    found: ['１，５００>３，５００', '２，５００>４，５００', '３，５００>５，５００', '４，５００>６，５００'].map(
      (each) => `chars_change: ${each}`,
    ),
  },
  {
    name: 'others with a full-width comma',
    left: (page) => `${page}，500`,
    right: (page) => `${page + 2}，500`,
    found: ['chars_change: 1>3', 'chars_change: 2>4', 'chars_change: 3>5', 'chars_change: 4>6'],
  },
  {
    name: 'a number that equals the count of pages',
    left: (page) => `Page ${page} of 4, rent 4 euros`,
    right: (page) => `Page ${page} of 4, rent 5 euros`,
    found: ['page_footer_change: 4>5'],
  },
  {
    name: 'one before the page’s number that equals it, too',
    left: (page) => `Revision 4, page ${page} of 4`,
    right: (page) => `Revision 5, page ${page} of 4`,
    found: ['page_footer_change: 4>5'],
  },
  {
    name: 'page numbers that begin elsewhere',
    left: (page) => `- ${page} -`,
    right: (page) => `- ${page + 16} -`,
    found: [],
  },
  {
    name: 'a Chinese number that is part of a word',
    left: (page) => `统一合同 第${'一二三四'[page - 1]}页`,
    right: (page) => `统二合同 第${'一二三四'[page - 1]}页`,
    found: ['page_footer_change: 一>二'],
  },
  {
    name: 'one page under another name',
    left: CONTRACT,
    right: (page) => (page === 3 ? 'Annex, not binding' : 'Contract'),
    found: ['page_footer_change: Contract>Annex, not binding'],
  },
  {
    name: 'two pages without it',
    left: CONTRACT,
    right: (page) => (page % 2 ? 'Contract' : ''),
    found: ['page_footer_delete: Contract>', 'page_footer_delete: Contract>'],
  },
  {
    name: 'the same names on other pages',
    left: inTurn('Ames Ames Bird Bird'),
    right: inTurn('Ames Bird Ames Bird'),
    found: ['page_footer_change: Ames>Bird', 'page_footer_change: Bird>Ames'],
  },
])('at the foot of the pages: $name', async ({ left, right, found }) => {
  const result = await compare(typeset(TEXTS, { footer: left }), typeset(TEXTS, { footer: right }))
  expect(summarize(result)).toEqual(found)
})

test.each<{ name: string; footer: Footer }>([
  { name: 'page numbers', footer: (page) => `Page ${page}` },
  { name: 'Chinese ones', footer: (page) => `第${'一二三四五'[page - 1]}页 （初稿）` },
  { name: 'full-width ones', footer: (page) => `－ ${'１２３４５'[page - 1]} －` },
  { name: 'Roman ones', footer: (page) => ['i', 'ii', 'iii', 'iv', 'v'][page - 1] },
  { name: 'the names on facing pages', footer: (page) => (page % 2 ? 'Prospectus' : 'Ames Group') },
])('a new cover shifts $name, and that is no difference', async ({ footer }) => {
  const result = await compare(typeset(TEXTS, { footer }), typeset([...COVER, ...TEXTS], { footer }))
  expect(result.pageInfo.map(({ length }) => length)).toEqual([4, 5])
  expect(summarize(result).filter((difference) => !difference.startsWith('para_insert'))).toEqual([])
})

test('the header of two pages is none of their text, though the second holds only signatures that stand far apart', async () => {
  const contract = (spacing: number) => {
    const place = (text: string, y: number) => ({ text, x: 72, y })
    const page = (texts: string[], spacing: number) => ({
      texts: [place('Contract', 45), ...texts.map((text, index) => place(text, 100 + index * spacing))],
    })
    return makePdf({ pages: [page(COVER, 34), page(['Ames', 'Bird', 'Cole'], spacing)] })
  }
  expect(summarize(await compare(contract(30), contract(60)))).toEqual([])
})

test.each([
  { name: 'nothing', behind: [] },
  { name: 'a chapter', behind: ['# Terms', ...fillerParagraphs(1, 5, 700)] },
])(
  'the last rows of a list are no header, with $name behind them: one row more is one difference',
  async ({ behind }) => {
    const entries = ['Rent', 'Fee', 'Salary', 'Transfer', 'Insurance']
    const rows = Array.from({ length: 28 }, (_, day) => [`${day + 1}.6.`, entries[(day * 3) % 5], `${day * 37}.15`])
    const longer = rows.toSpliced(9, 0, ['9.6.', 'Bonus', '77.20'])
    const result = await compare(typeset([...rows, ...behind]), typeset([...longer, ...behind]))
    expect(summarize(result)).toEqual(['line_insert: >9.6. Bonus 77.20'])
  },
)

test('the end of a clause and the first row of the next page are no headers, though both stand in the text again', async () => {
  const clause = (y: number) =>
    ['Each party keeps a signed copy of this list and of the receipts, and shows the other', 'both.'].map(
      (text, line) => ({ text, x: 72, y: y + 14 * line }),
    )
  const rows = (from: number, count: number, y: number) =>
    Array.from({ length: count }, (_, index) => {
      const own = { y: y + 18 * index }
      const [day, amount] = [`${10 + ((from + index) % 15)}.03.2025`, `${(from + index) * 37}.15`]
      return [day, `Receipt ${from + index}`, amount].map((text, column) => ({ text, x: 72 + 120 * column, ...own }))
    }).flat()
  const ledger = (secondPage: number) =>
    makePdf({
      pages: [{ texts: [...clause(46), ...rows(1, 35, 90)] }, { texts: [...rows(36, 25, secondPage), ...clause(600)] }],
    })
  expect(summarize(await compare(ledger(60), ledger(90)))).toEqual([])
})

test.each([
  {
    name: 'ends a table’s last cell where that is full',
    cell: 'Insulation of the heating pipes that lead to Mrs',
    gap: 15,
  },
  { name: 'is a text of its own where that has room', cell: 'Insulation of the heating pipes', gap: 50 },
])('a name at the top of a page $name', async ({ cell, gap }) => {
  const rows = [
    ['Cleaning of the windows', '120.00'],
    ['Garden', '80.00'],
    ['Lift', '95.00'],
    [cell, '200.00'],
  ]
  const table = rows.flatMap(([work, price], index) => [
    { text: work, x: 72, y: 100 + 30 * index },
    { text: price, x: 350, y: 100 + 30 * index },
  ])
  const name = (y: number) => ({ text: 'Margaret Ames', x: 72, y })
  const onOnePage = makePdf({ pages: [{ texts: [...table, name(190 + gap)] }] })
  const onTwo = makePdf({ pages: [{ texts: table }, { texts: [name(100)] }] })
  expect(summarize(await compare(onOnePage, onTwo))).toEqual([])
})

const CLAUSE = 'The rent is paid in advance.'
const SEAL = [{ box: [400, 700, 460, 760], grey: 7 }] as const
const sheets = (edit: Partial<PageSpec>) =>
  makePdf({
    pages: ['Ames', 'Bird', 'Cole', 'Dunn', 'Eyre'].map((name, index): PageSpec => {
      const lines = [CLAUSE, '', `The flat is let to ${name}.`, '', `${name} gives notice ${index + 2} months before.`]
      return { lines, images: SEAL, ...(index === 2 && edit) }
    }),
  })

test.each<{ name: string; edit: Partial<PageSpec>; found: string }>([
  {
    name: 'the clause that all of them begin with',
    edit: { lines: ['The flat is let to Cole.', '', 'Cole gives notice 4 months before.'] },
    found: `para_delete: ${CLAUSE}>`,
  },
  { name: 'the seal', edit: { images: [] }, found: 'page_footer_delete: [图片]>' },
])('one sheet lacks $name', async ({ edit, found }) => {
  const result = await compare(sheets({}), sheets(edit))
  expect(summarize(result)).toEqual([found])
  expect(result.differences[0].left_box).toHaveProperty('page2')
})

/** Pages that are filled with lines, all 22 points apart, below those that begin each page. */
function fill(lines: readonly string[], beginOf: (page: number) => string[]) {
  const pages = [0, 1, 2, 3].map((page) => [...beginOf(page + 1), ...lines.slice(page * 28, (page + 1) * 28)])
  return makePdf({
    pages: pages.map((own) => ({ texts: own.map((text, line) => ({ text, x: 72, y: 58 + 22 * line })) })),
  })
}
const LINES = fillerParagraphs(100, 3, 30)
const ADDED = fillerParagraphs(1, 9, 30)

test.each<{ name: string; begin: (page: number) => string[] }>([
  { name: 'a further line', begin: () => ['Lease of', 'Mill Lane 3'] },
  { name: 'the page’s number', begin: (page) => ['Lease', `${page}`] },
])('a header goes on with $name as close to the text as that is set', async ({ begin }) => {
  const result = await compare(fill(LINES, begin), fill([...ADDED, ...LINES], begin))
  expect(summarize(result)).toEqual([`chars_insert: >${ADDED}`])
})

test.each<{ name: string; left: string; right: (page: number) => string; found: string }>([
  {
    name: 'its second line on one page',
    left: 'Mill Lane 3',
    right: (page) => `Mill Lane ${page === 3 ? 8 : 3}`,
    found: '3>8',
  },
  { name: 'an amount on all pages', left: 'Rent 900', right: () => 'Rent 950', found: '900>950' },
])('what changes below the first line of a header is listed: $name', async ({ left, right, found }) => {
  const result = await compare(
    fill(LINES, () => ['Lease', left]),
    fill(LINES, (page) => ['Lease', right(page)]),
  )
  expect(summarize(result)).toEqual([`page_header_change: ${found}`])
})

const TITLES = ['Membership', 'Officers', 'Finances', 'Amendment']
const CHAPTERS = TITLES.flatMap((title, chapter) => [`# ${title}`, ...TEXTS.slice(chapter * 7, (chapter + 1) * 7)])
const headed = (parts: readonly string[], titles = TITLES) =>
  typeset(parts, { header: (page) => titles[page - 1].toUpperCase() })

test('a header names a title of the text in capitals, and which one counts', async () => {
  const longer = headed(CHAPTERS.toSpliced(3, 0, ...ADDED))
  expect(summarize(await compare(headed(CHAPTERS), longer))).toEqual([`para_insert: >${ADDED}`])
  const wrong = headed(CHAPTERS, ['Membership', 'Finances', 'Finances', 'Amendment'])
  expect(summarize(await compare(headed(CHAPTERS), wrong))).toEqual(['page_header_change: OFFICERS>FINANCES'])
})

test.each([
  {
    name: 'a clause',
    begin: (what: string) => [`The rent is paid ${what}.`],
    found: Array(4).fill('chars_change: here>there'),
  },
  { name: 'the head of a table', begin: (what: string) => ['Article', what], found: ['cells_change: here>there'] },
])('$name with which all pages begin is no header, though they have one', async ({ begin, found }) => {
  const sheets = (what: string) =>
    makePdf({
      pages: ['Ames', 'Bird', 'Cole', 'Dunn'].map((name, page) => {
        const rows = [
          begin(what),
          ...Array.from({ length: 30 }, (_, row) => [`${name} ${row}`, `${row * (page + 7)}.50`]),
        ]
        const cells = rows.flatMap((row, line) =>
          row.map((text, column) => ({ text, x: 72 + 300 * column, y: 90 + 20 * line })),
        )
        return { texts: [{ text: 'Lease', x: 72, y: 45 }, ...cells] }
      }),
    })
  expect(summarize(await compare(sheets('here'), sheets('there')))).toEqual(found)
})

type Edges = (page: number) => TextSpec[]
/** Full pages, whose paragraphs of five lines stand as far apart as the last one from what ends the page. */
function fillTightly(lines: readonly string[], edgesOf: Edges) {
  const pages = Array.from({ length: Math.ceil(lines.length / 25) }, (_, page) =>
    lines.slice(page * 25, page * 25 + 25),
  )
  return makePdf({
    pages: pages.map((own, page) => ({
      texts: [
        ...edgesOf(page + 1),
        ...own.map((text, line) => ({ text, x: 72, y: 104 + 22 * line + 8 * Math.floor(line / 5) })),
      ],
    })),
  })
}
const atTop = (text: string, size = 9): TextSpec => ({ text, x: 300, y: 88, size })
const atFoot = (text: string | number): TextSpec => ({ text: `${text}`, x: 290, y: 694 })
const TWO_PAGES = LINES.slice(0, 50)

test.each<{ name: string; lines: string[]; edges: Edges }>([
  { name: 'a header in small type', lines: LINES, edges: () => [atTop('Lease of Mill Lane 3')] },
  { name: 'the numbers of three pages', lines: LINES.slice(0, 70), edges: (page) => [atFoot(page)] },
  { name: 'the numbers of two pages', lines: TWO_PAGES.slice(1), edges: (page) => [atFoot(`Page ${page} of 2`)] },
])('the text may reach up or down to $name', async ({ lines, edges }) => {
  const result = await compare(fillTightly(lines, edges), fillTightly([...ADDED, ...lines], edges))
  expect(summarize(result)).toEqual([`chars_insert: >${ADDED}`])
})

test.each<{ name: string; lines: string[]; left: Edges; right: Edges; found: string[] }>([
  {
    name: 'a first line in small type, on one page',
    lines: LINES,
    left: () => [atTop('Prices in EUR')],
    right: (page) => [atTop(`Prices in ${page === 3 ? 'USD' : 'EUR'}`)],
    found: ['para_insert: >Prices in USD', 'page_header_delete: Prices in EUR>'],
  },
  {
    name: 'that line, on all pages',
    lines: LINES,
    left: () => [atTop('Prices in EUR')],
    right: () => [atTop('Prices in USD')],
    found: ['page_header_change: EUR>USD'],
  },
  {
    name: 'an amount with which all pages begin',
    lines: LINES,
    left: () => [atTop('Rent 900', 12)],
    right: (page) => [atTop(`Rent ${page === 3 ? 950 : 900}`, 12)],
    found: ['chars_replace: 900>950'],
  },
  {
    name: 'an amount with which a list of two pages ends',
    lines: TWO_PAGES,
    left: (page) => [atFoot(page)],
    right: (page) => [atFoot(page === 2 ? 3 : page)],
    found: ['para_insert: >1', 'para_insert: >3'],
  },
  {
    name: 'amounts that happen to rise with the pages',
    lines: TWO_PAGES,
    left: (page) => [atFoot(page + 4)],
    right: (page) => [atFoot(page + 5)],
    found: ['para_replace: 5>6', 'para_replace: 6>7'],
  },
])('what changes there is listed: $name', async ({ lines, left, right, found }) => {
  expect(summarize(await compare(fillTightly(lines, left), fillTightly(lines, right)))).toEqual(found)
})

test('the clause that ends a page is none of the footer that another part of the contract has at its height', async () => {
  const contract = (clause: string) =>
    makePdf({
      pages: Array.from({ length: 6 }, (_, page) => ({
        texts: [
          ...LINES.slice(page * 16, page * 16 + 16).map((text, line) => ({ text, x: 72, y: 72 + 44 * line })),
          ...(page === 1 ? [{ text: clause, x: 72, y: 785 }] : []),
          { text: `${page + 1}`, x: 290, y: page < 3 ? 805 : 785 },
        ],
      })),
    })
  expect(summarize(await compare(contract('The rent is 900.'), contract('The rent is 950.')))).toEqual([
    'chars_change: 900>950',
  ])
})

test('a header that names the chapter beside the contract is none of the text on a last page with little of that', async () => {
  const contract = (chapters: string[], texts: string[]) =>
    makePdf({
      pages: chapters.map((chapter, page) => ({
        texts: [
          { text: 'Lease', x: 72, y: 80 },
          { text: chapter, x: 400, y: 80 },
          ...texts.slice(page * 28, page * 28 + 28).map((text, line) => ({ text, x: 72, y: 120 + 22 * line })),
          ...(page === 3 ? ['Ames', 'Bird', 'Cole'].map((text, line) => ({ text, x: 72, y: 160 + 40 * line })) : []),
        ],
      })),
    })
  const [chapters, texts] = [['Rooms', 'Rent', 'Notice', 'Parties'], LINES.slice(0, 84)]
  const before = contract(chapters, texts)
  expect(summarize(await compare(before, contract(chapters, [...ADDED, ...texts])))).toEqual([
    `chars_insert: >${ADDED}`,
  ])
  expect(summarize(await compare(before, contract(chapters.with(3, 'Heirs'), texts)))).toEqual([
    'page_header_change: Parties>Heirs',
  ])
})
