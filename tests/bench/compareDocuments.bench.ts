import { compareDocuments } from '@platform/service/compare/compareDocuments'
import { readPdf } from '@platform/service/documents/readPdf'
import { fillerParagraphs, typeset } from '@tests/fixtures/typeset'
import { expect, test } from 'vitest'

const prose = fillerParagraphs(760)

/** A table without lines: date, text, debit, credit. */
const ledger = fillerParagraphs(2080, 7, 8).map((text, n) => {
  const amount = `${(n * 7919) % 10_000}.50`
  return [`2025-03-${10 + (n % 20)}`, text, ...(n % 3 ? [amount, ''] : ['', amount])]
})
const [date, text, debit, credit] = ledger[1000]

test.each([
  {
    name: 'about a hundred changes',
    limit: 2,
    original: prose,
    other: prose.map((text, n) => (n % 8 ? text : `${text.slice(0, 40)}改${text.slice(42)}`)),
  },
  { name: 'unrelated', limit: 10, original: prose, other: fillerParagraphs(760, 99) },
  {
    name: 'a ledger, one amount moved',
    limit: 2,
    original: ledger,
    other: ledger.with(1000, [date, text, credit, debit]),
  },
])('comparing two documents of 80 pages, $name', async ({ name, original, other, limit }) => {
  const files = await Promise.all([typeset(original), typeset(other)])
  await readPdf(await typeset(['预热']), 'warm.pdf')

  const start = performance.now()
  const [left, right] = [await readPdf(files[0], 'a.pdf'), await readPdf(files[1], 'b.pdf')]
  const reading = performance.now() - start
  const { total_diff } = compareDocuments(left, right)
  const ratio = (performance.now() - start) / reading

  console.log(
    `${name}: ${left.pages.length} pages, ${total_diff} differences; reading ${reading.toFixed(0)} ms, whole comparison ${ratio.toFixed(2)} times that`,
  )
  expect(ratio).toBeLessThan(limit)
})
