/**
 * How far below the top of the page the layout puts an element, whatever is scrolled, in CSS pixels.
 * The sheets of a workbook lie on one another but follow one another in the strip: each tells in
 * `data-stack-offset` how high the sheets before it are.
 */
export function layoutTop(element: HTMLElement): number {
  let top = Number(element.closest<HTMLElement>('[data-stack-offset]')?.dataset.stackOffset ?? 0)
  let box: Element | null = element
  while (box instanceof HTMLElement && box !== document.body) {
    top += box.offsetTop
    box = box.offsetParent
  }
  return top
}
