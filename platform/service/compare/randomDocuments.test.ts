/*
 * Checks the document comparison against randomly made documents printed by a real browser. While
 * the module loads, each kind of document is paired with the changes it has a place for, and a
 * pair yields rows, a changed copy and two designs. A test then prints three PDFs: the rows in
 * both designs, and the changed rows in the second one. The change has to be found against both
 * prints of the original, while the two prints of the original must show no difference. The random
 * numbers come from one shared state, so the order of the draws decides the content of the cases.
 */
import { showDesign } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { range } from 'lodash-es'
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { readPdf } from '../documents/readPdf'
import { compareDocuments } from './compareDocuments'

/** The seed. The same one gives the same documents, another one others. */
let state = 54
/**
 * Gives a whole number from 0 to count - 1. The product stays below 2 ** 53, so the arithmetic is
 * exact. A count of 0 gives NaN, which is why oneOf returns undefined for an empty list.
 */
function below(count: number): number {
  state = (state * 48271) % 2147483647
  return state % count
}
const oneOf = <T>(choices: readonly T[]) => choices[below(choices.length)]
/**
 * Both bounds are included: for 3 and 14, below(12) adds 0 to 11. The number of rows is drawn
 * before their contents.
 */
const rowsOf = (least: number, most: number, row: (index: number) => string[]) =>
  range(least + below(most - least + 1)).map(row)

const ARTICLES = [
  'Valve DN 50',
  'Pump',
  'Door leaf, stainless steel',
  'Bolt M8',
  'Fan coil unit',
  'Lamp, 230 V',
  'Pipe',
]
const SERVICES = ['Heating', 'Lift', 'Roof', 'Water', 'Garden', 'Waste', 'Power', 'Garage']
/** Only these are Chinese, in part: a page with a Chinese font takes five times as long to print. */
const PEOPLE = ['Ann Ames', 'Ben Bird', 'Carl Cole', 'Dan Dunn', 'Eve Ford', '王小美', '方志远', '李建国']
const ROLES = ['Director', 'Witness', 'Tenant', 'Notary', 'Deputy', 'Auditor', 'Clerk', 'Chair']
const TICK = '<svg width="9" height="9" fill="none" stroke="#000"><path d="M1 5l2 3 5-7"/></svg>'

/**
 * A draw of 1134 and then 5 gives "1,234.50". The whole part runs from 100 to 9,099, so only some
 * amounts have a comma.
 */
const amount = () => `${(below(9000) + 100).toLocaleString('en')}.${below(10)}0`
const inEither = (text: string) => (below(2) ? [text, ''] : ['', text])

/**
 * The end tags of rows and cells may be left out, since the HTML parser supplies them. Cell texts
 * go in as markup, which lets a cell hold the tick's SVG.
 */
const table = (rows: string[][]) =>
  `<table>${rows.map((cells) => `<tr>${cells.map((cell) => `<td>${cell}`).join('')}`).join('')}</table>`
/**
 * The head is added only when printing. It is not among the rows, so no change can hit it.
 */
const tableBelow =
  (...head: string[]) =>
  (rows: string[][]) =>
    table([head, ...rows])

/**
 * toHtml runs more than once per case and must draw no random numbers, or two prints of the same
 * rows would differ in content.
 */
interface Kind {
  make(): string[][]
  toHtml(rows: string[][]): string
  /** The columns before this one tell what a row is about, and stay. */
  from?: number
  /** Changes for which it has no place. */
  without?: (keyof typeof CHANGES)[]
}

