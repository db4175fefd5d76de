import type { EngineViewerApp } from './EngineViewerApp'
import { isSharedMemorySupported } from './isSharedMemorySupported'
import { DocumentLoadingTask } from './library/DocumentLoadingTask'
import type { DocumentParameters } from './library/DocumentParameters'
import { getCachedPassword } from './passwordCache'
import { createDocumentProxy } from './TormelDocumentProxy'
import { createPDFPageProxy } from './TormelPageProxy'

/** Opens a document in the PDF library and in the engine behind the application's current transport. */
export function openEngineDocument(app: EngineViewerApp, given: DocumentParameters): DocumentLoadingTask {
  const { AppOptions: options, tormelTransport: transport } = app
  const context = { app, transport, renderEngine: options.get('renderEngine') }
  const parameters: DocumentParameters = {
    rangeChunkSize: options.get('rangeChunkSize'),
    ...given,
    createPDFPageProxy: (page) => createPDFPageProxy(context, page),
  }
  if (options.get('disableStream') && options.get('useHeadForStreamRequest')) parameters.streamHttpMethod = 'HEAD'
  if (given.url && options.get('enableCachePassword')) parameters.password ||= getCachedPassword(given.url)
  if (transport) {
    parameters.createDocumentProxy = (document, task) => createDocumentProxy(transport, document, task)
    // the engine cannot wait for the page thread without shared memory, so its worker loads for both
    if (!isSharedMemorySupported())
      parameters.readRange = async (range) => new Uint8Array(await transport.getRange(range))
  }

  // the images are keyed by page and size only: the previous document's would be shown for this one
  app.imageCache.clear()
  const task = new DocumentLoadingTask(parameters)
  if (transport) transport.loadingTask = task
  return task
}
