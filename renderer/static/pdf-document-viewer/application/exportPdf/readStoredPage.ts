import type { PDFPageProxy } from '@viewer/core/library/pdfLibrary'
import type { TormelTransport } from '@viewer/core/TormelTransport'
import type { StoredPage } from './prepareEngineAnnotations'

export async function readStoredPage({ pageNumber, view }: PDFPageProxy, engine: TormelTransport): Promise<StoredPage> {
  const index = pageNumber - 1
  const [x1, y1, x2, y2] = view
  return { index, view: [x1, y1, x2, y2], annotations: await engine.getPageAnnotations(index) }
}
