import { eachAnnotation, isViewerKind } from '../annotations/annotationKinds'
import type { Matrix } from '../documents/pageObjects'
import { type PageFrame, readPageFrame } from '../documents/readPageFrame'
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

  const matrix = pageToBitmap(readPageFrame(pdfium, page), placement, (turns + api.FPDFPage_GetRotation(page)) & 3)
  heap.withFloats(matrix, (matrixPtr) =>
    eachAnnotation(pdfium, page, (annotation) => {
      if (isViewerKind(api.FPDFAnnot_GetSubtype(annotation)) || api.FPDFAnnot_GetFlags(annotation) & NOT_ON_SCREEN)
        return
      api.EPDF_RenderAnnotBitmap(bitmap, page, annotation, NORMAL_APPEARANCE, matrixPtr, RGBA_ORDER)
    }),
  )
  api.FPDFBitmap_Destroy(bitmap)
}

function pageToBitmap(frame: PageFrame, { x, y, width, height }: Placement, turns: number): Matrix {
  const isSideways = turns % 2 === 1
  const xScale = width / (isSideways ? frame.height : frame.width)
  const yScale = height / (isSideways ? frame.width : frame.height)
  // How the page's axes point in the bitmap, and where its top left corner lands.
  const [a, b, c, d, cornerX, cornerY] = [
    [xScale, 0, 0, -yScale, 0, 0],
    [0, yScale, xScale, 0, width, 0],
    [-xScale, 0, 0, yScale, width, height],
    [0, -yScale, -xScale, 0, 0, height],
  ][turns]
  return [a, b, c, d, x + cornerX - a * frame.left - c * frame.top, y + cornerY - b * frame.left - d * frame.top]
}
