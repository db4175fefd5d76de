import { expect, test } from 'vitest'
import type { OcrChar } from '@/session/api/compareResults'
import type { Rect } from '@/session/protocol/DiffRecord'
import { ocrText } from './ocrText'

const line = (text: string, top: number) =>
  [...text].map((char, index): OcrChar => ({ text: char, box: [index * 10, top, index * 10 + 10, top + 10] }))
const chars = [...line('abcd', 0), ...line('efgh', 20)]

test.each<{ name: string; boxes: Rect[]; text: string }>([
  { name: 'a run of changed characters', boxes: [[10, 0, 30, 10]], text: 'a【bc】defgh' },
  { name: 'a neighbour that reaches 2 pt into the box is unchanged', boxes: [[8, 0, 22, 10]], text: 'a【b】cdefgh' },
  { name: 'an insertion, on its own line only', boxes: [[20.4, 20, 20.4, 30]], text: 'abcdef【】gh' },
  {
    name: 'an insertion behind a changed end',
    boxes: [
      [30, 20, 40, 30],
      [44, 20, 44, 30],
    ],
    text: 'abcdefg【h】【】',
  },
])('$name', ({ boxes, text }) => {
  expect(ocrText(chars, boxes, true)).toBe(text)
  expect(ocrText(chars, boxes, false)).toBe('abcdefgh')
})
