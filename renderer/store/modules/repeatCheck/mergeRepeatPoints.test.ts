/*
 * Runs mergeRepeatPoints on small hand-made points and checks which ones join, in what order the
 * groups come out, and what a joined point holds. The merge helper turns short tuples into
 * formatted points and passes them on with one fixed element order. The table covers the grouping,
 * and the last test covers the merged fields.
 */
import { expect, test } from 'vitest'
import type { DiffRecord, Rect } from '@/session/protocol/DiffRecord'
import { deepFreeze, formatDiffData } from '@/store/formatDiff'
import { mergeRepeatPoints } from './mergeRepeatPoints'

/**
 * Being next is a matter of place in these lists, not of number: on the right 9 follows 4, and on
 * the left 20 follows 12.
 */
const ORDER = { left: [10, 11, 12, 20], right: [3, 4, 9, 30] }

type Point = [id: string, left: number[], right: number[], fields?: Partial<DiffRecord>]

function merge(points: Point[], ignored: string[] = []) {
  const records = points.map(([id, left_idxes, right_idxes, fields]) => ({
    id,
    type: 'repeat-check',
    left_idxes,
    right_idxes,
    ...fields,
  }))
  // The points go in frozen, so a merge that wrote to them would fail here.
  return mergeRepeatPoints(deepFreeze(formatDiffData(records, 1, 2)), ORDER, ignored)
}

// In "the first candidate wins", A ends at 10 and 3, so both B (11, 4) and C (10, 4) could
// continue it. B stands earlier in the input and joins; the group then ends at 11 and 4, and C,
// which starts at 10, no longer fits.
test.each<{ name: string; points: Point[]; ignored?: string[]; groups: string[] }>([
  {
    name: 'neighbours in document order',
    points: [
      ['A', [10], [3]],
      ['B', [11], [4]],
      ['C', [12], [9]],
    ],
    groups: ['ABC'],
  },
  {
    name: 'a later point bridges the gap',
    points: [
      ['A', [10], [3]],
      ['C', [12], [9]],
      ['B', [11], [4]],
    ],
    groups: ['ABC'],
  },
  {
    name: 'a shared element',
    points: [
      ['A', [11, 10], [3]],
      ['B', [12], [3, 4]],
    ],
    groups: ['AB'],
  },
  {
    name: 'neighbours on one side only',
    points: [
      ['A', [10], [3]],
      ['B', [11], [9]],
    ],
    groups: ['A', 'B'],
  },
  {
    name: 'never backwards',
    points: [
      ['B', [11], [4]],
      ['A', [10], [3]],
    ],
    groups: ['A', 'B'],
  },
  {
    name: 'the first candidate wins',
    points: [
      ['A', [10], [3]],
      ['B', [11], [4]],
      ['C', [10], [4]],
    ],
    groups: ['AB', 'C'],
  },
  {
    name: 'elements outside the order',
    points: [
      ['A', [5], [5]],
      ['B', [6], [6]],
    ],
    groups: ['A', 'B'],
  },
  {
    name: 'ignored ones among themselves',
    points: [
      ['A', [10], [3]],
      ['B', [11], [4]],
      ['C', [12], [9]],
    ],
    ignored: ['B', 'C'],
    groups: ['A', 'BC'],
  },
  {
    name: 'without elements: alone and last',
    points: [
      ['A', [], [4]],
      ['B', [], [3]],
      ['C', [20], []],
      ['D', [20], []],
    ],
    groups: ['C', 'D', 'B', 'A'],
  },
])('$name', ({ points, ignored, groups }) => {
  expect(merge(points, ignored).map(({ originalIds }) => originalIds.join(''))).toEqual(groups)
})

test('a merged point holds each block once, but the same place on another page is another block', () => {
  const block: Rect = [1, 2, 3, 4]
  // B joins A because it starts at the shared left element 11 and at 4, which follows 3 on the
  // right. The block on page 0 is in both points and is kept once.
  expect(
    merge([
      ['A', [10, 11], [3], { left_outline: { 0: [block] }, words_count: 40, ratio: 1 }],
      ['B', [11], [9, 4], { left_outline: { 0: [block], 1: [block] } }],
    ]),
  ).toMatchObject([
    {
      id: 'A',
      leftBlocks: [{ page: 0 }, { page: 1 }],
      left_idxes: [10, 11],
      right_idxes: [3, 4, 9],
      minLeftIndex: 10,
      minRightIndex: 3,
      words_count: null,
      ratio: null,
    },
  ])
})
