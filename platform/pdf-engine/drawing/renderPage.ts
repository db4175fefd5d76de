import { isDrawnByViewer, VIEWER_KINDS } from '../annotations/annotationKinds'
import type { Pdfium } from '../Pdfium'
import { completeFields } from './completeFields'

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

/** Four bytes a pixel, the fourth left alone. Given alpha, PDFium blends a page's objects with the white paper too. */
const OPAQUE_FORMAT = 3
const RGBA_ORDER = 0x10
const NORMAL_APPEARANCE = 0
const ANNOTATION_FLAG = { hidden: 2, print: 4, noView: 32 }

/**
 * Draws the page on white, with the annotations that the viewer does not draw itself, form fields among them, or with
 * all that belong on paper. `isLayerShown` is asked about those that lie on a layer, by their object number: PDFium
 * draws them regardless.
 */
export function renderPage(
  pdfium: Pdfium,
  doc: number,
  page: number,
  target: Bitmap,
  placement: Placement,
  isLayerShown: (objectNumber: number) => boolean,
  forPaper = false,
) {
  const { api, heap } = pdfium
  const bitmap = api.FPDFBitmap_CreateEx(target.width, target.height, OPAQUE_FORMAT, target.ptr, target.width * 4)
  if (!bitmap) throw new Error(`A page cannot be drawn at ${target.width} × ${target.height} pixels`)
  heap.HEAPU8.fill(255, target.ptr, target.ptr + target.width * target.height * 4)
  const { x, y, width, height, turns } = placement
  api.FPDF_RenderPageBitmap(bitmap, page, x, y, width, height, turns, RGBA_ORDER)

  const isWanted = (annotation: number) =>
    (forPaper ? isOnPaper(pdfium, annotation) : isInScreenImage(pdfium, annotation)) &&
    (!api.FPDFAnnot_HasKey(annotation, 'OC') || isLayerShown(api.EPDFAnnot_GetObjectNumber(annotation)))

  const matrix = shownPageToBitmap(api.FPDF_GetPageWidthF(page), api.FPDF_GetPageHeightF(page), placement)
  const annotations = Array.from({ length: api.FPDFPage_GetAnnotCount(page) }, (_, index) =>
    api.FPDFPage_GetAnnot(page, index),
  )
  try {
    completeFields(pdfium, doc, page, annotations)
    for (const annotation of annotations.filter(isWanted)) {
      heap.withFloats(matrix, (matrixPtr) =>
        api.EPDF_RenderAnnotBitmap(bitmap, page, annotation, NORMAL_APPEARANCE, matrixPtr, RGBA_ORDER),
      )
    }
  } finally {
    for (const annotation of annotations) api.FPDFPage_CloseAnnot(annotation)
    api.FPDFBitmap_Destroy(bitmap)
  }
}

function isInScreenImage({ api }: Pdfium, annotation: number): boolean {
  const { hidden, noView } = ANNOTATION_FLAG
  return (
    !isDrawnByViewer(api.FPDFAnnot_GetSubtype(annotation)) && !(api.FPDFAnnot_GetFlags(annotation) & (hidden | noView))
  )
}

/**
 * Whether an annotation belongs on paper: it does if the screen shows it, or the file keeps it for paper, but not as a
 * comment's card. A missing Print flag alone keeps nothing off, although PDF has it so: the viewer's own marks get it
 * only when they are exported.
 */
function isOnPaper({ api }: Pdfium, annotation: number): boolean {
  const kind = api.FPDFAnnot_GetSubtype(annotation)
  const isReply = kind === VIEWER_KINDS.get('Text') && api.FPDFAnnot_HasKey(annotation, 'IRT')
  if (isReply || kind === VIEWER_KINDS.get('Popup')) return false
  const { hidden, noView, print } = ANNOTATION_FLAG
  const flags = api.FPDFAnnot_GetFlags(annotation)
  return !(flags & hidden) && (!(flags & noView) || (flags & print) !== 0)
}

/** Leads from points of the page as it is shown (after its own rotation, origin top left) to pixels. */
function shownPageToBitmap(pageWidth: number, pageHeight: number, { x, y, width, height, turns }: Placement): number[] {
  return [
    [width / pageWidth, 0, 0, height / pageHeight, x, y],
    [0, height / pageWidth, -width / pageHeight, 0, x + width, y],
    [-width / pageWidth, 0, 0, -height / pageHeight, x + width, y + height],
    [0, -height / pageWidth, width / pageHeight, 0, x, y + height],
  ][turns & 3]
}
