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

const CLAUSE = '<p>The seller delivers the goods that are listed below to the site that the buyer names.</p>'
const STYLE = `section { column-gap: 2em } section p { display: flex; justify-content: space-between; gap: 1em; margin: 0 }
  table { width: 100% }`

const print = async (body: string) =>
  readPdf(await printInChromium(page, { html: `<style>${STYLE}</style>${CLAUSE}${body}${CLAUSE}` }), 'a.pdf')
const compare = async (left: string, right: string) =>
  summarize(compareDocuments(await print(left), await print(right)))

const inColumns = (count: number, entries: string[][]) =>
  `<section style="columns: ${count}">${entries.map((cells) => `<p>${cells.map((cell) => `<span>${cell}</span>`).join('')}`).join('')}</section>`
const signatures = '<table><tr><td>For the buyer:<td>For the seller:<tr><td>Name: Ames<td>Name: Bird</table>'
const inRows = (rows: string[][]) =>
  `<table>${rows.map((cells) => `<tr>${cells.map((cell) => `<td>${cell}`).join('')}`).join('')}</table>`

const ARTICLES = ['Bolt', 'Valve', 'Door', 'Pump', 'Lamp', 'Tile', 'Pipe']
const prices = Array.from({ length: 60 }, (_, index) => [`${ARTICLES[index % 7]} ${index}`, `${(index * 37) % 91}.50`])
const repriced = prices.with(20, ['Pipe 20', '99.50'])
const described = prices.map(([article, price], index) => [
  index % 7 ? article : `${article}, galvanised, with a seal, two nuts and a certificate of its maker`,
  price,
])
const names = ['Ames', 'Bird', 'Cole', 'Dunn', 'Ford', 'Hale', 'Ives', 'Kemp', 'Lowe'].map((name) => [`☑ Mr ${name}`])
const ticked = names.with(4, ['☐ Mr Ford'])

test.each([
  {
    name: 'prices that a new clause moves on',
    left: inColumns(2, prices) + signatures,
    right: CLAUSE + inColumns(2, repriced) + signatures,
    found: [`chars_insert: >${CLAUSE.slice(3, -4)}`, 'cells_change: 12.50>99.50'],
  },
  {
    name: 'prices in three columns against two',
    left: inColumns(3, prices),
    right: inColumns(2, repriced),
    found: ['cells_change: 12.50>99.50'],
  },
  {
    name: 'prices in two columns against one, some of them for articles that take two lines',
    left: inColumns(2, described),
    right: inColumns(1, described.with(20, ['Pipe 20', '99.50'])),
    found: ['cells_change: 12.50>99.50'],
  },
  {
    name: 'prices with headings between them in two columns against one',
    left: inColumns(2, [['Ground floor'], ...prices.slice(0, 16), ['Basement'], ...prices.slice(16)]),
    right: inColumns(1, [['Ground floor'], ...prices.slice(0, 16), ['Basement'], ...repriced.slice(16)]),
    found: ['cells_change: 12.50>99.50'],
  },
  {
    name: 'names in three columns against two',
    left: inColumns(3, names),
    right: inColumns(2, ticked),
    found: ['chars_change: ☑>☐'],
  },
])('a list in newspaper columns differs by its text alone: $name', async ({ left, right, found }) => {
  expect(await compare(left, right)).toEqual(found)
})

test('a table without lines is still read row by row: another name beside a role is a difference', async () => {
  const roles = ['Chair', 'Deputy', 'Clerk', 'Auditor']
  const board = (...people: string[]) => inRows(roles.map((role, index) => [role, people[index] ?? '']))
  const found = await compare(board('Ames', 'Bird', 'Cole', 'Dunn'), board('Ames', 'Cole', 'Dunn'))
  expect(found).toEqual(['cells_change: Bird>Cole', 'cells_change: Cole>Dunn', 'line_replace: Dunn>'])
  // the last role now stands beside the first name, as if the text went on there from column to column
  const rotated = await compare(board('Ames', 'Bird', 'Cole', 'Dunn'), board('Bird', 'Cole', 'Dunn', 'Ames'))
  expect(rotated).toHaveLength(4)
  // two rows are too few to tell newspaper columns from entries that changed places
  const one = inRows([
    ['1', '43.10'],
    ['2', '16.50'],
  ])
  const other = inRows([
    ['1', '2'],
    ['43.10', '16.50'],
  ])
  const exchanged = await compare(one, other)
  expect(exchanged).toEqual(['cells_change: 43.10>2', 'cells_change: 2>43.10'])
})

test('a table between columns of text is read by itself, though its columns stand below theirs', async () => {
  const clauses = (first: number) => {
    const texts = Array.from(
      { length: 9 },
      (_, index) =>
        `${first + index}. The buyer pays invoice ${(first + index) * 37} within ${10 + index} days after the goods have been accepted in writing.`,
    )
    return inColumns(
      2,
      texts.map((text) => [text]),
    )
  }
  const board = inRows([
    ['Chair', 'Ames'],
    ['Deputy', 'Bird'],
    ['Clerk', 'Cole'],
  ])
  const terms = (size: string) =>
    `<div style="font: ${size} Arial">${clauses(1)}<div style="margin: 14pt 0">${board}</div>${clauses(10)}</div>`
  expect(await compare(terms('11pt'), terms('9pt'))).toEqual([])
})

const inFlows = (...columns: string[][]) =>
  `<div style="display: flex; gap: 2em">${columns.map((texts) => `<div style="flex: 1">${texts.join('')}</div>`).join('')}</div>`
const term = (days: number) =>
  `<p>The buyer pays each invoice within ${days} days after the goods have been accepted in writing, unless it objects to the amount before the end of that month.</p>`

test('headings that a new sentence pushes down, past the lines of the next column, have not moved', async () => {
  const terms = (...added: string[]) =>
    inFlows([10, 20, 30, 40, 50].map(term), [
      term(60),
      ...added,
      '<b>Disputes</b>',
      term(70),
      term(80),
      '<div style="text-align: center">Notices</div>',
      term(90).replace('<p>', '<p>7.1&emsp;&emsp;'),
    ])
  expect(await compare(terms(), terms('<p>The seller confirms this.</p>'))).toEqual([
    'para_insert: >The seller confirms this.',
  ])
})

test('an amount that goes up to another label has moved, though running text stands below it', async () => {
  const atLevels = (texts: string[]) => texts.map((text) => `<div style="height: 7em">${text}</div>`)
  const labels = atLevels(['Fire', 'Water', 'Theft', 'Storm'])
  const limits = ['500 EUR', term(10), term(20)]
  const found = await compare(inFlows(labels, atLevels(['', ...limits])), inFlows(labels, atLevels(limits)))
  expect(found).toEqual(['cells_change: 500 EUR>', 'cells_change: >500 EUR'])
})
