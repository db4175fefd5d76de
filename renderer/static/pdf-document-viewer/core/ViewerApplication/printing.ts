import { printServiceFactory } from '../library/chrome/printServiceFactory'
import type { PDFDocumentProxy } from '../library/pdfLibrary'
import type { PDFPageView, PDFViewer } from '../library/viewerComponents'
import type { OpenAction } from './chooseInitialView'
import type { ViewerApplication } from './ViewerApplication'

const AUTO_PRINT_SCRIPT = /\bprint\s*\(/

/** Pages are loaded only as they come into view, but the layout on paper needs the size of each. */
async function loadAllPages(pdfViewer: PDFViewer, pdfDocument: PDFDocumentProxy) {
  const pageViews: PDFPageView[] = Array.from({ length: pdfViewer.pagesCount }, (_, index) =>
    pdfViewer.getPageView(index),
  )
  await Promise.all(
    pageViews.map(async (pageView, index) => {
      const page = await pdfDocument.getPage(index + 1)
      if (!pageView.pdfPage) pageView.setPdfPage(page)
    }),
  )
}

/** The dialog shows from the start: the pages of a long document, or of a distant one, take a while to load. */
export async function triggerPrinting(app: ViewerApplication) {
  const { pdfViewer, pdfDocument, overlayManager } = app
  const dialog = app.appConfig.printServiceOverlay
  if (!pdfViewer || !pdfDocument || !overlayManager || app.printService || overlayManager.active === dialog) return
  const waiting = new AbortController()
  const stopWaiting = () => {
    waiting.abort()
    overlayManager.close(dialog)
  }
  overlayManager.open(dialog, stopWaiting)
  dialog.querySelector('button')?.addEventListener('click', stopWaiting, { signal: waiting.signal })
  try {
    await loadAllPages(pdfViewer, pdfDocument)
  } catch (reason) {
    if (!waiting.signal.aborted) app._otherError(app.l10n.format('printing_error'), reason)
    stopWaiting()
    return
  }
  if (waiting.signal.aborted) return
  stopWaiting()
  app.eventBus.dispatch('beforeprint', { source: app })
}

export function beforePrint(app: ViewerApplication) {
  const { pdfViewer, pdfDocument, appConfig, l10n } = app
  // The scripts are told, not waited for; the notice fails when they end meanwhile.
  app.pdfScriptingManager?.dispatchWillPrint().catch(() => {})
  if (app.printService) return
  if (!app.supportsPrinting || !printServiceFactory.instance) {
    app._otherError(l10n.format('printing_not_supported'))
    return
  }
  if (!pdfDocument || !pdfViewer?.pagesCount || !pdfViewer.pageViewsReady) {
    window.alert(l10n.format('printing_not_ready'))
    return
  }
  const printService = printServiceFactory.instance.createPrintService(
    pdfDocument,
    pdfViewer.getPagesOverview(),
    appConfig.printContainer,
    app.AppOptions.get('printResolution'),
    pdfViewer.optionalContentConfigPromise,
    l10n,
    appConfig.printServiceOverlay,
  )
  app.printService = printService
  app.forceRendering()
  printService
    .layout()
    .catch((reason) => app._otherError(l10n.format('printing_error'), reason))
    .finally(() => {
      if (printService === app.printService) app.eventBus.dispatch('afterprint', { source: app })
    })
  app.externalServices.reportTelemetry({ type: 'print' })
}

export function afterPrint(app: ViewerApplication) {
  if (!app.printService) return
  void app.pdfScriptingManager?.dispatchDidPrint()
  app.printService.destroy()
  app.printService = null
  app.forceRendering()
}

/** Starts printing when the document's open action, or one of its scripts that will not run, asks for it. */
export async function initializeAutoPrint(
  app: ViewerApplication,
  pdfDocument: PDFDocumentProxy,
  openActionPromise: Promise<OpenAction | null>,
) {
  const [openAction, actions] = await Promise.all([
    openActionPromise,
    app.pdfViewer?.enableScripting ? null : pdfDocument.getJSActions(),
  ])
  if (pdfDocument !== app.pdfDocument) return
  const scripts: string[] = [...(actions?.values() ?? [])].flat().filter(Boolean)
  if (scripts.length > 0) app.fallback('javaScript')
  if (openAction?.action === 'Print' || scripts.some((script) => AUTO_PRINT_SCRIPT.test(script)))
    await app.triggerPrinting()
}
