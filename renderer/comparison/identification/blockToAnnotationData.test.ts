/*
 * Runs sample blocks through `blockToAnnotationData` and compares the records, then checks two
 * outline helpers on their own. The cases overlay a few fields on one shared block, so what a case
 * leaves out comes from there.
 */
import { expect, test } from 'vitest'
import { blockToAnnotationData } from './blockToAnnotationData'
import type { IdentifiedBlock } from './IdentifiedBlock'
import { formatOutline, mergeCharBoxes } from './outlines'

/**
 * 200 points wide and 100 high, so column lines at 50 and 150 give 50/200, 100/200 and 50/200, and
 * a row line at 40 gives 0.4 and 0.6.
 */
const BLOCK: IdentifiedBlock = { id: 'b', type: 'table', pageNumber: 2, outline: [100, 100, 300, 200] }

test.each<{ name: string; block: Partial<IdentifiedBlock>; expand?: number; record: object }>([
  {
    name: 'a grid without merged cells is a square, a little wider',
    block: { grid: { rows: [] }, id: null, uuid: 'u' },
    record: { id: 'u', annotationType: 5, customType: 'table', pageNumber: 2, rect: [98, 98, 302, 202] },
  },
  {
    name: 'or as wide as asked',
    block: { id: null },
    expand: 0,
    record: { id: expect.stringMatching(/^ann_/), rect: BLOCK.outline },
  },
  {
    name: 'vertices give the rect',
    block: {
      vertices: [
        [5, 9],
        [1, 20],
        [7, 3],
      ],
      isPolyline: true,
    },
    record: { annotationType: 8, rect: [1, 3, 7, 20] },
  },
  {
    name: 'a table',
    block: {
      grid: { columns: [50, 150], rows: [40] },
      merged: [
        [
          [0, 0],
          [0, 1],
        ],
      ],
    },
    record: {
      annotationType: 27,
      rect: BLOCK.outline,
      colGroup: [0.25, 0.5, 0.25],
      rowGroup: [0.4, 0.6],
      items: [
        ['0_0', '0_0', '0_2'],
        ['1_0', '1_1', '1_2'],
      ],
    },
  },
  {
    name: 'a table without borders grows around its lines',
    block: { type: 'borderless', grid: { cols: [50], rows: [] }, merged: [] },
    record: { rect: [98, 98, 302, 202], vLines: [52], colGroup: [0.25, 0.75], rowGroup: [0, 1] },
  },
])('$name', ({ block, expand, record }) => {
  // Only the fields named in `record` are compared. A case without `expand` passes undefined,
  // which lets the default margin of 2 apply.
  expect(blockToAnnotationData({ ...BLOCK, ...block }, { expand })).toMatchObject(record)
})

test('outlines without size become visible, and no characters give none', () => {
  // Half a point high is under 1, so 3 are added above and below; no width adds 6 to the right.
  expect(formatOutline([10, 50, 10, 50.5])).toEqual([10, 47, 16, 53.5])
  // Exactly 1 each way already counts as visible.
  expect(formatOutline([10, 50, 11, 51])).toEqual([10, 50, 11, 51])
  expect(mergeCharBoxes([])).toEqual([])
})
