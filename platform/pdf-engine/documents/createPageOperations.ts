import type { PageOperations } from '../EngineBindings'
import type { Pdfium } from '../Pdfium'
import type { OpenPages } from './OpenPages'
import { readPageFrame } from './readPageFrame'

/** PDFium gives this control character in place of the hyphen of a word that is broken over two lines. */
const LINE_END_HYPHEN = 0x02
const HYPHEN = 0x2d

export function createPageOperations(pdfium: Pdfium, pages: OpenPages): PageOperations {
  const { api, heap } = pdfium
  const pageOfText = new Map<number, number>()

  return {
    loadPage: (doc, index) => pages.open(doc, index),
    closePage: (page) => pages.close(page),
    loadTextPage(page) {
      const textPage = api.FPDFText_LoadPage(page)
      if (textPage) pageOfText.set(textPage, pages.retain(page))
      return textPage
    },
    closeTextPage(textPage) {
      const page = pageOfText.get(textPage)
      if (!page) return
      pageOfText.delete(textPage)
      api.FPDFText_ClosePage(textPage)
      pages.close(page)
    },
    getPageBox(page, boxCell) {
      if (!page) return false
      const { width, height } = readPageFrame(pdfium, page)
      heap.HEAPF32.set([0, height, width, 0], boxCell / 4)
      return true
    },
    getPageWidth: api.FPDF_GetPageWidthF,
    getPageHeight: api.FPDF_GetPageHeightF,
    getPageRotationCode: api.FPDFPage_GetRotation,
    getPageRotation: (page) => api.FPDFPage_GetRotation(page) * 90,
    getCharBox: api.FPDFText_GetCharBox,
    getBoundedText(textPage, x1, y1, x2, y2, buffer, size) {
      const [left, top, right, bottom] = [Math.min(x1, x2), Math.max(y1, y2), Math.max(x1, x2), Math.min(y1, y2)]
      const count = api.FPDFText_GetBoundedText(textPage, left, top, right, bottom, buffer, size)
      if (buffer && size > 0) {
        const units = new Uint16Array(heap.HEAPU8.buffer, buffer, count)
        units.set(units.map((unit) => (unit === LINE_END_HYPHEN ? HYPHEN : unit)))
      }
      return count
    },
  }
}
