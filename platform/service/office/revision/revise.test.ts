import { cell, makeDocx, paragraph, table } from '@tests/fixtures/makeDocx'
import { expect, test } from 'vitest'
import { renderWord } from '../renderDocument'
import { readWord } from '../word/readWord'
import type { RevisedParagraph } from './Revision'
import { revise } from './revise'

const textOf = ({ runs }: RevisedParagraph) =>
  runs.map(({ text, change }) => (change ? `${change} ${text}` : text)).join('')

test('what moves between the tables in two cells, and around one of them, is tracked where it was and where it is', () => {
  const offer = (...cells: string[]) => renderWord(readWord(makeDocx(table(['包含', '不含'], cells)), 'a.docx'))
  const left = offer(
    cell(paragraph('押金') + table(['水费'], ['暖气']) + paragraph('')),
    cell(table(['车库']) + paragraph('')),
  )
  const right = offer(cell(table(['水费']) + paragraph('押金')), cell(table(['暖气'], ['车库']) + paragraph('')))
  const tables = revise(left, right).body.map((block) =>
    'rows' in block
      ? block.rows.map(({ cells }) => cells.flatMap(({ paragraphs }) => paragraphs.map(textOf)).join('|'))
      : [],
  )
  expect(tables).toEqual([
    ['包含|不含', 'deleted 押金|inserted 押金|'],
    ['水费', 'deleted 暖气'],
    ['inserted 暖气', '车库'],
  ])
})

test.each([
  {
    left: 'The fee is 100 per day.',
    right: 'The fee is 150 per day.',
    revised: ['The fee is ', 'deleted 100', 'inserted 150', ' per day.'],
  },
  // all that the two have in common here is blanks
  {
    left: 'We keep Public or free data.',
    right: 'We keep Open records only here.',
    revised: ['We keep ', 'deleted Public or free data', 'inserted Open records only here', '.'],
  },
])('"$left" becomes "$right"', ({ left, right, revised }) => {
  const [a, b] = [left, right].map((text) => renderWord(readWord(makeDocx(paragraph(text)), 'a.docx')))
  expect(revise(a, b).body.map((block) => ('runs' in block ? textOf(block) : ''))).toEqual([revised.join('')])
})
