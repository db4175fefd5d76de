import type { ElementBlockInfo } from '@engine/ElementBlockInfo'
import type { EngineViewerApp } from './EngineViewerApp'
import type { PageView } from './library/PageView'
import { TormelDocumentProxy } from './TormelDocumentProxy'
import { TormelPageProxy } from './TormelPageProxy'
import type { TormelTransport } from './TormelTransport'
import type { ViewerApplication } from './ViewerApplication/ViewerApplication'

/** A viewer with the list of its page views. */
interface PagedViewer extends ViewerApplication {
  readonly pages: readonly PageView[]
}

export function requireEngine({ tormelTransport }: EngineViewerApp): TormelTransport {
  if (!tormelTransport) throw new Error('This viewer has no engine to ask')
  return tormelTransport
}

/** Asked of the document: a page view has its page only once it has been in sight. */
export async function requireEnginePage(app: ViewerApplication, pageNumber: number): Promise<TormelPageProxy> {
  const page = app.pdfDocument instanceof TormelDocumentProxy && (await app.pdfDocument.loadPage(pageNumber))
  if (!(page instanceof TormelPageProxy)) throw new Error('This viewer has no document open in the engine')
  return page
}

/** A page's view with its page. Until it has been in sight it has none, and the size of the document's first. */
export async function requirePageView(app: PagedViewer, pageNumber: number): Promise<PageView> {
  const view = app.pages[pageNumber - 1]
  if (!view) throw new Error(`The document has no page ${pageNumber}`)
  const page = await requireEnginePage(app, pageNumber)
  if (!view.pdfPage) view.setPdfPage(page)
  return view
}

/** The element blocks that the host has set for a page; none for a page that the document lacks. */
export async function readBlocks(app: EngineViewerApp, pageIndex: number): Promise<ElementBlockInfo[]> {
  const engine = requireEngine(app)
  return app.pages[pageIndex] ? engine.getElementBlockInfos(pageIndex) : []
}
