/*
 * Checks, on made-up blocks and indexes, where a table is broken into rows and how the starts of
 * those rows are merged into the line stops.
 */
import type { ElementBlockInfo } from '@viewer/core/viewerUtils'
import { expect, test } from 'vitest'
import { getTableRowBreaks, mergeTableRowBreaks } from './lineStops'

test('a table breaks before each of its rows and before the block after it', () => {
  const cell = (row: number, column: number): ElementBlockInfo => ({
    type: 'TABLE_CELL',
    tableId: 't',
    row,
    outline: [column, 10 + row, column + 1, 11 + row],
  })
  const paragraph = (top: number): ElementBlockInfo => ({ type: 'PARAGRAPH', outline: [0, top, 2, top + 1] })
  // Neighbours are compared in pairs: the two paragraphs give no break, nor do two cells of one
  // row.
  const blocks = [paragraph(0), paragraph(5), cell(0, 0), cell(0, 1), cell(1, 0), cell(1, 1), paragraph(20)]
  expect(getTableRowBreaks(blocks)).toEqual(
    [blocks[2], blocks[4], blocks[6]].map(({ outline }) => ({ tableId: 't', nextOutline: outline })),
  )
})

// In the first case 20 and 30 lie between 18 and 33 and give way to the rows. In the second no
// line follows 55, so the rows are added and 50 stays. The start, 12, is kept throughout.
test.each([
  { name: 'rows replace the lines among them', tables: [[18, 26, 33]], stops: [10, 12, 18, 26, 33, 40, 50] },
  { name: 'a table at the end replaces none', tables: [[45, 55]], stops: [10, 12, 20, 30, 40, 45, 50, 55] },
  {
    name: 'two tables',
    tables: [
      [15, 21],
      [29, 41],
    ],
    stops: [10, 12, 15, 21, 29, 41, 50],
  },
])('$name', ({ tables, stops }) => {
  expect(mergeTableRowBreaks([10, 20, 30, 40, 50], tables, 12)).toEqual(stops)
})
