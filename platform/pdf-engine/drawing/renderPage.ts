import { isDrawnByViewer } from '../annotations/annotationKinds'
import type { Pdfium } from '../Pdfium'

export interface Bitmap {
  /** RGBA, rows from the top, no padding. */
  ptr: number
  width: number
  height: number
}

/** Where the whole page lies relative to a bitmap, in pixels. */
export interface Placement {
  x: number
  y: number
  width: number
  height: number
  /** Quarter turns on top of the page's own. */
  turns: number
}

const FORMAT_WITH_ALPHA = 4
const RGBA_ORDER = 0x10
const NORMAL_APPEARANCE = 0
/** The annotation flags Hidden and NoView. */
const NOT_ON_SCREEN = 2 | 32

/** Draws the page on white, with the annotations that the viewer does not draw itself, form fields among them. */
export function renderPage(pdfium: Pdfium, page: number, target: Bitmap, placement: Placement) {
  const { api, heap } = pdfium
  const bitmap = api.FPDFBitmap_CreateEx(target.width, target.height, FORMAT_WITH_ALPHA, target.ptr, target.width * 4)
  if (!bitmap) throw new Error(`A page cannot be drawn at ${target.width} × ${target.height} pixels`)
  heap.HEAPU8.fill(255, target.ptr, target.ptr + target.width * target.height * 4)
  const { x, y, width, height, turns } = placement
  api.FPDF_RenderPageBitmap(bitmap, page, x, y, width, height, turns, RGBA_ORDER)

  const matrix = shownPageToBitmap(api.FPDF_GetPageWidthF(page), api.FPDF_GetPageHeightF(page), placement)
  const count = api.FPDFPage_GetAnnotCount(page)
  heap.withFloats(matrix, (matrixPtr) => {
    for (let index = 0; index < count; index++) {
      const annotation = api.FPDFPage_GetAnnot(page, index)
      if (
        !isDrawnByViewer(api.FPDFAnnot_GetSubtype(annotation)) &&
        !(api.FPDFAnnot_GetFlags(annotation) & NOT_ON_SCREEN)
      ) {
        api.EPDF_RenderAnnotBitmap(bitmap, page, annotation, NORMAL_APPEARANCE, matrixPtr, RGBA_ORDER)
      }
      api.FPDFPage_CloseAnnot(annotation)
    }
  })
  api.FPDFBitmap_Destroy(bitmap)
}

/** From points of the page as it is shown (after its own rotation, origin top left) to pixels. */
function shownPageToBitmap(pageWidth: number, pageHeight: number, { x, y, width, height, turns }: Placement): number[] {
  return [
    [width / pageWidth, 0, 0, height / pageHeight, x, y],
    [0, height / pageWidth, -width / pageHeight, 0, x + width, y],
    [-width / pageWidth, 0, 0, -height / pageHeight, x + width, y + height],
    [0, -height / pageWidth, width / pageHeight, 0, x, y + height],
  ][turns & 3]
}
