import type { Pdfium } from '../Pdfium'

export const SAVE_AS_IT_IS = 0
export const SAVE_UNENCRYPTED = 4

/** Writes the whole document anew into a block, which the caller frees. */
export function saveCopy({ api, heap }: Pdfium, doc: number, flags: number): { ptr: number; size: number } {
  const writer = api.PDFiumExt_OpenFileWriter()
  try {
    if (!api.FPDF_SaveAsCopy(doc, writer, flags)) throw new Error('The document could not be saved')
    const size = api.PDFiumExt_GetFileWriterSize(writer)
    const ptr = heap.malloc(size)
    api.PDFiumExt_GetFileWriterData(writer, ptr, size)
    return { ptr, size }
  } finally {
    api.PDFiumExt_CloseFileWriter(writer)
  }
}
