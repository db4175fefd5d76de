import { DEFAULT_SCALE_VALUE } from '../library/chrome/scaleLimits'
import { SidebarView } from '../library/chrome/viewModes'
import type { ViewerEvents } from '../library/ViewerEvents'
import type { PDFViewer } from '../library/viewerComponents'
import type { ViewerApplication } from '../ViewerApplication/ViewerApplication'

export type CommandHandlers = ReturnType<typeof createCommandHandlers>

/** The values of "pagemode" in an address fragment. */
const PAGE_MODE_VIEWS = new Map<string, number>([
  ['none', SidebarView.NONE],
  ['thumbs', SidebarView.THUMBS],
  ['bookmarks', SidebarView.OUTLINE],
  ['outline', SidebarView.OUTLINE],
  ['attachments', SidebarView.ATTACHMENTS],
  ['layers', SidebarView.LAYERS],
])

/** What the toolbars, links and callers ask of the viewer. Without a document each does nothing. */
export function createCommandHandlers(app: ViewerApplication) {
  const shown = (): PDFViewer | null => (app.pdfViewer?.pagesCount ? app.pdfViewer : null)
  const zoomable = () => (shown()?.isInPresentationMode ? null : shown())
  const change = (settings: Partial<PDFViewer>) => {
    const pdfViewer = shown()
    if (pdfViewer) Object.assign(pdfViewer, settings)
  }
  const rotate = (degrees: number) => change({ pagesRotation: (shown()?.pagesRotation ?? 0) + degrees })

  return {
    webViewerFirstPage: (): void => change({ currentPageNumber: 1 }),
    webViewerLastPage: (): void => change({ currentPageNumber: app.pagesCount }),
    webViewerNextPage: (): void => void shown()?.nextPage(),
    webViewerPreviousPage: (): void => void shown()?.previousPage(),
    webViewerZoomIn: (): void => zoomable()?.increaseScale(),
    webViewerZoomOut: (): void => zoomable()?.decreaseScale(),
    webViewerRotateCw: (): void => rotate(90),
    webViewerRotateCcw: (): void => rotate(-90),
    webViewerPresentationMode: (): void => void app.pdfPresentationMode?.request(),
    webViewerDocumentProperties(): void {
      app.pdfDocumentProperties?.open().catch((reason) => app._otherError(app.l10n.format('loading_error'), reason))
    },
    webViewerSwitchScrollMode: ({ mode }: ViewerEvents['switchscrollmode']): void => change({ scrollMode: mode }),
    webViewerSwitchSpreadMode: ({ mode }: ViewerEvents['switchspreadmode']): void => change({ spreadMode: mode }),

    webViewerZoomReset(): void {
      if (zoomable()) change({ currentScaleValue: DEFAULT_SCALE_VALUE })
    },

    /** Without a value the present zoom is applied again, which fits a preset to the container's present size. */
    webViewerScaleChanged({ value }: ViewerEvents['scalechanged']): void {
      const pdfViewer = shown()
      const scale = value || pdfViewer?.currentScaleValue
      if (!pdfViewer || !scale) return
      // Fitted to a hidden element, pages have a size below zero, by which the library takes upright ones for wide.
      if (pdfViewer.currentScale < 0) pdfViewer.currentScale = 1
      pdfViewer.currentScaleValue = String(scale)
    },

    /** A text is looked up among the page labels first; a number is always a page number. */
    webViewerPageNumberChanged({ value }: ViewerEvents['pagenumberchanged']): void {
      const pdfViewer = shown()
      if (!pdfViewer) return
      const labelled = typeof value === 'string' ? pdfViewer.pageLabelToPageNumber(value) : null
      const pageNumber = labelled ?? Math.trunc(Number(value))
      if (pageNumber >= 1 && pageNumber <= pdfViewer.pagesCount) app.pdfLinkService?.goToPage(pageNumber)
      // After a page that does not exist, the field shows the current one again.
      app.toolbar?.setPageNumber(pdfViewer.currentPageNumber, pdfViewer.currentPageLabel)
    },

    webViewerOptionalContentConfig({ promise }: ViewerEvents['optionalcontentconfig']): void {
      change({ optionalContentConfigPromise: promise })
    },

    webViewerPageMode({ mode }: ViewerEvents['pagemode']): void {
      const view = PAGE_MODE_VIEWS.get(mode)
      if (view !== undefined) app.pdfSidebar?.switchView(view, true)
    },

    /** The link service has already carried out the actions that turn pages. */
    webViewerNamedAction({ action }: ViewerEvents['namedaction']): void {
      if (action === 'GoToPage') app.appConfig.toolbar.pageNumber.select()
      else if (action === 'Find') app.findBar?.open()
      else if (action === 'Print') void app.triggerPrinting()
      else if (action === 'SaveAs') void app.save()
    },

    webViewerFindFromUrlHash({ query }: ViewerEvents['findfromurlhash']): void {
      const options = { caseSensitive: false, entireWord: false, matchDiacritics: true, findPrevious: false }
      app.eventBus.dispatch('find', { source: app, type: '', query, highlightAll: true, ...options })
    },
  }
}
