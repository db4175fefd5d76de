/**
 * How far below the top of the page the layout puts an element, whatever is scrolled, in CSS pixels.
 * The sheets of a workbook lie on one another but follow one another in the strip: each tells in
 * `data-stack-offset` how high the sheets before it are.
 *
 * Whoever measures many elements in one go hands in the same `frames`, and what they lie in is measured once.
 */
export function layoutTop(element: HTMLElement, frames = new Map<Element, number>()): number {
  const stackOffset = element.closest<HTMLElement>('[data-stack-offset]')?.dataset.stackOffset
  return Number(stackOffset ?? 0) + sumOfOffsets(element, frames)
}

function sumOfOffsets(box: HTMLElement, frames: Map<Element, number>): number {
  // Asking for the offset parent costs as much as measuring, and most elements lie right in one that is known.
  const frame = box.parentElement && frames.has(box.parentElement) ? box.parentElement : box.offsetParent
  if (!(frame instanceof HTMLElement) || frame === document.body) return box.offsetTop
  const frameTop = frames.get(frame) ?? sumOfOffsets(frame, frames)
  frames.set(frame, frameTop)
  return box.offsetTop + frameTop
}
