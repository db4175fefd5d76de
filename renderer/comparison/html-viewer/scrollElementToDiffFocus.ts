/** Brings an element to the middle of its pane, a taller one to the top, and sideways just into view. */
export function scrollElementToDiffFocus(container: Element, element: Element): void {
  const pane = container.getBoundingClientRect()
  const box = element.getBoundingClientRect()
  const roomAbove = Math.max(container.clientHeight - box.height, 0) / 2
  const margin = Number.parseFloat(getComputedStyle(element).scrollMarginTop) || 0
  container.scrollTop += box.top - pane.top - roomAbove - margin

  if (box.left < pane.left) container.scrollLeft += box.left - pane.left
  else if (box.right > pane.right) container.scrollLeft += box.right - pane.right
}
