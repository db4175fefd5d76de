import { expect, test, vi } from 'vitest'
import { LoadCounter } from './LoadCounter'

test('after its lifetime no answer or failure is heard, whenever the load began', async () => {
  const lifetime = new AbortController()
  const loads = new LoadCounter(lifetime.signal)
  const apply = vi.fn()
  const before = loads.load('rows', Promise.resolve(1), apply)
  lifetime.abort()
  const after = [loads.load('user', Promise.resolve(2), apply), loads.load('sum', Promise.reject(new Error()), apply)]

  expect(await Promise.all([before, ...after])).toEqual([undefined, undefined, undefined])
  expect(apply).not.toHaveBeenCalled()
})
