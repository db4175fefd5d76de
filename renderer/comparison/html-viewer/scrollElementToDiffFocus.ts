/** Brings an element to the middle of its pane, a taller one to the top, and sideways just into view. */
export function scrollElementToDiffFocus(container: Element, element: Element): void {
  const pane = container.getBoundingClientRect()
  const box = element.getBoundingClientRect()
  const roomAbove = Math.max(container.clientHeight - box.height, 0) / 2
  const margin = Number.parseFloat(getComputedStyle(element).scrollMarginTop) || 0
  container.scrollTop += box.top - pane.top - roomAbove - margin

  // of an element wider than the pane the beginning is shown, or each call would swing to its other end
  const cutOnTheRight = Math.max(box.right - pane.left - container.clientWidth, 0)
  container.scrollLeft += Math.min(cutOnTheRight, box.left - pane.left)
}
