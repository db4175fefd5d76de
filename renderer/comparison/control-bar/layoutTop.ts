/**
 * How far below the top of the page the layout puts an element, whatever is scrolled, in CSS pixels.
 * The sheets of a workbook lie on one another but follow one another in the strip: each tells in
 * `data-stack-offset` how high the sheets before it are.
 *
 * Whoever measures many elements in one go hands in the same `known`, and what they lie in is measured once.
 */
export function layoutTop(element: HTMLElement, known = new Map<Element, number>()): number {
  const stackOffset = element.closest<HTMLElement>('[data-stack-offset]')?.dataset.stackOffset
  return Number(stackOffset ?? 0) + sumOfOffsets(element, known)
}

function sumOfOffsets(box: Element | null, known: Map<Element, number>): number {
  if (!(box instanceof HTMLElement) || box === document.body) return 0
  const top = known.get(box) ?? box.offsetTop + sumOfOffsets(box.offsetParent, known)
  known.set(box, top)
  return top
}