const KINDS: Record<string, Kind> = {
  'a price list': {
    make: () => rowsOf(3, 14, (row) => [`${row + 1}`, oneOf(ARTICLES), oneOf(['', 'pcs', 'sets']), amount()]),
    toHtml: table,
  },
  'a ledger of several pages': {
    make: () => rowsOf(50, 120, (row) => [`${10 + (row % 18)}.03.2025`, oneOf(ARTICLES), ...inEither(amount())]),
    toHtml: tableBelow('Date', 'Text', 'Debit', 'Credit'),
    from: 2,
  },
  'a list of questions, ticked': {
    // The ticks are markup with digits in it, so another digit would damage the drawing. They are
    // also all alike, which leaves no two different entries to exchange.
    make: () => rowsOf(3, 12, (row) => [`${row + 1}. Is there a ${oneOf(ARTICLES)}?`, ...inEither(TICK)]),
    toHtml: tableBelow('Question', 'Yes', 'No'),
    from: 1,
    without: ['another digit', 'two entries exchanged'],
  },
  'two lists side by side': {
    // No cell has a digit here, so there would be no place for another one.
    make: () => rowsOf(3, 7, () => [oneOf(SERVICES), oneOf(SERVICES)]),
    toHtml: tableBelow('Included', 'Not included'),
    without: ['another digit'],
  },
  'a balance sheet': {
    make: () => rowsOf(3, 10, () => [oneOf(ARTICLES), amount(), oneOf(SERVICES), amount()]),
    toHtml: tableBelow('Assets', 'EUR', 'Liabilities', 'EUR'),
  },
  'a list of roles and names': {
    make: () => rowsOf(3, 10, () => [oneOf(ROLES), oneOf(PEOPLE)]),
    toHtml: table,
    without: ['another digit'],
  },
  'prices in newspaper columns': {
    make: () => rowsOf(8, 36, () => [oneOf(ARTICLES), amount()]),
    toHtml: (rows) =>
      `<section>${rows.map(([article, price]) => `<p><span>${article}</span><span>${price}</span>`).join('')}</section>`,
  },
  'a form': {
    // The upper bound of 9 matches the nine labels. The inner functions are called after the
    // choice, so only the chosen one draws.
    make: () =>
      rowsOf(3, 9, (row) => [
        ['Name', 'IBAN', 'Date', 'Account', 'Bank', 'Sum', 'Rent', 'Tax', 'Site'][row],
        oneOf([amount, () => oneOf(PEOPLE)])(),
      ]),
    toHtml: (rows) => rows.map(([label, value]) => `<p>${label}: <span class="field">${value}</span>`).join(''),
    from: 1,
    without: ['an entry in the next column'],
  },
  clauses: {
    // With a single column there is no neighbour to exchange with, and moving the column down
    // would just put the last row first, which a row elsewhere covers.
    make: () =>
      rowsOf(4, 12, (row) => [
        `${row + 1}. The ${oneOf(['tenant', 'buyer', 'seller'])} pays ${amount()} euros to the ${oneOf(ROLES)} within ${10 + below(80)} days${oneOf(['', ' of the invoice', ', unless both agree otherwise in writing and in good time'])}.`,
      ]),
    toHtml: (rows) => rows.map(([clause]) => `<p>${clause}`).join(''),
    without: ['an entry in the next column', 'a column that moves down by a row'],
  },
  'a statement without a head': {
    make: () => rowsOf(4, 20, () => [oneOf(ARTICLES), ...inEither(amount())]),
    toHtml: table,
    from: 1,
  },
}

type Place = [row: number, column: number]

/** One of the places whose text fits, beside what stands before it. */
function placeIn(rows: string[][], from: number, fits: (text: string, before: string) => unknown): Place {
  // The inner brackets keep the pair whole, as flatMap removes one level. In the first column, the
  // text before is undefined.
  const places = rows.flatMap((cells, row) =>
    cells.flatMap((text, column): Place[] => (column >= from && fits(text, cells[column - 1]) ? [[row, column]] : [])),
  )
  // If nothing fits, this is undefined and the caller's destructuring throws while the cases are
  // being built. Such a change belongs in the kind's without list.
  return oneOf(places)
}

function exchange(rows: string[][], [a, b]: Place, [c, d]: Place) {
  ;[rows[a][b], rows[c][d]] = [rows[c][d], rows[a][b]]
}

