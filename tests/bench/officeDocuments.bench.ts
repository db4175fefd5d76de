import { compareDocuments } from '@platform/service/compare/compareDocuments'
import { renderWord } from '@platform/service/office/renderDocument'
import { revise } from '@platform/service/office/revision/revise'
import { readWord } from '@platform/service/office/word/readWord'
import { makeDocx, numbered, paragraph, run } from '@tests/fixtures/makeDocx'
import { fillerParagraphs } from '@tests/fixtures/typeset'
import { expect, test } from 'vitest'

const PARAGRAPHS = 3000
const FONT = '<w:rFonts w:ascii="宋体" w:hint="eastAsia"/><w:sz w:val="24"/>'

/** Word cuts a paragraph into a few runs, each with its font. Every tenth paragraph is a numbered clause. */
function documentOf(texts: readonly string[]) {
  const runs = (text: string) => (text.match(/.{1,25}/g) ?? []).map((piece) => run(piece, FONT)).join('')
  return makeDocx(texts.map((text, index) => (index % 10 ? paragraph : numbered)(runs(text))).join(''))
}

test('comparing two Word documents of 3,000 paragraphs', () => {
  const original = fillerParagraphs(PARAGRAPHS)
  const changed = original.map((text, index) => (index % 15 ? text : `${text.slice(0, 40)}改${text.slice(42)}`))
  const files = [documentOf(original), documentOf(changed)]
  readWord(documentOf(original.slice(0, 200)), 'warm.docx')

  const start = performance.now()
  const read = files.map((file) => readWord(file, 'a.docx'))
  const reading = performance.now() - start
  const [left, right] = read.map((document) => renderWord(document))
  const { total_diff } = compareDocuments(left, right)
  revise(left, right)
  const ratio = (performance.now() - start) / reading

  console.log(
    `${total_diff} differences; reading ${reading.toFixed(0)} ms, with HTML, comparison and revision ${ratio.toFixed(2)} times that`,
  )
  expect(total_diff).toBe(PARAGRAPHS / 15)
  expect(ratio).toBeLessThan(5)
})
