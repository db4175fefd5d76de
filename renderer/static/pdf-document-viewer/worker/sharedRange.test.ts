/*
 * Plays both sides of a request on one thread. The answer must be stored before waitForRange is
 * called, or the wait would block with nobody left to end it.
 */
import { expect, test } from 'vitest'
import { createRangeRequest, refuseRange, serveRange, waitForRange } from './sharedRange'

test.each([
  { name: 'the bytes of the range and no more', end: 13, served: [1, 128, 255, 9], read: [1, 128, 255] },
  { name: 'zeros for what was not served', end: 13, served: [7], read: [7, 0, 0] },
  { name: 'nothing for an empty range', end: 10, served: [7], read: [] },
])('the worker reads $name', ({ end, served, read }) => {
  // From 10, an end of 13 leaves room for three bytes.
  const request = createRangeRequest(10, end)
  serveRange(request, Uint8Array.from(served))
  expect([...waitForRange(request)]).toEqual(read)
})

test('a refused range fails the read', () => {
  const request = createRangeRequest(0, 4)
  refuseRange(request)
  expect(() => waitForRange(request)).toThrow('Bytes 0-4 of the document could not be loaded')
})
