import { ViewHistory } from '../library/chrome/ViewHistory'
import type { DocumentLoadingTask } from '../library/DocumentLoadingTask'
import {
  getPdfFilenameFromUrl,
  InvalidPDFException,
  PasswordResponses,
  type PDFDocumentProxy,
  ResponseException,
} from '../library/pdfLibrary'
import type { PDFViewer } from '../library/viewerComponents'
import type { OpenAction } from './chooseInitialView'
import { showInitialView } from './initialView'
import { buildLoadingParameters, type DocumentFile, describeFile, type OpenArguments } from './loadingParameters'
import type { ViewerApplication } from './ViewerApplication'

export async function openDocument(app: ViewerApplication, file: DocumentFile, args?: OpenArguments) {
  let requestNumber = ++app._requestCount
  await app.initializedPromise
  if (requestNumber !== app._requestCount) return
  if (app.pdfLoadingTask && !app._pendingClose) {
    app._pendingClose = app.close().finally(() => {
      app._pendingClose = null
    })
    // Only a closing that the host asks for calls this opening off.
    requestNumber = app._requestCount
  }
  await app._pendingClose
  if (requestNumber !== app._requestCount || app.lifetime.aborted) return

  app._documentLifetime.abort()
  app._documentLifetime = new AbortController()
  const { signal } = app._documentLifetime
  setAddress(app, file)
  app.errorBar?.hide()
  app.loadingBar.show(Number.NaN)
  try {
    const task = await app.getDocument(buildLoadingParameters(app.AppOptions, app._assetsUrl, file, args))
    // Its outcome is of no interest once it has been overtaken or closed.
    task.promise.catch(() => {})
    if (signal.aborted) return await task.destroy()
    app.pdfLoadingTask = task
    followLoadingTask(app, task)
    const pdfDocument = await task.promise
    if (!signal.aborted) app.load(pdfDocument)
  } catch (reason) {
    if (signal.aborted) return
    reportLoadingError(app, reason)
    throw reason
  }
}

function setAddress(app: ViewerApplication, file: DocumentFile) {
  const { url = '', originalUrl = url } = describeFile(file)
  app.url = originalUrl
  app.baseUrl = originalUrl.split('#')[0]
  app._downloadUrl = url.split('#')[0]
  app.setTitle(getPdfFilenameFromUrl(originalUrl))
}

function followLoadingTask(app: ViewerApplication, task: DocumentLoadingTask) {
  const { signal } = app._documentLifetime
  task.onPassword = async (answer, reason) => {
    const password = await app.passwordPrompt?.ask(reason === PasswordResponses.INCORRECT_PASSWORD)
    if (!signal.aborted) answer(password ?? new Error('The password prompt was cancelled'))
  }
  task.onProgress = ({ loaded, total }) => {
    if (!signal.aborted && !app.pdfDocument) app.loadingBar.show(total ? (100 * loaded) / total : Number.NaN)
  }
  task.onError = (reason) => {
    if (!signal.aborted) reportLoadingError(app, reason)
  }
}

function findErrorTextId(reason: unknown) {
  if (reason instanceof InvalidPDFException) return 'invalid_file_error'
  if (reason instanceof ResponseException) return reason.missing ? 'missing_file_error' : 'unexpected_response_error'
  // The library does not export this class.
  if (reason instanceof Error && reason.name === 'PasswordException') return 'password_required_error'
  return 'loading_error'
}

function reportLoadingError(app: ViewerApplication, reason: unknown) {
  const message = app.l10n.format(findErrorTextId(reason))
  app._unblockDocumentLoadEvent()
  app.loadingBar.hide()
  app._otherError(message, reason)
  app.eventBus.dispatch('documenterror', { source: app, message, reason })
}

