import { expect, test } from 'vitest'
import { buildLcsOperations, extractChangedTextPair, mergeDiffOperations } from './changedText'

test.each([
  { left: 'aXbYc', right: 'aZbWc', shown: ['X ... Y', 'Z ... W'] },
  { left: '价格为100元，期限3年', right: '价格为120元，期限5年', shown: ['0 ... 3', '2 ... 5'] },
  { left: 'ab', right: 'ba', shown: ['a', 'a'] },
  { left: 'XaYbc', right: 'ZabW', shown: ['X ... Y ... c', 'Z ... W'] },
  { left: 'abc', right: 'abXc', shown: ['', 'X'] },
  { left: 'aaa', right: 'aa', shown: ['a', ''] },
  { left: 'same', right: 'same', shown: ['', ''] },
  { left: '', right: 'all new', shown: ['', 'all new'] },
  // the two share their first UTF-16 unit
  { left: '姓𠮷田', right: '姓𠮟田', shown: ['𠮷', '𠮟'] },
])('$left against $right', ({ left, right, shown }) => {
  expect(extractChangedTextPair(left, right)).toEqual({ leftText: shown[0], rightText: shown[1] })
})

test.each([
  { lengths: [399, 499], isPaired: true },
  { lengths: [446, 446], isPaired: true },
  { lengths: [446, 447], isPaired: false },
])('middles of $lengths code points are paired: $isPaired', ({ lengths, isPaired }) => {
  const [left, right] = [`L${'𠮷'.repeat(lengths[0] - 2)}L`, `R${'𠮷'.repeat(lengths[1] - 2)}R`]
  const { leftText } = extractChangedTextPair(`common ${left} end`, `common ${right} end`)
  expect(leftText).toBe(isPaired ? 'L ... L' : left)
})

test('of two equally long common parts the edit script keeps the later one of the left text', () => {
  expect(buildLcsOperations('ab', 'ba')).toEqual([
    { type: 'delete', value: 'a' },
    { type: 'equal', value: 'b' },
    { type: 'insert', value: 'a' },
  ])
})

test('merging leaves its input alone', () => {
  const operations = [Object.freeze({ type: 'insert', value: 'a' } as const), { type: 'insert', value: 'b' } as const]
  expect(mergeDiffOperations(operations)).toEqual([{ type: 'insert', value: 'ab' }])
})
