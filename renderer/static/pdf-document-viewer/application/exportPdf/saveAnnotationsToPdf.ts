import type { AnnotationData } from '@viewer/core/annotationRecords'
import { DocumentLoadingTask } from '@viewer/core/library/DocumentLoadingTask'
import { startEngineTransport } from '@viewer/core/startEngineTransport'
import type { PdfViewerApp } from '../PdfViewerApp'
import { findDeletedByPeers, type SharedPages } from './findDeletedByPeers'
import { prepareEngineAnnotations, type StoredPage } from './prepareEngineAnnotations'

/**
 * Gives the open document with the records written into it. `replaced` holds, by id, the page numbers of the
 * annotations for which the file's own version no longer counts. On the `shared` pages a collaboration's list counts too.
 *
 * The writing is done by an engine of its own on a copy. In the viewer's engine it would last: a page drawn later
 * would read the exported annotations as the document's, and the next export would start from this one's result.
 */
export async function saveAnnotationsToPdf(
  app: PdfViewerApp,
  records: readonly AnnotationData[],
  replaced: ReadonlyMap<string, number> = new Map(),
  shared: SharedPages = new Map(),
): Promise<Uint8Array<ArrayBuffer>> {
  const { AppOptions: options, pdfDocument, pdfLoadingTask } = app
  if (!pdfDocument) throw new Error('There is no document to export')
  const data = await pdfDocument.getData()
  app.lifetime.throwIfAborted()
  const engine = startEngineTransport(options)
  if (!engine) throw new Error('Annotations can be exported only with the engine')

  const workerSrc = options.get('workerSrc')
  const copy = new DocumentLoadingTask({ data, workerSrc, password: pdfLoadingTask?.password, verbosity: 0 })
  engine.loadingTask = copy
  const readPage = async (pageNumber: number): Promise<StoredPage> => {
    const index = pageNumber - 1
    const [x1, y1, x2, y2] = (await (await copy.promise).getPage(pageNumber)).view
    await engine.loadPage(index)
    return { index, view: [x1, y1, x2, y2], annotations: await engine.getPageAnnotations(index) }
  }

  try {
    // A host may have stored a record for a page that the document lacks. It is shown nowhere, and so not exported.
    const exists = (pageNumber: number) => app.pages[pageNumber - 1] !== undefined
    const shown = records.filter(({ pageNumber }) => exists(pageNumber))
    const pageNumbers = new Set([...shown.map(({ pageNumber }) => pageNumber), ...replaced.values(), ...shared.keys()])
    const pages = await Promise.all([...pageNumbers].filter(exists).map(readPage))
    const deleted = pages.flatMap((page) => findDeletedByPeers(app, shared, page))
    const annotations = prepareEngineAnnotations(shown, pages, new Set([...replaced.keys(), ...deleted]))
    if (!(await engine.setAnnotations(JSON.stringify(annotations)))) {
      throw new Error('The annotations could not be written into the document')
    }
    return await engine.saveDocument()
  } finally {
    await Promise.all([engine.destroyLibrary(), copy.destroy()])
  }
}
