import type { RememberedView } from '../library/chrome/ViewHistory'
import type { ViewerEvents } from '../library/ViewerEvents'
import type { ViewerApplication } from '../ViewerApplication/ViewerApplication'

export type ViewHandlers = ReturnType<typeof createViewHandlers>

/** Keeps toolbars, sidebar and the remembered view in step with the page viewer. */
export function createViewHandlers(app: ViewerApplication) {
  const remember = (change: RememberedView) => {
    if (app.isInitialViewSet && !app.pdfViewer?.isInPresentationMode) app.store?.update(change)
  }

  return {
    webViewerPageRendered({ error }: ViewerEvents['pagerendered']): void {
      // An error that is already shown is the cause, and says more.
      if (error && app.appConfig.errorWrapper.container.hidden)
        app._otherError(app.l10n.format('rendering_error'), error)
    },

    webViewerUpdateViewarea({ location }: ViewerEvents['updateviewarea']): void {
      const { pageNumber, scale, left, top, rotation, pdfOpenParams } = location
      // Whole points, since the hash that leads back here cuts fractions off.
      remember({ page: pageNumber, zoom: scale, scrollLeft: Math.round(left), scrollTop: Math.round(top), rotation })
      for (const link of [app.appConfig.toolbar.viewBookmark, app.appConfig.secondaryToolbar.viewBookmarkButton]) {
        link.href = pdfOpenParams
        // Where the fragment holds the application's route, following the link would leave the screen.
        link.hidden = window.location.hash.startsWith('#/')
      }
    },

    webViewerPageChanging({ pageNumber, pageLabel }: ViewerEvents['pagechanging']): void {
      app.toolbar?.setPageNumber(pageNumber, pageLabel)
      app.secondaryToolbar?.setPageNumber(pageNumber)
      if (app.pdfSidebar?.isThumbnailViewVisible) app.pdfThumbnailViewer?.scrollThumbnailIntoView(pageNumber)
    },

    webViewerScaleChanging({ presetValue, scale }: ViewerEvents['scalechanging']): void {
      app.toolbar?.setPageScale(presetValue, scale)
      app.pdfViewer?.update()
    },

    webViewerRotationChanging({ pagesRotation, pageNumber }: ViewerEvents['rotationchanging']): void {
      if (app.pdfThumbnailViewer) app.pdfThumbnailViewer.pagesRotation = pagesRotation
      // The pages have other heights now, so the same scroll offset would show another one.
      app.page = pageNumber
      app.forceRendering()
    },

    webViewerSidebarViewChanged: ({ view }: ViewerEvents['sidebarviewchanged']): void =>
      remember({ sidebarView: view }),
    webViewerScrollModeChanged: ({ mode }: ViewerEvents['scrollmodechanged']): void => remember({ scrollMode: mode }),
    webViewerSpreadModeChanged: ({ mode }: ViewerEvents['spreadmodechanged']): void => remember({ spreadMode: mode }),

    webViewerPresentationModeChanged({ state }: ViewerEvents['presentationmodechanged']): void {
      if (app.pdfViewer) app.pdfViewer.presentationModeState = state
    },

    webViewerUpdateFindMatchesCount({ matchesCount }: ViewerEvents['updatefindmatchescount']): void {
      app.findBar?.updateResultsCount(matchesCount)
    },

    webViewerUpdateFindControlState({ state, previous, matchesCount }: ViewerEvents['updatefindcontrolstate']): void {
      app.findBar?.updateUIState(state, previous, matchesCount)
    },

    /** With the option "pdfBug" the library times its work on each page. */
    reportPageStatsPDFBug({ pageNumber }: { pageNumber: number }): void {
      const stats = app.pdfViewer?.getPageView(pageNumber - 1)?.pdfPage?.stats
      if (stats) console.debug(`Page ${pageNumber}\n${stats}`)
    },
  }
}
