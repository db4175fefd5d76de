import { expect, test } from 'vitest'
import type { OcrChar, PredictionBlock } from '@/session/api/compareResults'
import type { Rect } from '@/session/protocol/DiffRecord'
import { textUnderBoxes } from './textUnderBoxes'

/** Characters of ten points square, from the left edge on. */
const line = (text: string, top: number): OcrChar[] =>
  [...text].map((char, at) => ({ text: char, box: [at * 10, top, at * 10 + 10, top + 10] }))
const block = (content: Partial<PredictionBlock>) => ({
  type: 'paragraph',
  index: 0,
  page: 0,
  outline: [0, 0, 0, 0] satisfies Rect,
  ...content,
})

const blocks = [
  block({ chars: [...line('abc ', 0), ...line('def', 10)] }),
  block({ cells: { '0_0': { chars: line('12\n', 30) }, '0_1': {}, '1_0': { chars: line('34\n', 40) } } }),
]

test.each<{ name: string; boxes: Rect[]; text: string }>([
  { name: 'characters that only touch the box stay out', boxes: [[10, 0, 20, 10]], text: 'b' },
  { name: 'the lines of a block run on', boxes: [[0, 0, 50, 20]], text: 'abc def' },
  { name: 'another block starts a line', boxes: [[0, 15, 50, 50]], text: 'def\r\n12\n34' },
  {
    name: 'boxes are read in their order, each whole',
    boxes: [
      [15, 0, 25, 5],
      [0, 0, 15, 5],
    ],
    text: 'bcab',
  },
])('$name', ({ boxes, text }) => {
  expect(textUnderBoxes(boxes.map((outline) => ({ outline, blocks })))).toBe(text)
})
