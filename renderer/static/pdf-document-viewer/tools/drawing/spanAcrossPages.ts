import type { SelectionEnds } from '@viewer/annotations/selection/TextSelectionBase'

/**
 * What a drag from `beginPage` to `currentPage` selects on one of its pages. The first page keeps its anchor and the
 * page under the pointer its head; every other end goes to the page's edge.
 */
export function spanAcrossPages(
  { anchor, head }: SelectionEnds,
  { pageNumber, charCount }: { pageNumber: number; charCount: number },
  beginPage: number,
  currentPage: number,
): SelectionEnds {
  const last = charCount - 1
  const [entry, exit] = beginPage < currentPage ? [0, last] : [last, 0]
  return { anchor: pageNumber === beginPage ? anchor : entry, head: pageNumber === currentPage ? head : exit }
}
