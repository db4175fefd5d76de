import { tableScrollerOf } from './tableScrollers'

/** Brings an element to the middle of its pane, a taller one to the top, and sideways just into view. */
export function scrollElementToDiffFocus(container: Element, element: Element): void {
  const pane = container.getBoundingClientRect()
  const box = element.getBoundingClientRect()
  const roomAbove = Math.max(container.clientHeight - box.height, 0) / 2
  const margin = Number.parseFloat(getComputedStyle(element).scrollMarginTop) || 0
  container.scrollTop += box.top - pane.top - roomAbove - margin

  revealInTable(element)
  revealSideways(container, element)
}

/** Scrolls a table that is wider than its page. */
export function revealInTable(element: Element): void {
  const table = tableScrollerOf(element)
  if (table) revealSideways(table, element)
}

function revealSideways(scroller: Element, element: Element) {
  const { left } = scroller.getBoundingClientRect()
  const box = element.getBoundingClientRect()
  // an element wider than the scroller shows its beginning, or each call would swing to its other end
  const cutOnTheRight = Math.max(box.right - left - scroller.clientWidth, 0)
  scroller.scrollLeft += Math.min(cutOnTheRight, box.left - left)
}
