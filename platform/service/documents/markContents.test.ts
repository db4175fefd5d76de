import { makePdf } from '@tests/fixtures/makePdf'
import { summarize } from '@tests/fixtures/summarize'
import { expect, test } from 'vitest'
import { compareDocuments } from '../compare/compareDocuments'
import { readPdf } from './readPdf'

const GOODS = ['Chairs', 'Desks', 'Lamps', 'Shelves', 'Carpets', 'Curtains']

/** A list in front, and behind it a page for each of the goods. */
async function print(list: readonly string[]) {
  const lines = list.flatMap((line, index) =>
    line.split('\t').map((text, column) => ({ text, x: 72 + 300 * column, y: 100 + 20 * index })),
  )
  const pages = GOODS.map((name) => [
    { text: name, x: 72, y: 100, size: 16 },
    { text: `The ${name.toLowerCase()} are delivered to the tenant in March.`, x: 72, y: 140 },
  ])
  return readPdf(await makePdf({ pages: [lines, ...pages].map((texts) => ({ texts })) }), 'a.pdf')
}

const withNumbers = (numbers: readonly number[], between = '\t', behind = '') =>
  GOODS.map((name, index) => `${name}${between}${numbers[index]}${behind}`)

const PAGES = [1, 2, 3, 4, 5, 6]
const PLAIN = withNumbers(PAGES)
const DOTTED = withNumbers(PAGES, '..........')

test.each([
  { name: 'a page', list: PLAIN, other: PLAIN.with(2, 'Lamps\t4'), isContents: true },
  { name: 'a page behind dots', list: DOTTED, other: DOTTED.with(2, 'Lamps..........4'), isContents: true },
  {
    name: 'a page between dashes',
    list: withNumbers(PAGES, '..........- ', ' -'),
    other: withNumbers([1, 2, 3, 4, 4, 6], '..........- ', ' -'),
    isContents: true,
  },
  { name: 'a title', list: PLAIN, other: PLAIN.with(2, 'Lights\t3'), isContents: true },
  { name: 'an entry less', list: PLAIN, other: PLAIN.toSpliced(2, 1), isContents: true },
  { name: 'an amount among the pages', list: PLAIN.with(2, 'Rent\t300'), other: PLAIN.with(2, 'Rent\t400') },
  { name: 'how many there are of each', list: withNumbers([1, 1, 2, 4, 6, 6]), other: withNumbers([1, 1, 3, 4, 6, 6]) },
  {
    name: 'a deadline right above the contents',
    list: ['Bids are due in 30 days.', ...withNumbers(PAGES, '.'.repeat(80))],
    other: ['Bids are due in 40 days.', ...withNumbers(PAGES, '.'.repeat(80))],
  },
  {
    name: 'a price behind dots',
    list: ['Soup..........2', 'Salad..........3', 'Fish..........6'],
    other: ['Soup..........2', 'Salad..........4', 'Fish..........6'],
  },
])('$name that changes in a list in front is left out with the contents: $isContents', async (each) => {
  const documents = [await print(each.list), await print(each.other)] as const
  expect(summarize(compareDocuments(...documents))).toHaveLength(1)
  const rest = summarize(compareDocuments(...documents, { ignore_diff_on_toc_page: true }))
  expect(rest).toHaveLength(each.isContents ? 0 : 1)
})
