import { ownSpaceToPage, transform } from '../../documents/pageObjects'
import type { Pdfium } from '../../Pdfium'
import { boxBetween, heightOf, widthOf } from '../boxes'

export const NORMAL_APPEARANCE = 0

/** Adds an annotation's appearance to the objects of its open page. The document stays as it is. */
export function flattenAnnotation(pdfium: Pdfium, page: number, annotation: number): void {
  const { api, heap } = pdfium
  const count = api.FPDFPage_CountObjects(page)
  api.EPDFAnnot_Flatten(page, annotation)
  const handle = api.FPDFPage_GetObject(page, count)
  if (!handle || !api.EPDFAnnot_GetAPMatrix(annotation, NORMAL_APPEARANCE, heap.cell)) return

  // PDFium has fitted the appearance's box into the annotation's rectangle, but overlooked the appearance's own matrix,
  // which shifts or turns that box first.
  const [a, b, c, d, e, f] = heap.floats(heap.cell, 6)
  api.FPDFAnnot_GetRect(annotation, heap.cell)
  const [x1, y1, x2, y2] = heap.floats(heap.cell, 4)
  const [scaleX, , , scaleY, shiftX, shiftY] = ownSpaceToPage(pdfium, { handle, toPage: [1, 0, 0, 1, 0, 0] })
  const corner = (x: number, y: number) => transform([a, b, c, d, e, f], (x - shiftX) / scaleX, (y - shiftY) / scaleY)
  const [drawn, wanted] = [boxBetween(...corner(x1, y1), ...corner(x2, y2)), boxBetween(x1, y1, x2, y2)]
  const [fitX, fitY] = [widthOf(wanted) / widthOf(drawn), heightOf(wanted) / heightOf(drawn)]
  const fit = [fitX, 0, 0, fitY, wanted[0] - drawn[0] * fitX, wanted[1] - drawn[1] * fitY]
  if (fit.every(Number.isFinite)) heap.withFloats(fit, (matrix) => api.FPDFPageObj_SetMatrix(handle, matrix))
}
