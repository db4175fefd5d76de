import { clamp } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import { bentLinePoints, type Edges, endsOf, type LinePoint } from '../lines/bentLinePoints'
import { tableScrollerOf } from './tableScrollers'
import { BLOCK_ATTRIBUTE } from './tokenAttributes'

/**
 * The line from a mark in an HTML document to its icon. To a cell it runs along the border of the row, and it bends
 * beside the table: anywhere else it would strike out the text of other cells. To a word it ends at the edge of the
 * paragraph or cell.
 */
export function htmlLinePoints(side: Side, mark: Element, icon: Edges): LinePoint[] {
  const height = heightOf(mark)
  const block = (mark.localName === 'span' && mark.closest(`[${BLOCK_ATTRIBUTE}]`)) || mark
  const { left, right } = block.getBoundingClientRect()
  const table = (tableScrollerOf(mark) ?? mark.closest('.excel-sheet-content') ?? block).getBoundingClientRect()
  // what was scrolled out of sight counts as at the table's edge
  const within = (x: number) => clamp(x, table.left, table.right)

  const [start, end] = endsOf(side, { left: within(left), right: within(right), ...height }, icon)
  const bent = bentLinePoints(side, { left: table.left, right: table.right, ...height }, icon)
  return side === 'left' ? [start, ...bent.slice(1)] : [...bent.slice(0, -1), end]
}

/**
 * In a cell a line ends at the top edge: of the cell, or of the mark where the cell has more in it. It does so too at a
 * mark that is so high that its middle may be out of sight.
 */
function heightOf(mark: Element): Pick<Edges, 'top' | 'bottom'> {
  const cell = mark.closest('td, th')
  const isAlone = cell?.textContent?.trim() === mark.textContent?.trim()
  const { top, bottom } = (cell && isAlone ? cell : mark).getBoundingClientRect()
  return { top, bottom: cell || bottom - top > window.innerHeight / 2 ? top : bottom }
}
