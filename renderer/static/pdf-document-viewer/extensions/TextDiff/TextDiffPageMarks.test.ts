/*
 * Checks how the marks of one page are compared, placed, found under a point and drawn in turn.
 * Most cases start from one recorded insertion, whose leader rises at x 130 and runs left along y
 * 100 to a box that ends at x 100. The numbers in the tables are chosen against that shape.
 */
import type { Point, Rect } from '@viewer/core/viewerUtils'
import { expect, test, vi } from 'vitest'
import { type MarkInfo, TextDiffPageMarks } from './TextDiffPageMarks'

const leader = (fromX: number, toX: number): Point[] => [
  [fromX, 120],
  [fromX, 100],
  [toX, 100],
]
/** An insertion whose leader runs to the left. */
const INSERTION: MarkInfo = { polylinePoints: leader(130, 100), addTextRect: [60, 90, 100, 110] }

function pageWithInsertion(blocks: Rect[] = []) {
  const page = new TextDiffPageMarks(async () => blocks)
  page.record('first', 'insertion', INSERTION)
  return page
}

// The leader from 120 shares the stretch up to 130 with the insertion's, while the one from 135
// starts beyond it. The slanted leader's bounding box would meet the insertion's box, but the line
// itself is at y 85 where x is 60, above the top at 90.
test.each<{ name: string; mark: MarkInfo; overlaps: boolean }>([
  { name: 'text under the box', mark: { rects: [[50, 105, 70, 115]] }, overlaps: true },
  { name: 'text that shares an edge with the box', mark: { rects: [[50, 110, 70, 120]] }, overlaps: false },
  { name: 'text that the leader crosses', mark: { rects: [[125, 105, 140, 115]] }, overlaps: true },
  { name: 'a leader along the same run', mark: { polylinePoints: leader(120, 150) }, overlaps: true },
  { name: 'a leader further along', mark: { polylinePoints: leader(135, 165) }, overlaps: false },
  {
    name: 'a slanted leader past the corner of the box',
    mark: {
      polylinePoints: [
        [50, 95],
        [65, 80],
      ],
    },
    overlaps: false,
  },
])('$name', ({ mark, overlaps }) => {
  const page = pageWithInsertion()
  expect(page.record('second', 'new', mark)).toBe(overlaps)
  page.removeAnnotOldMarks('first')
  page.removeAnnotOldMarks('second')
  // The same mark overlaps nothing now, which shows that both annotations' marks are gone, its own
  // earlier copy included.
  expect(page.record('second', 'again', mark)).toBe(false)
})

// The second case picks the left place although it covers 600 square points of the box, because
// the leader crosses the right one. In the third, the overlaps are 240 and 40; in the last, with
// no box in the way, the blocks decide by 360 to 90.
test.each<{ name: string; right: Rect; left: Rect; blocks?: Rect[]; side: number }>([
  { name: 'both free', right: [300, 0, 340, 20], left: [200, 0, 240, 20], side: 0 },
  { name: 'a leader is worse than a box', right: [110, 90, 150, 110], left: [50, 90, 90, 110], side: 1 },
  { name: 'the smaller part of a box', right: [60, 80, 90, 98], left: [30, 80, 65, 98], side: 1 },
  { name: 'less of the text', right: [300, 0, 340, 20], left: [200, 0, 240, 20], blocks: [[230, 0, 400, 9]], side: 1 },
])('a box takes the freer place: $name', async ({ right, left, blocks, side }) => {
  expect(await pageWithInsertion(blocks).getMinOverlapAreaRect([right, left])).toBe([right, left][side])
})

test('under the pointer a leader wins over a box, and a later box over an earlier one', () => {
  const page = pageWithInsertion()
  page.record('second', 'deletion', { rects: [[80, 95, 125, 108]] })
  // The point is 2 away from the leader and inside the deletion's rect, so a leader is hit with
  // some tolerance.
  expect(page.getMarksAt([115, 102])).toEqual(['insertion', 'deletion'])
  expect(page.getMarksAt([90, 102])).toEqual(['deletion', 'insertion'])
  expect(page.getMarksAt([300, 102])).toEqual([])
})

test('tasks do not interleave, and one that fails is logged and stops no other', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  const page = pageWithInsertion()
  page.runTask(() => new Promise((_, reject) => setTimeout(reject)))
  // The count is read inside the second task, so it is 1 only if the first has already failed and
  // been logged.
  const loggedBefore = await new Promise((resolve) => page.runTask(async () => resolve(logged.mock.calls.length)))
  expect(loggedBefore).toBe(1)
})
