import type { FileAccess } from '../documents/FileAccess'
import type { OpenPages } from '../documents/OpenPages'
import { readPageFrame } from '../documents/readPageFrame'
import type { DrawOperations } from '../EngineBindings'
import type { Pdfium } from '../Pdfium'
import type { LayeredCopies } from './LayeredCopies'
import { type Bitmap, type Placement, renderPage } from './renderPage'

/** Set in every colour value, so that black differs from "no colour". */
const HAS_COLOR = 0x1000000

export function createDrawOperations(
  pdfium: Pdfium,
  files: FileAccess,
  pages: OpenPages,
  copies: LayeredCopies,
): DrawOperations {
  const { api, heap } = pdfium

  /** Draws a page with the layers as the document has them. */
  function draw(page: number, target: Bitmap, placement: Placement, forPaper?: boolean) {
    const { doc } = pages.placeOf(page)
    const isShown = (objectNumber: number) => copies.isShown(doc, objectNumber)
    files.checked(() => renderPage(pdfium, doc, page, target, placement, isShown, forPaper))
  }

  return {
    drawPage: (page, width, height, turns, _watermark, ptr, forPaper) =>
      draw(page, { ptr, width, height }, { x: 0, y: 0, width, height, turns }, forPaper),
    drawPageWithLayers(doc, index, width, height, turns, layersPtr, layersSize, _watermark, ptr, forPaper) {
      const choice = heap.text(layersPtr, layersSize)
      const copy = copies.open(doc, choice)
      const page = api.FPDF_LoadPage(copy, index)
      if (!page) throw new Error(`page is not found at index ${index}`)
      try {
        const isShown = (objectNumber: number) => copies.isShown(doc, objectNumber, choice)
        renderPage(pdfium, copy, page, { ptr, width, height }, { x: 0, y: 0, width, height, turns }, isShown, forPaper)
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
        draw(page, { ptr, width: 1, height: 1 }, placement)
        const [red, green, blue] = heap.HEAPU8.subarray(ptr, ptr + 3)
        return HAS_COLOR | (red << 16) | (green << 8) | blue
      })
    },
    colorToJson: (value) =>
      value & HAS_COLOR ? heap.giveJson({ color: [(value >> 16) & 255, (value >> 8) & 255, value & 255] }) : 0,
  }
}
