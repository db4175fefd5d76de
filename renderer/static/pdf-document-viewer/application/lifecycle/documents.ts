import type { DocumentLoadingTask } from '@viewer/core/library/DocumentLoadingTask'
import type { DocumentParameters } from '@viewer/core/library/DocumentParameters'
import { openEngineDocument } from '@viewer/core/openEngineDocument'
import { startEngineTransport } from '@viewer/core/startEngineTransport'
import { routeWidgetEvents } from '../drawnWidgets/routeWidgetEvents'
import { notifyExtensions } from '../extensions/extensionHooks'
import type { PdfViewerApp } from '../PdfViewerApp'

/** Tells that the viewer has not started, for lack of its workers' scripts, say, and so will never show a document. */
export function reportStartFailure(app: PdfViewerApp, reason: unknown): void {
  if (app.destroyed) return
  console.error('The viewer could not be started', reason)
  app.eventBus.dispatch('documenterror', { source: app, message: app.l10n.format('loading_error'), reason })
}

/** Every document has an engine of its own, unless the PDF library is to draw alone. */
export function prepareTormelWorker(app: PdfViewerApp): void {
  void app.tormelTransport?.destroyLibrary()
  app.tormelTransport = startEngineTransport(app.AppOptions)
}

/** Forgets what belonged to the last document. Custom types, operations and extensions stay. */
export function prepareNextDocument(app: PdfViewerApp): void {
  prepareTormelWorker(app)
  app.UIManager.reset()
  routeWidgetEvents(app)
  discardAnnotations(app)
  app.widgetMenu?.reset()
}

/**
 * Ends the elements, which may hold components and listeners beside their nodes. The registry is emptied first, so
 * that nobody takes this for annotations being deleted.
 */
export function discardAnnotations(app: PdfViewerApp): void {
  const elements = app.filterAnnotation()
  app.annotationManager.reset()
  app.removedAnnotations.clear()
  for (const element of elements) element.destroy()
}

export function startLoading(app: PdfViewerApp, parameters: DocumentParameters): DocumentLoadingTask {
  const task = openEngineDocument(app, parameters)
  // The caller chose the chunk size for the first document only.
  if (app.tormelTransport) delete app.AppOptions.userOptions.rangeChunkSize
  return task
}

export async function closeDocument(app: PdfViewerApp, closeViews: () => Promise<void>): Promise<void> {
  app.reset()
  notifyExtensions(app.extensionsMap.values(), (extension) => extension.onDocClosed?.())
  app.sidebarManager.reset(!app.destroyed)
  // Together: pages that went on drawing while the engine ends would report its end as their failure.
  await Promise.all([closeViews(), app.tormelTransport?.destroyLibrary()])
  app.imageCache.clear()
}
