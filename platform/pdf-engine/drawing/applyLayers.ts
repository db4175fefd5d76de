import { pageObjects } from '../documents/pageObjects'
import type { Layer } from '../EngineBindings'
import type { Pdfium } from '../Pdfium'

/** Shows and hides a page's objects by layer, for good. PDFium tells a mark's layer by name only. */
export function applyLayers(pdfium: Pdfium, page: number, layers: readonly Layer[]) {
  const { api, heap } = pdfium
  const visibility = new Map(layers.map(({ name, visible }) => [name, visible]))
  const markText = (getter: (buffer: number, size: number, sizeCell: number) => boolean) =>
    heap.ask((buffer, size) => (getter(buffer, size, heap.cell) ? heap.int(heap.cell) : 0))

  const shown: { object: number; mark: number }[] = []
  for (const { handle: object } of pageObjects(pdfium, page)) {
    for (let index = api.FPDFPageObj_CountMarks(object) - 1; index >= 0; index--) {
      const mark = api.FPDFPageObj_GetMark(object, index)
      if (markText((...out) => api.FPDFPageObjMark_GetName(mark, ...out)) !== 'OC') continue
      const visible = visibility.get(
        markText((...out) => api.FPDFPageObjMark_GetParamStringValue(mark, 'Name', ...out)),
      )
      if (visible === false) api.FPDFPageObj_SetIsActive(object, false)
      if (visible) shown.push({ object, mark })
    }
  }
  // Without its mark an object is drawn even where the document switches the layer off.
  for (const { object, mark } of shown) api.FPDFPageObj_RemoveMark(object, mark)
}
