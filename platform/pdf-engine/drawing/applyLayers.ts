import { pageObjects } from '../documents/pageObjects'
import type { Layer } from '../EngineBindings'
import { decodeText } from '../objects/decodeText'
import type { Pdfium } from '../Pdfium'

/** Shows and hides a page's objects by layer, for good. PDFium tells a mark's layer by name only. */
export function applyLayers(pdfium: Pdfium, page: number, layers: readonly Layer[]) {
  const { api, heap } = pdfium
  const visibility = new Map<string | undefined, boolean>(layers.map(({ name, visible }) => [name, visible]))
  const layerOf = (mark: number) => {
    const { cell } = heap
    const kind = heap.ask((buffer, size) =>
      api.FPDFPageObjMark_GetName(mark, buffer, size, cell) ? heap.int(cell) : 0,
    )
    // As bytes: PDFium's getter for text takes every string for UTF-8.
    if (kind !== 'OC' || !api.FPDFPageObjMark_GetParamBlobValue(mark, 'Name', 0, 0, cell)) return undefined
    const size = heap.int(cell)
    return heap.withBlock(size, (buffer) => {
      api.FPDFPageObjMark_GetParamBlobValue(mark, 'Name', buffer, size, cell)
      return decodeText([...heap.HEAPU8.subarray(buffer, buffer + size)])
    })
  }

  const shown: { object: number; mark: number }[] = []
  for (const { handle: object } of pageObjects(pdfium, page)) {
    for (let index = api.FPDFPageObj_CountMarks(object) - 1; index >= 0; index--) {
      const mark = api.FPDFPageObj_GetMark(object, index)
      const visible = visibility.get(layerOf(mark))
      if (visible === false) api.FPDFPageObj_SetIsActive(object, false)
      if (visible) shown.push({ object, mark })
    }
  }
  // Without its mark an object is drawn even where the document switches the layer off.
  for (const { object, mark } of shown) api.FPDFPageObj_RemoveMark(object, mark)
}
