import type { Command } from '@engine/ExecuteContext'
import { readSizedUtf16 } from '../memory'

/** One text a page, empty for a page without a label. */
export function getPageLabels(): Command<string[]> {
  return ({ module, FPDF, docHandle }) =>
    Array.from({ length: FPDF.getPageCount(docHandle) }, (_, page) =>
      readSizedUtf16(module, (buffer, size) => FPDF.getPageLabel(docHandle, page, buffer, size)),
    )
}
