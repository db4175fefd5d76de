import type { Pdfium } from '../Pdfium'

/** The visible part of the unrotated page: its top left corner in PDF space (y up), and its size. */
export interface PageFrame {
  left: number
  top: number
  width: number
  height: number
}

export function readPageFrame({ api, heap }: Pdfium, page: number): PageFrame {
  api.FPDF_GetPageBoundingBox(page, heap.cell)
  const [left, top, right, bottom] = heap.floats(heap.cell, 4)
  return { left, top, width: right - left, height: top - bottom }
}
