import { expect, test } from 'vitest'
import { getSimilarityClass } from './getSimilarityClass'

test.each([
  [30, 0.3, 'green'],
  [30.5, 0.3, 'red'],
  [30, 25, 'red'],
  [35, 40, 'green'],
  [29, 0.29, 'green'],
  [100, 1, 'green'],
  [0, undefined, 'red'],
  [null, 0.3, undefined],
])('%s %% against %s is %s', (similarity, threshold, color) => {
  expect(getSimilarityClass(similarity, threshold)).toBe(color)
})
