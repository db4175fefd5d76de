/*
 * Asks the engine for the page count at each run, without caching.
 */
import type { Command } from '@engine/ExecuteContext'

export function getPageCount(): Command<number> {
  return ({ FPDF, docHandle }) => FPDF.getPageCount(docHandle)
}
