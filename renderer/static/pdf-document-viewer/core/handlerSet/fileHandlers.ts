import type { GlobalAppOptions } from '../GlobalAppOptions'
import type { ViewerEvents } from '../library/ViewerEvents'
import type { DocumentFile } from '../ViewerApplication/loadingParameters'
import type { ViewerApplication } from '../ViewerApplication/ViewerApplication'

export type FileHandlers = ReturnType<typeof createFileHandlers>

/** Opening, saving and printing. */
export function createFileHandlers(app: ViewerApplication, options: GlobalAppOptions) {
  // `open` has shown the failure and announced it as "documenterror" by the time it rejects.
  const open = (file: DocumentFile) => app.open(file).catch(() => {})

  return {
    webViewerInitialized(): void {
      if (app.lifetime.aborted) return
      const { toolbar, secondaryToolbar } = app.appConfig
      for (const button of [toolbar.print, secondaryToolbar.printButton]) button.hidden = !app.supportsPrinting
      for (const button of [toolbar.presentationModeButton, secondaryToolbar.presentationModeButton]) {
        button.hidden = !app.supportsFullscreen
      }
      toolbar.viewFind.hidden = app.supportsIntegratedFind
      const url = options.get('defaultUrl')
      if (url) void open(url)
      else app._hideViewBookmark()
    },

    /** The field never enters the page, so there is nothing to remove and two viewers cannot take each other's. */
    webViewerOpenFile(): void {
      const fileInput = Object.assign(document.createElement('input'), { type: 'file', accept: '.pdf,application/pdf' })
      fileInput.dataset.id = app.appConfig.openFileInputName
      fileInput.addEventListener('change', () => app.eventBus.dispatch('fileinputchange', { source: app, fileInput }))
      fileInput.click()
    },

    webViewerFileInputChange({ fileInput }: ViewerEvents['fileinputchange']): void {
      const file = fileInput.files?.[0]
      if (!file || app.pdfViewer?.isInPresentationMode) return
      file.arrayBuffer().then(
        (bytes) => open({ data: new Uint8Array(bytes), originalUrl: encodeURIComponent(file.name) }),
        (reason) => app._otherError(app.l10n.format('loading_error'), reason),
      )
    },

    webViewerPrint: (): void => void app.triggerPrinting(),
    webViewerSave: (): void => void app.save(),
    webViewerDownload: (): void => void (app.pdfDocument?.annotationStorage.size ? app.save() : app.download()),
  }
}
