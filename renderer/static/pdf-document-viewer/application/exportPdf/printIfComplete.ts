import type { PdfViewerApp } from '../PdfViewerApp'
import { collectMarks } from './collectMarks'

/**
 * Prints, or tells the user why not: without the engine the PDF library prints the file's own annotations, but nothing
 * can add the viewer's. Paper that lacks them would pass for complete.
 */
export async function printIfComplete(app: PdfViewerApp, print: () => Promise<void>): Promise<void> {
  const isComplete = !app.useDefaultRenderEngine || collectMarks(app).records.length === 0
  if (isComplete) await print()
  else app._otherError(app.l10n.format('printing_error'), new Error('Annotations can be printed only with the engine'))
}
