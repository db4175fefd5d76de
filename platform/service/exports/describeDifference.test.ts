import { expect, test } from 'vitest'
import type { ComparisonResult } from '../compare/ComparisonResult'
import { describeDifference } from './describeDifference'

test.each([
  { name: 'two words more', left: ['', ''], right: ['five', 'working'], texts: ['（无）', 'five … working'] },
  { name: 'one word more', left: ['ten', ''], right: ['five', 'working'], texts: ['ten … （无）', 'five … working'] },
])('$name', ({ left, right, texts }) => {
  const diffs = left.map((text, index) => ({ left: { text }, right: { text: right[index] } }))
  const result = { contexts: { 1: { diffs } } } as Partial<ComparisonResult> as ComparisonResult
  const described = describeDifference(result, { id: 1, type: 'chars_change' })
  expect([described.left.text, described.right.text]).toEqual(texts)
})
