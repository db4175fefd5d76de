import type { FileAccess } from '../documents/FileAccess'
import { readPageFrame } from '../documents/readPageFrame'
import type { DrawOperations } from '../EngineBindings'
import type { Pdfium } from '../Pdfium'
import { applyLayers } from './applyLayers'
import { renderPage } from './renderPage'

/** Set in every colour value, so that black differs from "no colour". */
const HAS_COLOR = 0x1000000

export function createDrawOperations(pdfium: Pdfium, files: FileAccess): DrawOperations {
  const { api, heap } = pdfium

  const drawPage: DrawOperations['drawPage'] = (page, width, height, turns, _watermark, ptr) =>
    files.checked(() => renderPage(pdfium, page, { ptr, width, height }, { x: 0, y: 0, width, height, turns }))

  return {
    drawPage,
    drawPageWithLayers(doc, index, width, height, turns, layersPtr, layersSize, watermark, out) {
      const layers = JSON.parse(heap.text(layersPtr, layersSize))
      // A copy of the page, since switching layers changes its objects.
      const page = files.checked(() => api.FPDF_LoadPage(doc, index), api.FPDF_ClosePage)
      if (!page) throw new Error(`page is not found at index ${index}`)
      try {
        applyLayers(pdfium, page, layers)
        drawPage(page, width, height, turns, watermark, out)
      } finally {
        api.FPDF_ClosePage(page)
      }
    },
    getColorAtPoint(page, x, y) {
      const { width, height } = readPageFrame(pdfium, page)
      if (!(x >= 0 && x < width && y >= 0 && y < height)) return 0
      const turns = (4 - api.FPDFPage_GetRotation(page)) % 4
      const placement = {
        x: -Math.floor(x),
        y: -Math.floor(y),
        width: Math.ceil(width),
        height: Math.ceil(height),
        turns,
      }
      return heap.withBlock(4, (ptr) => {
        files.checked(() => renderPage(pdfium, page, { ptr, width: 1, height: 1 }, placement))
        const [red, green, blue] = heap.HEAPU8.subarray(ptr, ptr + 3)
        return HAS_COLOR | (red << 16) | (green << 8) | blue
      })
    },
    colorToJson: (value) =>
      value & HAS_COLOR ? heap.giveJson({ color: [(value >> 16) & 255, (value >> 8) & 255, value & 255] }) : 0,
  }
}
