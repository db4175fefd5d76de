/*
 * Feeds two small hand-built results to `mergeTwoResults` and compares short names of what comes
 * back, such as `b2` for the second record of comparison `b`. The table covers `onlyDiff`, where a
 * record stays only if one of its rectangles has no near match of the same type and page in the
 * other result. The last test covers the full list and its order.
 */
import { expect, test } from 'vitest'
import type { DiffRecord, Rect } from '@/session/protocol/DiffRecord'
import { mergeTwoResults } from './mergeTwoResults'

type Fields = Partial<DiffRecord>

/**
 * Both side edges move with `shift` and both horizontal ones with `top`, so `line(55, -5)` is
 * exactly 5 away from `line(50)` on every edge and still matches, while `line(50, 6)` no longer
 * does.
 */
const line = (top: number, shift = 0): Rect => [100 + shift, top, 200 + shift, top + 10]
const result = (id: string, records: Fields[]) => ({
  id,
  elements: [
    ...records.map((fields, index) => ({ id: index + 1, type: 'chars_change', ...fields })),
    { left_ocr: {}, right_ocr: {} },
  ],
})
const merge = (a: Fields[], b: Fields[], onlyDiff: boolean) =>
  mergeTwoResults(result('a', a), result('b', b), { onlyDiff }).map(({ cmp_id, id }) => `${cmp_id}${id}`)

const ONE: Fields = { left_box: { page0: [line(50)] } }

test.each<{ name: string; a: Fields[]; b: Fields[]; kept: string[] }>([
  { name: 'moved by 5, page spelled differently', a: [ONE], b: [{ left_box: { 0: [line(55, -5)] } }], kept: [] },
  { name: 'moved by 6', a: [ONE], b: [{ left_box: { 0: [line(50, 6)] } }], kept: ['a1', 'b1'] },
  { name: 'on another page', a: [ONE], b: [{ left_box: { 1: [line(50)] } }], kept: ['a1', 'b1'] },
  { name: 'of another type', a: [ONE], b: [{ ...ONE, type: 'para_delete' }], kept: ['a1', 'b1'] },
  { name: 'only the right side differs', a: [{ ...ONE, right_box: { 0: [line(9)] } }], b: [ONE], kept: ['a1'] },
  { name: 'both sides differ: listed once', a: [{ ...ONE, right_box: { 0: [line(9)] } }], b: [], kept: ['a1'] },
  { name: 'nothing marked', a: [{ left_box: {} }], b: [], kept: [] },
  {
    name: 'the same two lines in both',
    a: [{ left_box: { 0: [line(50), line(70)] } }],
    b: [{ left_box: { 0: [line(50), line(70)] } }],
    kept: [],
  },
  {
    name: 'its column from one difference and its line from another',
    a: [ONE],
    b: [{ left_box: { 0: [line(400)] } }, { left_box: { 0: [line(50, 300)] } }],
    kept: ['a1', 'b1', 'b2'],
  },
])('only what differs, $name', ({ a, b, kept }) => {
  expect(merge(a, b, true)).toEqual(kept)
})

test('everything, by the page on the right and the height on the left', () => {
  // `a3` takes page 3 from the right and height 300 from the left, so it follows `b2` at 200. `a4`
  // has a page but no rectangle and ends page 3. `a1` and `b3` have no place and keep their input
  // order at the end.
  const a: Fields[] = [
    {},
    { left_outline: { page10: [line(1)] } },
    { left_outline: { page5: [line(300)] }, right_outline: { page4: [line(1)], page3: [line(1)] } },
    { right_outline: { 3: [] } },
  ]
  const b: Fields[] = [{ left_outline: { page9: [line(700)] } }, { right_outline: { page3: [line(200)] } }, {}]
  expect(merge(a, b, false)).toEqual(['b2', 'a3', 'a4', 'b1', 'a2', 'a1', 'b3'])
})
