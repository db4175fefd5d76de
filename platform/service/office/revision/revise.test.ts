import { cell, field, makeDocx, paragraph, run, table } from '@tests/fixtures/makeDocx'
import { expect, test } from 'vitest'
import { renderWord } from '../renderDocument'
import { readWord } from '../word/readWord'
import type { RevisedCell, RevisedParagraph } from './Revision'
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

const FIRST = cell('商务', '<w:vMerge w:val="restart"/>')
const BLANK_FIRST = cell(paragraph(''), '<w:vMerge w:val="restart"/>')
const FURTHER = cell(paragraph(''), '<w:vMerge/>')
const wide = (text: string) => cell(text, '<w:gridSpan w:val="2"/>')

test.each([
  {
    name: 'a row of it is gone, and another one is new',
    left: [
      [FIRST, '业绩'],
      [FURTHER, '信誉'],
      [FURTHER, '售后'],
      ['技术', '质量'],
    ],
    right: [
      [FIRST, '业绩'],
      [FURTHER, '售后'],
      [FURTHER, '配送'],
      ['技术', '质量'],
    ],
    revised: ['商务 restart|业绩', 'continue|deleted 信誉', 'continue|售后', 'continue|inserted 配送', '技术|质量'],
  },
  {
    name: 'only one document has it',
    left: [
      ['商务', '业绩'],
      ['信誉', '评级'],
    ],
    right: [
      [FIRST, '业绩'],
      [FURTHER, '评级'],
    ],
    revised: ['商务 restart|业绩', 'deleted 信誉|deleted 评级', 'continue|inserted 评级'],
  },
  {
    name: 'its first row has no text, and so is left out',
    left: [
      ['类别', '内容'],
      [BLANK_FIRST, ''],
      [FURTHER, '售后'],
      [FURTHER, '配送'],
    ],
    right: [
      ['类别', '内容'],
      [BLANK_FIRST, ''],
      [FURTHER, '售后'],
      [FURTHER, '安装'],
    ],
    revised: ['类别|内容', 'restart|售后', 'continue|deleted 配送inserted 安装'],
  },
  {
    name: 'it goes over other columns',
    left: [
      ['项目', '单价', '总价'],
      [wide('安装'), '900'],
    ],
    right: [
      ['项目', '单价', '总价'],
      ['安装', wide('900')],
    ],
    revised: ['项目|单价|总价', 'deleted 安装 2|deleted 900', 'inserted 安装|inserted 900 2'],
  },
])('a merged cell is in the revision what it is in each document: $name', ({ left, right, revised }) => {
  const [a, b] = [left, right].map((rows) => renderWord(readWord(makeDocx(table(...rows)), 'a.docx')))
  const rows = revise(a, b).body.flatMap((block) => ('rows' in block ? block.rows : []))
  const toText = ({ paragraphs, merge, colSpan }: RevisedCell) =>
    [...paragraphs.map(textOf), merge, colSpan > 1 && colSpan].filter(Boolean).join(' ')
  expect(rows.map(({ cells }) => cells.map(toText).join('|'))).toEqual(revised)
})

test.each([
  {
    left: 'The fee is 100 per day.',
    right: 'The fee is 150 per day.',
    revised: ['The fee is ', 'deleted 100', 'inserted 150', ' per day.'],
  },
  {
    left: '有效期不少于三分之二。',
    right: '有效期不少于四分之三。',
    revised: ['有效期不少于', 'deleted 三分之二', 'inserted 四分之三', '。'],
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

test('a page number is no change if only another one was stored', () => {
  const [a, b] = ['1', '3'].map((stored) => {
    const footer = run('第') + field('PAGE', stored) + run('页')
    return renderWord(readWord(makeDocx(paragraph('合同'), { footers: [footer] }), 'a.docx'))
  })
  expect(revise(a, b).footers.map((block) => ('runs' in block ? textOf(block) : ''))).toEqual(['第3页'])
})
