import { makeDocx, paragraph } from '@tests/fixtures/makeDocx'
import { makePdf } from '@tests/fixtures/makePdf'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { expect, test } from 'vitest'

const TERMS = 'The lessee pays the rent in advance and shall not sublet the rooms.'

test.each([
  { name: 'a blank that its line breaks', word: [70], print: [60, 10], isListed: false },
  { name: 'several of them', word: [130, 130], print: [60, 60, 10, 60, 60, 10], isListed: false },
  { name: 'one with a part that is as long as another', word: [10, 60, 70], print: [10, 60, 60, 10], isListed: false },
  { name: 'two lines for a pen', word: [60, 10], print: [60, 10], isListed: false },
  { name: 'a line that is new', word: [60], print: [60, 60], isListed: true },
  { name: 'a line that is gone', word: [60, 60, 60], print: [60, 60], isListed: true },
  { name: 'a further one below a broken blank', word: [70], print: [60, 10, 60], isListed: true },
])('$name: $word underscores, printed as $print', async ({ word, print, isListed }) => {
  const [blanks, lines] = [word, print].map((lengths) => [TERMS, ...lengths.map((length) => '_'.repeat(length)), TERMS])
  const pdf = await makePdf({ pages: [{ texts: lines.map((text, at) => ({ text, x: 72, y: 100 + 14 * at })) }] })
  const docx = makeDocx(blanks.map((text) => paragraph(text)).join(''))
  const { marks } = await compareOfficeFiles(docx, pdf, ['a.docx', 'b.pdf'])
  expect(marks.length > 0).toBe(isListed)
})
