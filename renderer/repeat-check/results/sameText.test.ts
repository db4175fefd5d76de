import { expect, test } from 'vitest'
import { getSameTextDiffIds } from './sameText'

test('punctuation, line breaks and tabs make no other text; letter case and blanks do', () => {
  const points = ['Net 30 天', 'Net 30, 天。', 'Net\t 30 \n天', 'net 30 天', 'Net30天'].map((text, id) => ({
    id,
    text,
  }))
  expect(getSameTextDiffIds(points, points[1], ({ text }) => text)).toEqual([0, 1, 2])
})
