/*
 * Checks when an empty list of differences may be due to the comparison's options.
 */
import { expect, test } from 'vitest'
import { mayHaveIgnored } from './mayHaveIgnored'

test.each([
  { config: { ignore_punctuations: true }, similarity: 99.9, expected: true },
  { config: { ignore_punctuations: true }, similarity: undefined, expected: true },
  { config: { ignore_punctuations: true }, similarity: 100, expected: false },
  { config: { ignore_punctuations: false, is_html_compare: true }, similarity: 99.9, expected: false },
  { config: undefined, similarity: undefined, expected: false },
])('$config at $similarity %: $expected', ({ config, similarity, expected }) => {
  // An unknown similarity counts as below 100, so the second row expects true although no figure
  // is given.
  expect(mayHaveIgnored({ config, similarity })).toBe(expected)
})
