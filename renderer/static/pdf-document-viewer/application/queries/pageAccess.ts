import type { ElementBlockInfo } from '@engine/ElementBlockInfo'
import { TormelDocumentProxy } from '@viewer/core/TormelDocumentProxy'
import { TormelPageProxy } from '@viewer/core/TormelPageProxy'
import type { TormelTransport } from '@viewer/core/TormelTransport'
import type { PdfViewerApp } from '../PdfViewerApp'

export function requireEngine({ tormelTransport }: PdfViewerApp): TormelTransport {
  if (!tormelTransport) throw new Error('This viewer has no engine to ask')
  return tormelTransport
}

/** Asked of the document: a page view has its page only once it has been in sight. */
export async function requireEnginePage(app: PdfViewerApp, pageNumber: number): Promise<TormelPageProxy> {
  const page = app.pdfDocument instanceof TormelDocumentProxy && (await app.pdfDocument.loadPage(pageNumber))
  if (!(page instanceof TormelPageProxy)) throw new Error('This viewer has no document open in the engine')
  return page
}

/** The element blocks that the host has set for a page; none for a page that the document lacks. */
export async function readBlocks(app: PdfViewerApp, pageIndex: number): Promise<ElementBlockInfo[]> {
  const engine = requireEngine(app)
  return app.pages[pageIndex] ? engine.getElementBlockInfos(pageIndex) : []
}
