import { expect, test } from 'vitest'
import { useEnterprisePairs } from './useEnterprisePairs'

function startPairing() {
  const pairs = useEnterprisePairs()
  return {
    ...pairs,
    add: (names: string) => pairs.add([...names].map((name) => ({ id: name, name, compareId: name }))),
    shown: () => pairs.rows.value.map(({ leftId, rightId }) => (leftId || '_') + (rightId || '_')).join(' '),
  }
}

test('files pair up in the order added, and five rows are the most', () => {
  const { add, shown, validPairs, entries } = startPairing()
  expect([add('abc'), shown(), validPairs.value.length]).toEqual([true, 'ab c_', 1])
  expect([add('defghij'), shown()]).toEqual([true, 'ab cd ef gh ij'])
  expect([add('k'), shown(), entries.length]).toEqual([false, 'ab cd ef gh ij', 11])
})

test('a file taken out is not put back; the next one takes its place, and an emptied row goes', () => {
  const { add, shown, rows, clearSide } = startPairing()
  add('abcdef')
  const [first, second] = rows.value
  clearSide(first, 'leftId')
  clearSide(first, 'rightId')
  clearSide(second, 'leftId')
  expect(shown()).toBe('__ _d ef')
  add('gh')
  expect(shown()).toBe('gd ef h_')
})
