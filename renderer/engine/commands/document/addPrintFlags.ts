import type { Command } from '@engine/ExecuteContext'

/** Has other programs print the viewer's marks, on all pages. */
export function addPrintFlags(): Command<void> {
  return ({ FPDF, docHandle }) => FPDF.addPrintFlags(docHandle)
}