/** Sets up the views for an opened document. Returns at once; "documentinit" tells that the view stands. */
export function loadDocument(app: ViewerApplication, pdfDocument: PDFDocumentProxy) {
  const { pdfViewer } = app
  if (!pdfViewer) return
  const { signal } = app._documentLifetime
  app.pdfDocument = pdfDocument
  const absent = () => null
  const pageLayout = pdfDocument.getPageLayout().catch(absent)
  const pageMode = pdfDocument.getPageMode().catch(absent)
  const openAction: Promise<OpenAction | null> = pdfDocument
    .getOpenAction()
    .then((action) => action && Object.fromEntries(action), absent)

  app.toolbar?.setPagesCount(pdfDocument.numPages, false)
  app.secondaryToolbar?.setPagesCount(pdfDocument.numPages)
  app.pdfLinkService?.setDocument(pdfDocument, null)
  app.pdfDocumentProperties?.setDocument(pdfDocument, app.url)
  pdfViewer.setDocument(pdfDocument)
  app.pdfThumbnailViewer?.setDocument(pdfDocument)
  app.store = new ViewHistory(pdfDocument.fingerprints[0] ?? app.url)
  const { firstPagePromise, onePageRendered, pagesPromise } = pdfViewer

  /** Runs a step once `ready` has resolved, unless the document is closed by then. Its failure does not stop the others. */
  const after = (ready: Promise<unknown> | null, step: () => unknown) =>
    Promise.resolve(ready)
      .then(() => (signal.aborted ? undefined : step()))
      .catch((error) => {
        if (!signal.aborted) console.error('A step of showing the document failed', error)
      })

  after(firstPagePromise, () => {
    app.loadingBar.setWidth(app.appConfig.viewerContainer)
    app.loadingBar.hide()
    app._initializeAnnotationStorageCallbacks(pdfDocument)
    return showInitialView(app, pdfDocument, { pageLayout, pageMode, openAction, pagesPromise })
  })
  after(onePageRendered, () => fillSidebar(app, pdfViewer, pdfDocument))
  after(onePageRendered, () => app.l10n.translate(app.appConfig.viewerContainer))
  pagesPromise.then(
    () => app._unblockDocumentLoadEvent(),
    (reason: unknown) => {
      if (!signal.aborted) reportLoadingError(app, reason)
    },
  )
  after(onePageRendered, () => app._initializeAutoPrint(pdfDocument, openAction))
  after(null, () => watchDownload(app, pdfDocument))
  after(null, () => app._initializePageLabels(pdfDocument))
  after(null, () => app._initializeMetadata(pdfDocument))
}

async function watchDownload(app: ViewerApplication, pdfDocument: PDFDocumentProxy) {
  const { length } = await pdfDocument.getDownloadInfo()
  if (pdfDocument !== app.pdfDocument) return
  app._contentLength = length
  app.downloadComplete = true
  app.eventBus.dispatch('documentloaded', { source: app })
}

function fillSidebar(app: ViewerApplication, pdfViewer: PDFViewer, pdfDocument: PDFDocumentProxy) {
  const show = async <Content>(request: Promise<Content>, render: (content: Content) => void) => {
    const content = await request
    if (pdfDocument === app.pdfDocument) render(content)
  }
  return Promise.all([
    show(pdfDocument.getOutline(), (outline) => app.pdfOutlineViewer?.render(outline, pdfDocument)),
    show(pdfDocument.getAttachments(), (attachments) => app.pdfAttachmentViewer?.render(attachments)),
    show(pdfViewer.optionalContentConfigPromise, (layers) => app.pdfLayerViewer?.render(layers, pdfDocument)),
  ])
}

/** Brings the viewer back to its state without a document. Components and bindings stay. */
export async function closeDocument(app: ViewerApplication) {
  app._requestCount += 1
  app._unblockDocumentLoadEvent()
  app._hideViewBookmark()
  app.appConfig.errorWrapper.container.hidden = true
  app.loadingBar.hide()
  const task = app.pdfLoadingTask
  if (app._annotationStorageModified && app.pdfDocument?.annotationStorage.size) {
    // Closing goes on whatever becomes of the form data.
    await app.save().catch(() => {})
  }
  // even where there is no task yet: an `open` may be waiting for one
  app._documentLifetime.abort()
  if (!task || task !== app.pdfLoadingTask) return

  app.afterPrint()
  app.overlayManager?.cancel()
  app.store?.flush()
  const taskDestroyed = task.destroy()
  app.pdfLoadingTask = null
  if (app.pdfDocument) detachDocument(app)
  resetDocumentFields(app)
  const scriptsEnded = app.pdfScriptingManager?.destroyPromise
  app.pdfRenderingQueue?.cancelIdle()
  const { pdfSidebar, pdfOutlineViewer, pdfAttachmentViewer, pdfLayerViewer, pdfHistory, findBar } = app
  for (const view of [pdfSidebar, pdfOutlineViewer, pdfAttachmentViewer, pdfLayerViewer, pdfHistory, findBar])
    view?.reset()
  app.toolbar?.reset()
  app.secondaryToolbar?.reset()
  await Promise.all([taskDestroyed, scriptsEnded])
}

/** The library's page viewer takes null to let go of its document, although it does not declare so. */
interface DocumentHolder {
  setDocument(pdfDocument: PDFDocumentProxy | null): void
}

function detachDocument(app: ViewerApplication) {
  app.pdfDocument = null
  const holders: (DocumentHolder | null)[] = [
    app.pdfThumbnailViewer,
    app.pdfViewer,
    app.pdfLinkService,
    app.pdfDocumentProperties,
  ]
  for (const holder of holders) holder?.setDocument(null)
}

function resetDocumentFields(app: ViewerApplication) {
  if (app.pdfLinkService) app.pdfLinkService.externalLinkEnabled = true
  app._fellback = false
  app.isInitialViewSet = false
  app.downloadComplete = false
  app._saveInProgress = false
  app._annotationStorageModified = false
  app.store = null
  app.documentInfo = null
  app.metadata = null
  app._contentDispositionFilename = null
  app._contentLength = null
  app.url = ''
  app.baseUrl = ''
  app._downloadUrl = ''
}
