import type { DocumentInfoOperations } from '../EngineBindings'
import { entriesOf } from '../objects/PdfValue'
import { readLayers } from '../objects/readLayers'
import { SavedObjects } from '../objects/SavedObjects'
import type { Pdfium } from '../Pdfium'
import type { FileAccess } from './FileAccess'
import { SAVE_UNENCRYPTED, saveCopy } from './saveCopy'

/** What PDFium calls a form whose pages are made when it is opened. */
const DYNAMIC_FORM = 2

export function createDocumentInfoOperations(pdfium: Pdfium, files: FileAccess): DocumentInfoOperations {
  const { api, heap } = pdfium

  /** Lends a document's objects. PDFium has no call for them, but its copies are easy to read. Needs the whole file. */
  function withObjects<T>(doc: number, read: (objects: SavedObjects) => T): T {
    const { ptr, size } = files.checked(
      () => saveCopy(pdfium, doc, SAVE_UNENCRYPTED),
      (copy) => heap.free(copy.ptr),
    )
    try {
      return read(new SavedObjects(heap.HEAPU8.subarray(ptr, ptr + size)))
    } finally {
      heap.free(ptr)
    }
  }

  return {
    getPageSize: (doc, index, widthCell, heightCell) =>
      Boolean(api.FPDF_GetPageSizeByIndex(doc, index, widthCell, heightCell)),
    getPageMode: api.FPDFDoc_GetPageMode,
    getPageLabel: api.FPDF_GetPageLabel,
    getMetaText: api.FPDF_GetMetaText,
    getSignatureCount: api.FPDF_GetSignatureCount,
    getFileVersion: api.FPDF_GetFileVersion,
    getXfaCount: api.FPDF_GetXFAPacketCount,
    isPlaceholder: (doc) =>
      api.FPDF_GetFormType(doc) === DYNAMIC_FORM ||
      (api.FPDFDoc_GetAttachmentCount(doc) > 0 &&
        withObjects(doc, (objects) => 'Collection' in entriesOf(objects.resolve(objects.trailer.Root)))),
    getLayers: (doc, lengthCell) => heap.giveJson(doc ? withObjects(doc, readLayers) : [], lengthCell),
    getIndirectObject(doc, objectNumber) {
      const object = doc && withObjects(doc, (objects) => objects.get(objectNumber))
      return object ? heap.giveJson(object) : 0
    },
  }
}
