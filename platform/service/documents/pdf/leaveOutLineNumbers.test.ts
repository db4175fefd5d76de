import { makePdf, type TextSpec } from '@tests/fixtures/makePdf'
import { summarize } from '@tests/fixtures/summarize'
import { fillerParagraphs } from '@tests/fixtures/typeset'
import { expect, test } from 'vitest'
import { compareDocuments } from '../../compare/compareDocuments'
import { readPdf } from '../readPdf'

async function compare(left: readonly TextSpec[][], right: readonly TextSpec[][]) {
  const [a, b] = await Promise.all(
    [left, right].map(async (pages) => readPdf(await makePdf({ pages: pages.map((texts) => ({ texts })) }), 'a.pdf')),
  )
  return summarize(compareDocuments(a, b))
}

/** In lines of 30 characters, with a blank one behind each. */
const PROSE = fillerParagraphs(16, 3, 95).flatMap((text) => [...(text.match(/.{1,30}/gu) ?? []), ''])
const ADDED = '本合同一式两份。'
const LINES_ON_PAGE = 40

interface Numbering {
  step: number
  perPage?: boolean
  /** What stands in place of a number. */
  misprint?: [number: number, as: string]
}

/** Lines with their numbers in the margin. */
function numberLines(lines: readonly string[], { step, perPage, misprint }: Numbering): TextSpec[][] {
  const pages = [lines.slice(0, LINES_ON_PAGE), lines.slice(LINES_ON_PAGE)]
  return pages.map((own, page) =>
    own.flatMap((text, index) => {
      const [number, y] = [index + 1 + (perPage ? 0 : page * LINES_ON_PAGE), 90 + 17 * index]
      const shown = number === misprint?.[0] ? misprint[1] : `${number}`
      const counted = { text: shown, x: 80 - 4.5 * shown.length, y, size: 8 }
      return [...(number % step === 0 ? [counted] : []), ...(text ? [{ text, x: 100, y }] : [])]
    }),
  )
}

test.each<Numbering & { name: string }>([
  { name: 'each line', step: 1 },
  { name: 'each line of a page', step: 1, perPage: true },
  { name: 'every fifth line', step: 5 },
  { name: 'every fifth line of a page', step: 5, perPage: true },
])('numbers in the margin that count $name are no text', async (numbering) => {
  const longer = numberLines([ADDED, '', ...PROSE], numbering)
  expect(await compare(numberLines(PROSE, numbering), longer)).toEqual([`para_insert: >${ADDED}`])
})

test.each([1, 5])('one that breaks their sequence is text: in steps of %i', async (step) => {
  const wrong = numberLines(PROSE, { step, misprint: [25, '52'] })
  expect(await compare(numberLines(PROSE, { step }), wrong)).toEqual([expect.stringContaining('52')])
})

const GOODS = [
  'Cleaning of the windows',
  'Garden',
  'Lift',
  'Insulation of the heating pipes',
  'Winter service',
].flatMap((name) => [`${name} in the front house`, `${name} in the back house`])
type Entry = (name: string, index: number) => string[]
/** A list whose entries are numbered from `first`. */
const listFrom = (first: number, step: number, toCells: Entry) => [
  GOODS.flatMap((name, index) => {
    const cells = [`${first + index * step}`, ...toCells(name, index)].map((text) => text.split('\n'))
    const height = 17 * Math.max(...cells.map(({ length }) => length))
    return cells.flatMap((lines, column) =>
      lines.map((text, line) => {
        const x = [90 - 6.7 * text.length, 100, 420][column]
        return { text, x, y: 90 + height * index + 17 * line }
      }),
    )
  }),
]

test.each<{ name: string; step?: number; toCells: Entry }>([
  { name: 'prices', toCells: (name, index) => [name, `${index * 37}.50`] },
  { name: 'prices behind dots', toCells: (name) => [`${name} ${'.'.repeat(90 - name.length)} 37.50`] },
  { name: 'goods', toCells: (name) => [name] },
  { name: 'names of one length', toCells: (_, index) => [`李小${'春夏秋冬东南西北中明'[index]}`] },
  { name: 'houses on one side of a street', step: 2, toCells: (name, index) => [`${name}\nBuilt in ${1950 + index}`] },
  { name: 'tens', step: 10, toCells: (name, index) => [name, `${index * 37}.50`] },
])('the numbers in a list of $name are text', async ({ step = 1, toCells }) => {
  const [left, right] = [step, 2 * step].map((first) => listFrom(first, step, toCells))
  expect((await compare(left, right)).join()).toContain(`${step}>`)
})
