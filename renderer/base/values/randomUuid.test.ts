import { expect, test } from 'vitest'
import { randomUuid } from './randomUuid'

test('ids are distinct and of version 4, across batches', () => {
  const ids = Array.from({ length: 5000 }, randomUuid)
  const form = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/
  expect(ids.filter((id) => !form.test(id))).toEqual([])
  expect(new Set(ids).size).toBe(5000)
})
