/*
 * Runs ranges through the search for missing chunks and the joining into runs, and compares the
 * runs as text.
 */
import { expect, test } from 'vitest'
import { createChunks, findMissingChunksOfRanges, mergeChunkRuns } from './chunks'

// A file of 35 bytes in chunks of 10; a range's last byte is included.
test.each([
  { name: 'exactly one chunk', ranges: [[0, 9]], runs: '0-9' },
  { name: 'across a border', ranges: [[8, 11]], runs: '0-19' },
  { name: 'past the end of the file', ranges: [[25, 99]], runs: '20-34' },
  { name: 'an empty range', ranges: [[5, 4]], runs: '' },
  { name: 'around a received chunk', received: 1, ranges: [[0, 34]], runs: '0-9 20-34' },
  {
    name: 'overlapping ranges, in their order',
    ranges: [
      [30, 31],
      [1, 2],
      [5, 12],
    ],
    runs: '30-34 0-19',
  },
])('runs to fetch: $name', ({ ranges, received, runs }) => {
  const table = createChunks(35, 10)
  // Index 0 would read as no received chunk.
  if (received) table[received].dataReceived = true
  // In the last case the ranges give chunks 3, 0, 0 and 1. The repeated 0 is dropped, and 30-34
  // stays apart because 0 does not follow 34.
  const missing = findMissingChunksOfRanges(
    table,
    ranges.map(([begin, end]) => ({ begin, end })),
  )
  expect(
    mergeChunkRuns(missing)
      .map(({ start, end }) => `${start}-${end}`)
      .join(' '),
  ).toBe(runs)
})
