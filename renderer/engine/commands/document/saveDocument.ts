import type { Command } from '@engine/ExecuteContext'
import { takeAnswer } from '../memory'

export function saveDocument(): Command<Uint8Array<ArrayBuffer>> {
  return ({ module, FPDF, docHandle }) =>
    takeAnswer(
      module,
      (cell) => FPDF.saveDocument(docHandle, cell, false),
      (ptr, length) => {
        // An empty file would be offered for download as if it were the document.
        if (length === 0) throw new Error('The engine could not save the document')
        return module.HEAPU8.slice(ptr, ptr + length)
      },
    )
}
