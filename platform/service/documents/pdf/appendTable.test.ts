import { range } from 'lodash-es'
import { expect, test } from 'vitest'
import { appendTable } from './appendTable'
import type { CellPiece } from './piecesOf'

test('a ledger of ten thousand rows goes on in its columns where a page lacks an empty one', () => {
  const rowOf = (columns: number[]): CellPiece[] =>
    columns.map((column) => ({
      lines: [],
      pictures: [],
      frame: { page: 0, box: [20 * column, 0, 20 * column + 20, 10] },
    }))
  const ledger = range(10_000).map(() => rowOf(range(20)))
  appendTable(ledger, [rowOf([0, 1, ...range(3, 20)])], undefined)
  expect(ledger.at(-1)?.flatMap(({ frame }, column) => (frame ? column : []))).toEqual([0, 1, ...range(3, 20)])
})
