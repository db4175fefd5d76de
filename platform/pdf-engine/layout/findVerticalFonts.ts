import type { Pdfium } from '../Pdfium'

/** PDFium does not tell a font's writing mode. It shows where one text object advances across its own baseline. */
export function findVerticalFonts({ raw, heap }: Pdfium, textPage: number): Set<number> {
  const { cell } = heap
  const fonts = new Set<number>()
  const count = raw.FPDFText_CountChars(textPage)
  let [before, examined] = [0, 0]
  for (let index = 0; index < count; index++) {
    const object = raw.FPDFText_GetTextObject(textPage, index)
    const goesOn = object === before
    before = object
    if (!goesOn || object === examined) continue
    if (raw.FPDFText_IsGenerated(textPage, index) || raw.FPDFText_IsGenerated(textPage, index - 1)) continue
    examined = object
    raw.FPDFText_GetCharOrigin(textPage, index - 1, cell, cell + 8)
    raw.FPDFText_GetCharOrigin(textPage, index, cell + 16, cell + 24)
    raw.FPDFText_GetMatrix(textPage, index, cell + 32)
    const [x1, y1, x2, y2] = heap.HEAPF64.subarray(cell / 8, cell / 8 + 4)
    const [a, b] = heap.floats(cell + 32, 2)
    const along = (x2 - x1) * a + (y2 - y1) * b
    const across = (y2 - y1) * a - (x2 - x1) * b
    if (Math.abs(across) > Math.abs(along) + Math.hypot(a, b)) fonts.add(raw.FPDFTextObj_GetFont(object))
  }
  return fonts
}
