import { type PageObject, transform } from '../documents/pageObjects'
import type { PageFrame } from '../documents/readPageFrame'
import type { Pdfium } from '../Pdfium'
import { boxBetween } from './boxes'

/** The box of an object on the page, the width of its lines included. */
export function boundsOf(
  { raw, heap }: Pdfium,
  { handle, toPage }: PageObject,
  { left, top }: Pick<PageFrame, 'left' | 'top'>,
) {
  const { cell } = heap
  raw.FPDFPageObj_GetBounds(handle, cell, cell + 4, cell + 8, cell + 12)
  const bounds = heap.floats(cell, 4)
  const [x1, y1] = transform(toPage, bounds[0], bounds[1])
  const [x2, y2] = transform(toPage, bounds[2], bounds[3])
  return boxBetween(x1 - left, top - y1, x2 - left, top - y2)
}
