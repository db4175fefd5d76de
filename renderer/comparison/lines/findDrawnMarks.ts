import type { DiffBox } from '@/store/formatDiff'

export interface DrawnMarks {
  /** The page's drawing area. */
  page: Element
  /** In the order of the boxes; at least one. */
  marks: Element[]
}

/** The elements that a PDF viewer has drawn for `boxes` on one page, counted from 0. */
export function findDrawnMarks(
  viewer: Element,
  pageIndex: number,
  boxes: readonly Pick<DiffBox, 'id'>[],
): DrawnMarks | undefined {
  const pageElement = viewer.getElementsByClassName('page').item(pageIndex)
  const page = pageElement?.querySelector('.canvasWrapper')
  const layer = pageElement?.querySelector('.annotationLayer')
  if (!page || !layer) return undefined

  const drawn = new Map(Array.from(layer.querySelectorAll('.widget'), (mark) => [mark.getAttribute('data-id'), mark]))
  const marks = boxes.flatMap(({ id }) => drawn.get(id) ?? [])
  return marks.length > 0 ? { page, marks } : undefined
}
