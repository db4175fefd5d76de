import { makePdf, type TextSpec } from '@tests/fixtures/makePdf'
import { summarize } from '@tests/fixtures/summarize'
import { expect, test } from 'vitest'
import { readPdf } from '../../documents/readPdf'
import { compareDocuments } from '../compareDocuments'

interface Content {
  /** What stands at the left and at the right of a page's foot, the latter of digits and signs. */
  foot: (page: number) => [string, string]
  /** The list's last row. */
  end?: [text: string, x: number][]
  logo?: boolean
}

const ENTRIES = ['Rent', 'Heating', 'Water', 'Garden', 'Lift', 'Roof', 'Cleaning', 'Insurance', 'Windows', 'Doors']
const ROWS = ENTRIES.map((entry, index): [string, number][] => [
  [entry, 0],
  [`${index * 37 + 12}.15`, 340],
])
const widthOf = (text: string, size: number) => size * text.replace(/\d/g, '11').length * 0.278

/** A list that ends right above the foot of its page. In another design it may go on, on a second one. */
function set({ foot, end = [], logo }: Content, margin: number, rowsOnFirst: number) {
  const [size, footAt] = [margin / 8, 842 - margin / 2]
  const rows = [...ROWS, end]
  const pages = [rows.slice(0, rowsOnFirst), rows.slice(rowsOnFirst)].filter((own) => own.length > 0)
  return makePdf({
    pages: pages.map((own, page) => {
      const [left, right] = foot(page + 1)
      const place = (text: string, x: number, y: number): TextSpec => ({ text, x: margin + x, y, size: 10 })
      const texts = [
        place(page ? '' : 'The tenant pays these costs with the rent, on the first day of each month.', 0, 120),
        ...own.flatMap((row, index) => row.map(([text, x]) => place(text, x, footAt - 15 * (own.length + 1 - index)))),
        { text: left, x: margin, y: footAt, size },
        { text: right, x: 595 - margin - widthOf(right, size), y: footAt, size },
      ]
      return { texts, images: logo ? [{ box: [400, 790, 430, 810], grey: 7 }] : [] }
    }),
  })
}

const numbered =
  (text: string, count: number) =>
  (page: number): [string, string] => [text, `${page} / ${count}`]
const FORM = 'Form 4711, version 3'

test.each<{ name: string; left: Content; right: (pages: number) => Content; found: string[] }>([
  {
    name: 'the same footer',
    left: { foot: numbered(FORM, 1), logo: true },
    right: (pages) => ({ foot: numbered(FORM, pages), logo: true }),
    found: [],
  },
  {
    name: 'another version',
    left: { foot: numbered(FORM, 1) },
    right: (pages) => ({ foot: numbered('Form 4711, version 4', pages) }),
    found: ['3>4'],
  },
  {
    name: 'a number that is no page’s',
    left: { foot: () => ['Loan agreement, Annex 1', ''] },
    right: () => ({ foot: () => ['Loan agreement, Annex 2', ''] }),
    found: ['1>2'],
  },
  {
    name: 'an amount at the foot that moves to the next column',
    left: { foot: numbered(FORM, 1), end: [['900.00', 340]] },
    right: (pages) => ({ foot: numbered(FORM, pages), end: [['900.00', 0]] }),
    found: ['900.00>', '>900.00'],
  },
])('a single page in another design: $name', async ({ left, right, found }) => {
  const read = async (bytes: Promise<Uint8Array>) => readPdf(await bytes, 'a.pdf')
  for (const [pages, rows] of [
    [1, 11],
    [2, 6],
  ]) {
    const result = compareDocuments(await read(set(left, 72, 11)), await read(set(right(pages), 50, rows)))
    const differences = summarize(result).map((difference) => difference.replace(/^\w+: /, ''))
    expect(differences, `against ${pages}`).toEqual(found)
  }
})
