/*
 * Stores a string's letters one by one in a cache of three and checks which remain.
 */
import { expect, test } from 'vitest'
import { RecentKeyCache } from './RecentKeyCache'

test.each([
  { name: 'keeps what fits', stored: 'abc', held: 'abc' },
  { name: 'drops the entry stored longest ago', stored: 'abcd', held: 'bcd' },
  { name: 'spares an old entry that was stored again lately', stored: 'abcad', held: 'acd' },
  { name: 'never grows beyond its size', stored: 'abcadbeaf', held: 'aef' },
])('$name', ({ stored, held }) => {
  const cache = new RecentKeyCache<string>(3)
  for (const key of stored) {
    // Reading `a` each time must not spare it: in 'abcd', storing `d` still drops it.
    cache.get('a')
    cache.set(key, key)
  }
  expect([...'abcdef'].map((key) => cache.get(key)).join('')).toBe(held)
})
