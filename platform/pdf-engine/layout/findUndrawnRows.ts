import type { Grid } from './findGrids'
import { findSpacedCells } from './findSpacedCells'
import { findSpacedRows } from './findSpacedRows'
import { findTextStarts } from './findTextStarts'
import { isOneText } from './isRunningText'
import { cutIntoBands, type Group, itemsOf, usualSize } from './whiteSpace'

/** A grid without lines between its rows has them above and below it, and below its head. */
const MOST_EDGES = 3
/** Its three or more columns have a line on either side. In two, paragraphs may stand that make no rows. */
const LEAST_EDGES = 4

/** Whether a row has an entry in each column, but for one that may be blank or merged. */
const isFull = (row: readonly Group[]) => row.filter(({ items }) => items.length === 0).length <= 1

/**
 * Some grids have lines between their columns only, and one below the head: white space parts their rows. Texts that stand
 * side by side in one row go on from line to line, and end one after the other.
 */
export function findUndrawnRows({ xs, ys, level }: Grid, cells: readonly Group[]): Group[][] | undefined {
  if (ys.length > MOST_EDGES || xs.length < LEAST_EDGES) return undefined
  const own = itemsOf(cells)
  const em = usualSize(own)
  if (cells.some((cell) => isOneText(cell, em))) return undefined
  const text = { bands: cutIntoBands(own), edges: xs.slice(1, -1), em }
  const { rows, isSure, count } = findSpacedRows(text, level)
  if (!isSure || rows.length < ys.length || count < text.bands.length) return undefined
  const spaced = findSpacedCells(rows, text.edges)
  const full = spaced.filter(isFull).length
  // a text by itself may be another paragraph of its cell
  return full > rows.length / 2 && findTextStarts(text).starts.size >= full ? spaced : undefined
}
