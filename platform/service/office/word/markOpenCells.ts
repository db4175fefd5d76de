import type { Element } from '@xmldom/xmldom'
import { sortBy } from 'lodash-es'
import type { Cell, Row } from '../OfficeDocument'
import { attributeOf, childOf } from '../xmlElements'

/** What the strict form calls two of the edges, and so do some programs in the other one. */
const ALSO_CALLED = new Map([
  ['left', 'start'],
  ['right', 'end'],
])

/** Whether a line is drawn there. Undefined where these settings don't tell. */
function hasLine(borders: Element | undefined, edge: string): boolean | undefined {
  const line = childOf(borders, edge) ?? childOf(borders, ALSO_CALLED.get(edge) ?? edge)
  return line && !['nil', 'none'].includes(attributeOf(line, 'val') ?? '')
}

/**
 * Marks the cells that no line parts from a text beside, above or below them, be it behind other blank cells. `settingsOf` has
 * what the file sets for each cell.
 */
export function markOpenCells(
  rows: readonly Row[],
  tableSettings: Element | undefined,
  settingsOf: ReadonlyMap<Cell, Element | undefined>,
): void {
  const tableBorders = childOf(tableSettings, 'tblBorders')
  // what a table's style draws isn't looked up: it is taken to part all cells
  const isStyled = childOf(tableSettings, 'tblStyle') !== undefined
  /** For each cell those that no line parts from it. */
  const areas = new Map<Cell, Set<Cell>>()

  function areaOf(cell: Cell): Set<Cell> {
    const area = areas.get(cell) ?? new Set([cell])
    areas.set(cell, area)
    return area
  }

  function join(cell: Cell, next: Cell) {
    const [smaller, area] = sortBy([areaOf(cell), areaOf(next)], 'size')
    if (smaller !== area) for (const each of smaller) areas.set(each, area.add(each))
  }

  function look(cell: Cell, next: Cell, [edge, nextEdge, inside]: readonly [string, string, string]) {
    const stated = [
      hasLine(childOf(settingsOf.get(cell), 'tcBorders'), edge),
      hasLine(childOf(settingsOf.get(next), 'tcBorders'), nextEdge),
    ]
    const isParted = stated.includes(true) || (!stated.includes(false) && (hasLine(tableBorders, inside) ?? isStyled))
    if (!isParted) join(cell.coveredBy ?? cell, next.coveredBy ?? next)
  }

  let above = new Map<number, Cell>()
  for (const { cells } of rows) {
    const byColumn = new Map<number, Cell>()
    let column = 0
    for (const [index, cell] of cells.entries()) {
      if (index > 0) look(cells[index - 1], cell, ['right', 'left', 'insideV'])
      for (const end = column + cell.colSpan; column < end; column++) {
        const upper = above.get(column)
        if (upper && !cell.coveredBy) look(upper, cell, ['bottom', 'top', 'insideH'])
        byColumn.set(column, cell)
      }
    }
    above = byColumn
  }
  const rowOf = new Map(rows.flatMap((row) => row.cells.map((cell): [Cell, Row] => [cell, row])))
  for (const area of new Set(areas.values())) {
    const withText = new Set([...area].filter(({ blocks }) => blocks.length > 0).map((cell) => rowOf.get(cell)))
    if (withText.size === 0) continue
    for (const cell of area) {
      cell.openTo = withText.size === 1 && withText.has(rowOf.get(cell)) ? 'own row' : 'other rows'
    }
  }
}
