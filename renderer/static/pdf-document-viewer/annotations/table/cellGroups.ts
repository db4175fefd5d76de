import type { GridCell } from '@viewer/core/viewerUtils'
import type { LineDirection } from './tableEvents'

/** The cells that form one merged cell. */
export type CellGroup = GridCell[]

/** A rectangle of cells, by its top left and its bottom right cell. */
export type CellBox = [first: GridCell, last: GridCell]

/** "2-3" for row 2, column 3: the form in which a set can hold a cell. */
export function toCellKey([row = 0, col = 0]: Readonly<GridCell>): string {
  return `${row}-${col}`
}

export function fromCellKey(key: string): GridCell {
  const [row, col] = key.split('-').map(Number)
  return [row, col]
}

/** A copy in the order of reading: by row, then by column. */
export function sortCells(cells: Iterable<GridCell | string>): GridCell[] {
  const pairs = Array.from(cells, (cell) => fromCellKey(typeof cell === 'string' ? cell : toCellKey(cell)))
  return pairs.sort(([rowA, colA], [rowB, colB]) => rowA - rowB || colA - colB)
}

export function boxAround(cells: readonly GridCell[]): CellBox {
  const rows = cells.map(([row]) => row)
  const cols = cells.map(([, col]) => col)
  return [
    [Math.min(...rows), Math.min(...cols)],
    [Math.max(...rows), Math.max(...cols)],
  ]
}

export function countCells([[top, left], [bottom, right]]: CellBox): number {
  return (bottom - top + 1) * (right - left + 1)
}

export function listCells([[top, left], [bottom, right]]: CellBox): GridCell[] {
  const cells: GridCell[] = []
  for (let row = top; row <= bottom; row++) {
    for (let col = left; col <= right; col++) cells.push([row, col])
  }
  return cells
}

/** The smallest box around the given one that cuts through no merged cell. */
export function growOverGroups(box: CellBox, groups: readonly CellGroup[]): CellBox {
  const [[top, left], [bottom, right]] = box
  const isInside = ([row, col]: GridCell) => row >= top && row <= bottom && col >= left && col <= right
  const grown = boxAround([...box, ...groups.filter((group) => group.some(isInside)).flat()])
  return countCells(grown) === countCells(box) ? box : growOverGroups(grown, groups)
}

/** The new line divides the row or column `index`, and with it every merged cell that it runs through. */
export function groupsAfterAddedLine(groups: readonly CellGroup[], index: number, dir: LineDirection): CellGroup[] {
  return groups
    .flatMap((group) => [
      group.filter((cell) => bandOf(cell, dir) <= index),
      group.filter((cell) => bandOf(cell, dir) >= index).map((cell) => shift(cell, dir, 1)),
    ])
    .filter((part) => part.length > 0)
}

/** The rows or columns on both sides of the line `index` become one. A group may then name a cell twice. */
export function groupsAfterRemovedLine(groups: readonly CellGroup[], index: number, dir: LineDirection): CellGroup[] {
  return groups.map((group) => group.map((cell) => (bandOf(cell, dir) > index ? shift(cell, dir, -1) : cell)))
}

function bandOf([row, col]: GridCell, dir: LineDirection): number {
  return dir === 'H' ? row : col
}

function shift([row, col]: GridCell, dir: LineDirection, by: number): GridCell {
  return dir === 'H' ? [row + by, col] : [row, col + by]
}
