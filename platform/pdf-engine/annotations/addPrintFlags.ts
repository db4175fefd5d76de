import type { Pdfium } from '../Pdfium'
import { isViewerId } from './annotationKinds'

const FLAG = { hidden: 2, print: 4, noView: 32 }

/**
 * Flags the viewer's marks so that other programs print them too, also those that an earlier export left without it.
 * No page is loaded for that: in a long document it would take longer than the rest of an export.
 */
export function addPrintFlags(pdfium: Pdfium, doc: number): void {
  const { api } = pdfium
  for (let page = 0; page < api.FPDF_GetPageCount(doc); page++) {
    const count = api.EPDFPage_GetAnnotCountRaw(doc, page)
    for (let index = 0; index < count; index++) {
      const annotation = api.EPDFPage_GetAnnotRaw(doc, page, index)
      if (!annotation) continue
      const flags = api.FPDFAnnot_GetFlags(annotation)
      if (isUnprinted(pdfium, annotation, flags)) api.FPDFAnnot_SetFlags(annotation, flags | FLAG.print)
      api.FPDFPage_CloseAnnot(annotation)
    }
  }
}

/**
 * Whether other programs would leave a mark of the viewer's off the paper, for want of the Print flag. Comments' cards
 * and replies don't belong there, nor does what is hidden. The marks of others have the flags that their authors chose.
 */
function isUnprinted({ api, heap }: Pdfium, annotation: number, flags: number): boolean {
  if (flags & (FLAG.hidden | FLAG.print | FLAG.noView) || api.FPDFAnnot_HasKey(annotation, 'IRT')) return false
  const text = (key: string) => heap.ask((ptr, size) => api.FPDFAnnot_GetStringValue(annotation, key, ptr, size))
  return isViewerId(text('NM')) && text('Subtype') !== 'Popup'
}
