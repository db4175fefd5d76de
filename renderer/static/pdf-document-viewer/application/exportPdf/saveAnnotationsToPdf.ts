import { DocumentLoadingTask } from '@viewer/core/library/DocumentLoadingTask'
import { startEngineTransport } from '@viewer/core/startEngineTransport'
import { range } from 'lodash-es'
import type { PdfViewerApp } from '../PdfViewerApp'
import { applyMarks } from './applyMarks'
import type { Marks } from './collectMarks'
import { readStoredPage } from './readStoredPage'

/**
 * Gives the open document with the marks written into it.
 *
 * The writing is done by an engine of its own on a copy. In the viewer's engine it would last: a page drawn later
 * would read the exported annotations as the document's, and the next export would start from this one's result.
 */
export async function saveAnnotationsToPdf(app: PdfViewerApp, marks: Marks): Promise<Uint8Array<ArrayBuffer>> {
  const { AppOptions: options, pdfDocument, pdfLoadingTask } = app
  if (!pdfDocument) throw new Error('There is no document to export')
  // Asked now: from the first wait on, the viewer may show another document.
  const { numPages } = pdfDocument
  const data = await pdfDocument.getData()
  app.lifetime.throwIfAborted()
  const engine = startEngineTransport(options)
  if (!engine) throw new Error('Annotations can be exported only with the engine')

  const workerSrc = options.get('workerSrc')
  const copy = new DocumentLoadingTask({ data, workerSrc, password: pdfLoadingTask?.password, verbosity: 0 })
  engine.loadingTask = copy
  const readPage = async (pageNumber: number) => readStoredPage(await (await copy.promise).getPage(pageNumber), engine)

  try {
    // A host may have stored a record for a page that the document lacks. It is shown nowhere, and so not exported.
    const pageNumbers = range(1, numPages + 1)
    const records = marks.records.filter(({ pageNumber }) => pageNumbers.includes(pageNumber))
    const touched = new Set([
      ...records.map(({ pageNumber }) => pageNumber),
      ...marks.replaced.values(),
      ...marks.shared.keys(),
    ])
    // What was deleted before its page was drawn may be on any.
    const isTouched = (pageNumber: number) => touched.has(pageNumber) || touched.has(undefined)
    const pages = await Promise.all(pageNumbers.filter(isTouched).map(readPage))
    const annotations = applyMarks(app, { ...marks, records }, pages)
    if (!(await engine.setAnnotations(JSON.stringify(annotations)))) {
      throw new Error('The annotations could not be written into the document')
    }
    await engine.addPrintFlags()
    return await engine.saveDocument()
  } finally {
    await Promise.all([engine.destroyLibrary(), copy.destroy()])
  }
}
