import { expect, test } from 'vitest'
import { toBlock } from '../layout/arrangeLines'
import { toLine } from '../layout/buildLines'
import type { Box, LayoutChar } from '../layout/PageLayout'
import { regroupBlocks } from '../layout/regroupBlocks'
import { countSentences } from './sentences'
import { TextModel } from './TextModel'
import { WordDictionary } from './WordDictionary'

/** Characters are 10 points square, lines 20 apart. */
function block(lines: string[], firstRow = 0, left = 0) {
  return toBlock(
    lines.map((line, row) =>
      toLine(
        [...line].map((text, index) => {
          const [x, y] = [left + index * 10, (firstRow + row) * 20]
          return { text, box: [x, y, x + 10, y + 10], fontSize: 10, direction: 0, source: index }
        }),
      ),
    ),
  )
}

const wholeText = (model: TextModel, withNewline = false) => model.text(0, model.entries.length, withNewline)
const rangeText = (model: TextModel, [start, end]: [number, number]) => model.text(start, end - start, false)

test('lines join as their script has it, and every block ends in a line feed', () => {
  const model = new TextModel([block(['pay', 'non-', 'stop']), block(['甲方', '付款'], 4)])
  expect(wholeText(model)).toBe('pay non-stop\n甲方付款\n')
  expect(wholeText(model, true)).toBe('pay \nnon-\nstop\n甲方\n付款\n')
  expect(rangeText(model, model.blockRange(model.entries.length - 1))).toBe('甲方付款\n')
  expect(model.entries.at(-1)?.box).toEqual([21, 100, 22, 110])
  // the space at a wrap has no width, or a highlight would run on past the line's end
  expect(model.entries[3]).toMatchObject({ text: ' ', box: [30, 0, 30, 10] })
  expect(model.blockRange(99)).toEqual([-1, -1])
})

test.each([
  { name: 'on a character', x: 25, y: 5, pair: [1, 1] },
  { name: 'left of a line', x: 4, y: 25, pair: [4, 4] },
  { name: 'between lines, nearer the lower', x: 25, y: 17, pair: [5, 5] },
  { name: 'right of a line', x: 46, y: 5, pair: [3, 4] },
  { name: 'behind the last entry', x: 46, y: 25, pair: [7, 7] },
  { name: 'too far away', x: 25, y: 45, pair: [-1, -1] },
])('the point $name', ({ x, y, pair }) => {
  expect(new TextModel([block(['甲乙丙', '丁戊己'], 0, 10)]).nearPoint(x, y, 10, 10)).toEqual(pair)
})

test('a point beside a short line is on that line, though the one above is nearer', () => {
  expect(new TextModel([block(['甲乙丙', '丁'])]).nearPoint(25, 21, 30, 30)).toEqual([5, 5])
})

test('a line of Arabic ends on the left, so that a drag to its margin takes the last letter too', () => {
  const chars = [...'العقد'].map((text, index): LayoutChar => {
    const x = 50 - index * 10
    return { text, box: [x, 0, x + 10, 10], fontSize: 10, direction: 0, source: index }
  })
  expect(new TextModel([toBlock([toLine(chars)])]).nearPoint(4, 5, 10, 10)).toEqual([5, 5])
})

test('the caret keeps its column, stops at the end of a short line, and once in a row of cells', () => {
  const model = new TextModel([block(['一二三四五', '六', '七八九十百']), block(['甲'], 3), block(['乙丙'], 3, 30)])
  const textsAt = (indexes: number[]) => indexes.map((index) => model.entries[index].text)
  const at = (char: string) => model.entries.findIndex(({ text }) => text === char)
  expect(textsAt(model.neighbors(at('四'), 1))).toEqual(['', '十', '乙'])
  expect(textsAt(model.neighbors(at('丙'), -1))).toEqual(['百', '', '五'])
})

test.each([
  { lines: ['他说：“好。”乙方', '同意；完'], sentences: ['他说：“好。”', '乙方同意；', '完\n'] },
  { lines: ['Pay 3.5 now.', 'Why?! "So." End.'], sentences: ['Pay 3.5 now. ', 'Why?! ', '"So." ', 'End.\n'] },
  { lines: ['见附件1.', '甲方。'], sentences: ['见附件1.甲方。\n'] },
])('the sentences of $lines each count as one', ({ lines, sentences }) => {
  const model = new TextModel([block(lines)])
  const found = new Set(model.entries.map((_, index) => rangeText(model, model.sentenceRange(index))))
  expect([...found]).toEqual(sentences)
  expect(sentences.map(countSentences)).toEqual(sentences.map(() => 1))
  expect(countSentences(wholeText(model))).toBe(sentences.length)
})

test('words are the longest matches, across a line break too; a long number stays whole', () => {
  const dictionary = new WordDictionary('人民 30 n\r\n人民币\n支付\n')
  const number = '1234567890'.repeat(5)
  const model = new TextModel([block(['应支付人', `民币${number}元`])])
  const words = new Set(model.entries.map((_, index) => rangeText(model, model.wordRange(index, dictionary, 20))))
  expect([...words]).toEqual(['应', '支付', '人民币', '', number, '元', '\n'])
  expect(dictionary.segment('人民  pay人民币𠮷')).toEqual(['人民', 'pay', '人民币', '𠮷'])
})

test.each<{ name: string; outlines: Box[]; text: string }>([
  {
    name: 'cut a line in two',
    outlines: [
      [0, 20, 20, 50],
      [20, 20, 40, 50],
    ],
    text: '头\n甲乙戊己\n丙丁庚辛\n尾\n',
  },
  {
    name: 'nest',
    outlines: [
      [0, 0, 99, 99],
      [0, 40, 20, 50],
    ],
    text: '头甲乙丙丁庚辛尾\n戊己\n',
  },
  { name: 'hold nothing', outlines: [[200, 0, 300, 99]], text: '头\n甲乙丙丁戊己庚辛\n尾\n' },
])('no character is lost to given blocks that $name', ({ outlines, text }) => {
  const blocks = [block(['头']), block(['甲乙丙丁', '戊己庚辛'], 1), block(['尾'], 3)]
  expect(wholeText(new TextModel(regroupBlocks(blocks, outlines)))).toBe(text)
})
