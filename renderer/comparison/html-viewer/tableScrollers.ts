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
