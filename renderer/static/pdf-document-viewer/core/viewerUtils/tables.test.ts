/*
 * Checks how tables are read and how content cut by page breaks is put together again. Small
 * builders make table records and cells; the tests then follow them through row outlines, row
 * texts, the joining of selected parts and the search for all parts of a table.
 */
import type { ElementBlockInfo, ElementBlockTable } from '@engine/ElementBlockInfo'
import { describe, expect, test } from 'vitest'
import { getMergedTableIndexes, mergeCrossPageElements, type SelectedElement } from './crossPageElements'
import { addRowOutlines, getTableRowsText, isRectInElement, type TableRowText } from './tables'

/**
 * Two inner lines each way make three rows and three columns. The row edges lie at 100, 120, 140
 * and 160.
 */
function table(fields: Partial<ElementBlockTable> = {}): ElementBlockTable {
  const grid = { rows: [20, 40], columns: [30, 60] }
  return { index: 1, page: 0, outline: [0, 100, 100, 160], grid, cells: {}, ...fields }
}

function cellOf(part: ElementBlockTable, row = 0): ElementBlockInfo {
  return { type: 'TABLE_CELL', index: part.index, table: part, row, cell: `${row}_0`, outline: [0, 120, 30, 140] }
}

const selectedCells = (...keys: string[]) => keys.map((cell) => ({ cell, row: Number(cell[0]) }))
const texts = (rows: TableRowText[] = []) => rows.map(({ cols }) => cols.map(({ text }) => text))

// The line lies right of the cells' own outlines, which end at x = 30, so only the row outline
// from 140 to 160 can match it.
test('a line anywhere in a table row lies in each cell of that row only', () => {
  const cells = addRowOutlines([0, 1, 2].map((row) => cellOf(table(), row)))
  expect(cells.map((cell) => isRectInElement([70, 145, 95, 155], cell))).toEqual([false, false, true])
})

describe('the text of selected rows', () => {
  const spanning = table({
    cells: { '0_0': { text: 'wide' }, '0_2': { text: 'tall' }, '1_0': { text: 'a' }, '2_1': { text: 'b' } },
    merged: [
      [
        [0, 0],
        [0, 1],
      ],
      [
        [0, 2],
        [1, 2],
      ],
    ],
  })

  // Row 1 holds no selected cell but lies between 0 and 2. Three cells selected in row 2 make the
  // result three wide, so nothing is narrowed.
  test('includes the rows in between, and repeats a merged cell where it reaches', () => {
    const rows = getTableRowsText(selectedCells('2_0', '2_1', '2_2', '0_0'), spanning, {}, true)
    expect(texts(rows)).toEqual([
      ['wide', 'wide', 'tall'],
      ['a', '', 'tall'],
      ['', 'b', ''],
    ])
    // Only a repeat within the anchor's own row is marked; 'tall' in row 1 comes from the row
    // above and carries no mark.
    expect(rows.flatMap(({ cols }) => cols.filter((entry) => 'sameAsCol' in entry))).toEqual([
      { text: 'wide', col: 1, sameAsCol: 0 },
    ])
  })

  // Two selected cells set the width to 2, so the repeat in column 1 goes and column 2 is
  // renumbered to 1.
  test('drops repeats that no other row needs, and can take its texts from the engine', () => {
    const fromEngine = { '0_0': { text: 'x' }, '0_2': { text: 'y' } }
    const [{ cols }] = getTableRowsText(selectedCells('0_0', '0_2'), spanning, fromEngine, false)
    expect(cols).toEqual([
      { text: 'x', col: 0 },
      { text: 'y', col: 1 },
    ])
  })
})

describe('elements that continue over pages', () => {
  // the page break between the parts 0 and 5 cuts a row, that between 5 and 9 does not
  const cells_idx = { 0: { '0_0': 0, '1_0': 0 }, 5: { '1_0': 0, '2_0': 0 }, 9: { '3_0': 0 } }
  const first = table({ index: 0, page_merged_table: { cells_idx } })
  const second = table({ index: 5, page: 1, page_merged_table: 0 })
  const third = table({ index: 9, page: 2, page_merged_table: 0 })
  const selected = (part: ElementBlockTable, ...rows: string[]): SelectedElement => ({
    index: part.index,
    table: part,
    rows: rows.map((text, row) => ({ row, cols: [{ text, col: 0 }] })),
  })

  // Part 0 ends and part 5 begins with a cell of row 1, so 'b' and 'c' share a row; rows 2 and 3
  // differ at the next break.
  test('a table is joined once, with its cut row mended', () => {
    const parts = [selected(first, 'a', 'b'), selected(second, 'c', 'd'), selected(third, 'e')]
    const [merged, ...others] = mergeCrossPageElements(parts, [])
    expect(texts(merged.rows).flat()).toEqual(['a', 'b\nc', 'd', 'e'])
    expect(merged.mergedTableIndexs).toEqual([0, 5, 9])
    expect(others).toEqual([])
    // The joining must not change the rows passed in.
    expect(texts(parts[0].rows).flat()).toEqual(['a', 'b'])
  })

  // The first part is not selected, so its record has to come from the page's blocks.
  test('a selection may begin in a later part', () => {
    const merged = mergeCrossPageElements([selected(second, 'd'), selected(third, 'e')], [cellOf(first)])
    expect(merged.map(({ rows }) => texts(rows).flat())).toEqual([['d', 'e']])
  })

  // The joined text stays where its first piece stood, ahead of the footer.
  test('the pieces of a paragraph are joined across what lies between them', () => {
    const elements = [
      { type: 'PARAGRAPH', index: 1, selectedText: 'one', page_merged_paragraph: { paragraph_indices: [1, 3] } },
      { type: 'PAGE_FOOTER', index: 2, selectedText: '7' },
      { type: 'PARAGRAPH_2', index: 3, selectedText: 'two' },
    ]
    expect(mergeCrossPageElements(elements, []).map(({ selectedText }) => selectedText)).toEqual(['one\ntwo', '7'])
  })

  // The search goes from page 2 back to page 0. In the second case it meets part 9 again there and
  // stops, returning that part alone.
  test.each([
    { name: 'from its last part', pages: [first, second, third], indexes: [0, 5, 9] },
    { name: 'that never reach a first part', pages: [third, second, third], indexes: [9] },
  ])('the parts of a table $name', async ({ pages, indexes }) => {
    expect(await getMergedTableIndexes(third, async (page) => [cellOf(pages[page])])).toEqual(indexes)
  })
})
