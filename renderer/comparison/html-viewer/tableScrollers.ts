import type { Edges } from '../lines/bentLinePoints'

/** The class of the element around a wide table. Its look stands in htmlMarks.css. */
const CLASS = 'table-scroller'

/** Lets a table that is wider than its page scroll by itself, and not the whole document with it. */
export function addTableScrollers(body: HTMLElement): void {
  for (const table of body.querySelectorAll('table')) {
    if (table.parentElement?.closest('table')) continue
    const scroller = body.ownerDocument.createElement('div')
    scroller.className = CLASS
    table.replaceWith(scroller)
    scroller.append(table)
  }
}

export function tableScrollerOf(element: Element): Element | null {
  return element.closest(`.${CLASS}`)
}

/**
 * Where a line to an element ends, in the window. For a table's cell that is the edge of the table, as far as it is in
 * sight: across other cells the line would pass for a stroke through their text.
 */
export function lineEdgesOf(element: Element): Edges {
  const { left, top, right, bottom } = element.getBoundingClientRect()
  const table = element.closest(`.${CLASS} > table, .excel-table > table`)
  const view = table?.closest(`.${CLASS}, .excel-sheet-content`)?.getBoundingClientRect()
  if (!table || !view) return { left, top, right, bottom }
  const whole = table.getBoundingClientRect()
  return { left: Math.max(whole.left, view.left), top, right: Math.min(whole.right, view.right), bottom }
}
