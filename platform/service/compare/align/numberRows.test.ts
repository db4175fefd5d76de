import { expect, test } from 'vitest'
import { addRow, type Table } from '../../documents/Passage'
import { textOf } from '../../documents/Token'
import { tokenizeNode } from '../../documents/tokenize'
import { comparePassages } from '../comparePassages'

const ROWS = Array.from({ length: 20 }, (_, index) => [
  `货物${String.fromCharCode(0x4e00 + index * 37)}`,
  `${index * 7}`,
])
const MORE = ROWS.toSpliced(4, 0, ['沙发', '999'])

const numberedFrom = (first: number, rows: string[][]) => rows.map((cells, index) => [`${first + index}`, ...cells])

/** Each difference as "kind: left>right". */
function compareTables(left: string[][][], right: string[][][]): string[] {
  const [a, b] = [left, right].map((tables) =>
    tables.flatMap((rows, at) => {
      const table: Table = { rows: [] }
      return rows.map((cells, row) =>
        addRow(
          table,
          cells.map((text, column) => ({ tokens: tokenizeNode(at * 1e6 + row * 100 + column, [{ text }]) })),
        ),
      )
    }),
  )
  return comparePassages(a, b, {}).flatMap(({ changes }) =>
    changes.map(({ type, subType = type, edits: [{ left, right }] }) => {
      const [before, after] = [left, right].map(({ within, from, to }) => textOf(within.slice(from, to)))
      return `${subType}: ${before}>${after}`
    }),
  )
}

const HEAD = ['序号', '名称', '数量']
const INSERTED = 'line_insert: >5 沙发 999'
const renumbered = Array.from({ length: 16 }, (_, index) => `chapter_numeral: ${index + 5}>${index + 6}`)

test.each<{ name: string; print: (rows: string[][]) => string[][][] }>([
  { name: 'without a head', print: (rows) => [numberedFrom(1, rows)] },
  { name: 'below a title and a head', print: (rows) => [[['清单', '', ''], HEAD, ...numberedFrom(1, rows)]] },
  {
    name: 'in a table that begins again on the next page',
    print: (rows) => [
      [HEAD, ...numberedFrom(1, rows.slice(0, 12))],
      [HEAD, ...numberedFrom(13, rows.slice(12))],
    ],
  },
  {
    name: 'above a section that begins at 1 again',
    print: (rows) => [[HEAD, ...numberedFrom(1, rows), ['', '其他', ''], ...numberedFrom(1, [['运费', '5']])]],
  },
])('a row more $name gives the others new numbers, which is a difference of numbering', ({ print }) => {
  expect(compareTables(print(ROWS), print(MORE)).filter((each) => !each.includes('序号'))).toEqual([
    INSERTED,
    ...renumbered,
  ])
})

test.each([
  { name: 'years', head: '年度', first: 2001 },
  { name: 'months', head: '月份', first: 1 },
  { name: 'lots', head: 'Lot No.', first: 1 },
])('$name are values, also where they run on', ({ head, first }) => {
  const print = (rows: string[][]) => [[[head, '名称', '数量'], ...numberedFrom(first, rows)]]
  expect(compareTables(print(ROWS), print(MORE)).filter((each) => each.startsWith('cells_change'))).toHaveLength(16)
})

test('a number that does not go on from the one above is a difference of its cell', () => {
  const rows = [HEAD, ...numberedFrom(1, ROWS)]
  expect(compareTables([rows], [rows.with(7, ['70', ...ROWS[6]])])).toEqual(['cells_change: 7>70'])
  const quantities = (...counts: number[]) => [counts.map((count, index) => [`${count}`, ...ROWS[index]])]
  expect(compareTables(quantities(1, 2, 3), quantities(1, 3, 2))).toEqual(['cells_change: 2>3', 'cells_change: 3>2'])
})

test('rows by the thousand are aligned in a moment', () => {
  const rows = Array.from({ length: 5000 }, (_, index) => [`货物${index % 700}`, `${(index * 7919) % 90}`])
  const start = performance.now()
  const found = compareTables([numberedFrom(1, rows)], [numberedFrom(1, rows.toSpliced(10, 0, ['沙发', '999']))])
  expect(found.filter((each) => !each.startsWith('chapter_numeral'))).toEqual(['line_insert: >11 沙发 999'])
  expect(performance.now() - start).toBeLessThan(20_000)
})
