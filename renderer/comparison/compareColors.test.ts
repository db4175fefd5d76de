import { expect, test } from 'vitest'
import { getBlockColor, getLineColor } from './compareColors'

test.each([
  { type: 'equal', isIgnored: true, color: 'rgb(63,111,181)' },
  { type: 'equal', isSimilarityMode: true, color: 'rgb(243,164,150)' },
  { type: 'equal', isSimilarityMode: true, isIgnored: true, color: 'rgb(204, 204, 204)' },
  { type: 'change', subFileNum: 2, color: 'rgb(255, 124, 35)' },
  { type: 'change', subFileNum: 2, isIgnored: true, color: 'rgb(204, 204, 204)' },
  { type: 'faulty_wording', subFileNum: 2, color: 'rgb(246,171,47)' },
])('line colour of %o', ({ type, color, ...context }) => {
  expect(getLineColor(type, { isIgnored: false, isSimilarityMode: false, ...context })).toBe(color)
})

test('blocks take the colour of their sub-file, and vanish behind underlines', () => {
  expect(getBlockColor(false, 1)).toBe('rgba(173, 33, 36, 0.1)')
  expect(getBlockColor(false, 0)).toBe('rgba(230, 73, 45, 0.1)')
  expect(getBlockColor(true)).toBe('rgba(230, 73, 45, 0.001)')
})
