import { expect, test } from 'vitest'
import { joinLookAlikes } from './joinLookAlikes'

test.each([
  { pair: '●⚫', isSame: true },
  { pair: '■⬛', isSame: true },
  { pair: '⚫○', isSame: false },
  { pair: '⬛□', isSame: false },
  { pair: '●■', isSame: false },
  { pair: '用⽤', isSame: true },
  { pair: '甩⽤', isSame: false },
  { pair: '人⼊', isSame: false },
  { pair: ';\u037e', isSame: true },
  { pair: ':\u037e', isSame: false },
  { pair: ['\ufb03', 'ffi'], isSame: true },
  { pair: ['\ufb01', 'fl'], isSame: false },
])('$pair read alike: $isSame', ({ pair: [left, right], isSame }) => {
  expect(joinLookAlikes(left) === joinLookAlikes(right)).toBe(isSame)
})
