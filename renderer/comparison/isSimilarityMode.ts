import type { CompareMode } from './PdfCompareProps'

/** A repeat check: it looks for what the documents have in common, not for what differs. */
export function isSimilarityMode(mode: CompareMode): boolean {
  return mode === 'PDF_SIMILARITY' || mode === 'HTML_PDF_SIMILARITY'
}
