import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { polling } from './polling'

beforeEach(() => vi.useFakeTimers({ now: 0 }))
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each([
  { options: {}, starts: [0, 130, 260] },
  { options: { leading: false }, starts: [100, 230] },
  { options: { queue: false }, starts: [0, 100, 200] },
])('with $options, calls that fail after 30 ms start at $starts', async ({ options, starts }) => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  const started: number[] = []
  function failSlowly() {
    started.push(Date.now())
    return new Promise((_, reject) => setTimeout(reject, 30))
  }
  const close = polling(failSlowly, 100, options)
  await vi.advanceTimersByTimeAsync(270)
  close()
  await vi.advanceTimersByTimeAsync(1000)
  expect(started).toEqual(starts)
  expect(logged).toHaveBeenCalledTimes(starts.length)
})

test('a callback can close its own poll', async () => {
  const callback = vi.fn(() => close())
  const close = polling(callback, 100, { leading: false })
  await vi.advanceTimersByTimeAsync(1000)
  expect(callback).toHaveBeenCalledOnce()
  expect(vi.getTimerCount()).toBe(0)
})