/** What a reader has to be told. */
const CHANGES = {
  'another digit'(rows: string[][], from: number) {
    const [row, column] = placeIn(rows, from, (text) => /\d/.test(text))
    // Replaces the last digit of the text. Adding 1 to 9 modulo 10 never gives the same digit:
    // "1,234.50" with 3 added becomes "1,234.53".
    rows[row][column] = rows[row][column].replace(/\d(?=\D*$)/, (digit) => `${(Number(digit) + 1 + below(9)) % 10}`)
  },
  'two entries exchanged'(rows: string[][], from: number) {
    const one = placeIn(rows, from, Boolean)
    // The second entry must differ from the first, or the exchange would change nothing.
    exchange(
      rows,
      one,
      placeIn(rows, from, (text) => text && text !== rows[one[0]][one[1]]),
    )
  },
  'an entry in the next column'(rows: string[][], from: number) {
    // Starting at from + 1 keeps the left partner out of the columns that stay. Equal neighbours
    // are passed over, as exchanging them would show nothing.
    const [row, column] = placeIn(rows, from + 1, (text, before) => text !== before)
    exchange(rows, [row, column], [row, column - 1])
  },
  'a column that moves down by a row'(rows: string[][], from: number) {
    const column = from + below(rows[0].length - from)
    // The texts are copied first because the loop overwrites them. At index 0, at(-1) fetches the
    // last one, so a, b, c becomes c, a, b.
    const texts = rows.map((cells) => cells[column])
    for (const [index, cells] of rows.entries()) cells[column] = texts.at(index - 1) ?? ''
  },
  'an entry gone'(rows: string[][], from: number) {
    const [row, column] = placeIn(rows, from, Boolean)
    rows[row][column] = ''
  },
  'a row elsewhere'(rows: string[][]) {
    const from = below(rows.length)
    const [row] = rows.splice(from, 1)
    // The row never returns to its old index. With 5 rows and from = 3, four remain, and (4 + 0 to
    // 3) % 5 gives 4, 0, 1 or 2.
    rows.splice((from + 1 + below(rows.length)) % (rows.length + 1), 0, row)
  },
}

const LINES = ['', 'td { border: 1px solid }', 'td { border-bottom: 1px solid }', 'td { border-left: 1px solid }']
const ALIGNMENTS = [
  '',
  'td { vertical-align: top }',
  'td:last-child { text-align: right }',
  'td { text-align: center }',
]
const makeDesign = () =>
  `${oneOf(LINES)} ${oneOf(ALIGNMENTS)} table { width: ${oneOf(['auto', '100%'])} } body { font-size: ${9 + below(4)}pt }`

const cases = Object.entries(KINDS).flatMap(([kind, { make, toHtml, from = 0, without = [] }]) =>
  Object.entries(CHANGES)
    .filter(([change]) => !without.some((name) => name === change))
    .map(([change, apply]) => {
      // The draws run in this order: rows, change, design, other design. A draw added or removed
      // anywhere shifts the ones after it, and so the later cases.
      const rows = make()
      // The changes work in place, so they need a copy that leaves the original rows intact.
      const changed = structuredClone(rows)
      apply(changed, from)
      return { kind, change, rows, changed, toHtml, design: makeDesign(), other: makeDesign() }
    }),
)

const CLAUSE = '<p>The parties agree on what follows, and each of them keeps a signed copy of it.'
const STYLE = `table { border-collapse: collapse } td { padding: 2pt 6pt } section { columns: 2; column-gap: 2em }
  section p { display: flex; justify-content: space-between; gap: 1em; margin: 0 }
  .field { border: 1px solid; padding: 0 3pt; display: inline-block; min-width: 80pt }`

let page: Page
beforeAll(async () => {
  page = await (await fileBrowser()).newPage()
  await showDesign(page, { html: CLAUSE })
}, 120_000)

/** On the page that is already there: to load its fonts anew takes longer than all the rest. */
async function print(body: string, design: string) {
  const html = `<style>${STYLE} ${design}</style>${CLAUSE}${body}${CLAUSE}`
  // Replaces the whole body, including the style of the print before. The callback runs in the
  // browser and cannot see html, so it is passed as an argument.
  await page.evaluate((content) => {
    document.body.innerHTML = content
  }, html)
  return readPdf(
    await page.pdf({ format: 'A4', margin: { top: '20mm', bottom: '20mm', left: '22mm', right: '22mm' } }),
    'a.pdf',
  )
}

test.each(cases)(
  '$kind: $change is a difference, and another design is none',
  async ({ rows, changed, toHtml, design, other }) => {
    // The prints are awaited one by one because they share a single page.
    const [left, restyled, right] = [
      await print(toHtml(rows), design),
      await print(toHtml(rows), other),
      await print(toHtml(changed), other),
    ]
    const designs = `${design}\n${other}`
    // Lists only the rows that differ, before and after, for the failure message.
    const change = rows.flatMap((cells, row) =>
      `${cells}` === `${changed[row]}` ? [] : `${cells.join(' | ')}  >  ${changed[row].join(' | ')}`,
    )
    // Against left, both content and design differ; against restyled, only the content does.
    // Neither count may be 0, so a change must be found with and without a new design.
    const counts = [left, restyled].map((original) => compareDocuments(original, right).total_diff)
    expect(counts, `${change.join('\n')}\n${designs}`).not.toContain(0)
    expect(summarize(compareDocuments(left, restyled)), designs).toEqual([])
  },
)
