/*
 * Checks the arithmetic on pairs of carets without a viewer: which characters two carets enclose,
 * and where Left and Right take them.
 */
import { expect, test } from 'vitest'
import { type Carets, getIndexAndCount, moveCaretsSideways } from './caretPairs'

const carets = ([a1, a2, f1, f2]: number[]): Carets => ({ anchor: [a1, a2], focus: [f1, f2] })

// With the pairs 4, 5 and 9, 10 the range runs from the character behind the earlier caret, 5, up
// to 9, which makes 4 characters in either direction.
test.each([
  { ends: [3, 3, 8, 8], range: [3, 5] },
  { ends: [8, 8, 3, 3], range: [3, 5] },
  { ends: [4, 5, 9, 10], range: [5, 4] },
  { ends: [9, 10, 4, 5], range: [5, 4] },
])('the carets $ends select $range', ({ ends, range }) => {
  expect(getIndexAndCount(carets(ends))).toEqual(range)
})

// Without Shift a range collapses to the end on the key's side, whichever caret is there: from 8
// and 3, Right gives 8 and Left gives 3.
test.each([
  { key: 'ArrowRight', shiftKey: true, from: [3, 3, 9, 9], to: [3, 3, 10, 10] },
  { key: 'ArrowRight', shiftKey: true, from: [3, 3, 10, 10], to: null },
  { key: 'ArrowLeft', shiftKey: true, from: [3, 3, 0, 0], to: null },
  { key: 'ArrowRight', shiftKey: false, from: [8, 8, 3, 3], to: [8, 8, 8, 8] },
  { key: 'ArrowLeft', shiftKey: false, from: [8, 8, 3, 3], to: [3, 3, 3, 3] },
  { key: 'ArrowLeft', shiftKey: false, from: [3, 3, 8, 8], to: [3, 3, 3, 3] },
  { key: 'ArrowLeft', shiftKey: false, from: [3, 3, 3, 3], to: [2, 2, 2, 2] },
  { key: 'ArrowLeft', shiftKey: false, from: [0, 0, 0, 0], to: null },
])('$key, Shift $shiftKey, from $from', ({ from, to, ...event }) => {
  const moved = moveCaretsSideways(carets(from), event, { hasText: from[0] !== from[2], charCount: 10 })
  expect(moved).toEqual(to && carets(to))
})
