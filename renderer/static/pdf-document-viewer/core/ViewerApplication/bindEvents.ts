import type { ViewerEvents } from '../library/ViewerEvents'
import type { ViewerApplication } from './ViewerApplication'

/** Lets the handler set serve the viewer's bus until the controller is aborted. */
export function bindBusEvents(app: ViewerApplication): AbortController {
  const binding = new AbortController()
  const { helper } = app
  const on = <Name extends keyof ViewerEvents>(name: Name, listener: (data: ViewerEvents[Name]) => void) =>
    app.eventBus._on(name, listener, { signal: binding.signal })

  on('resize', helper.webViewerResize)
  on('hashchange', helper.webViewerHashchange)
  on('beforeprint', () => app.beforePrint())
  on('afterprint', () => app.afterPrint())
  on('pagerendered', helper.webViewerPageRendered)
  on('updateviewarea', helper.webViewerUpdateViewarea)
  on('pagechanging', helper.webViewerPageChanging)
  on('scalechanging', helper.webViewerScaleChanging)
  on('rotationchanging', helper.webViewerRotationChanging)
  on('sidebarviewchanged', helper.webViewerSidebarViewChanged)
  on('pagemode', helper.webViewerPageMode)
  on('namedaction', helper.webViewerNamedAction)
  on('presentationmodechanged', helper.webViewerPresentationModeChanged)
  on('presentationmode', helper.webViewerPresentationMode)
  on('print', helper.webViewerPrint)
  on('download', helper.webViewerDownload)
  on('save', helper.webViewerSave)
  on('firstpage', helper.webViewerFirstPage)
  on('lastpage', helper.webViewerLastPage)
  on('nextpage', helper.webViewerNextPage)
  on('previouspage', helper.webViewerPreviousPage)
  on('zoomin', helper.webViewerZoomIn)
  on('zoomout', helper.webViewerZoomOut)
  on('zoomreset', helper.webViewerZoomReset)
  on('pagenumberchanged', helper.webViewerPageNumberChanged)
  on('scalechanged', helper.webViewerScaleChanged)
  on('rotatecw', helper.webViewerRotateCw)
  on('rotateccw', helper.webViewerRotateCcw)
  on('optionalcontentconfig', helper.webViewerOptionalContentConfig)
  on('switchscrollmode', helper.webViewerSwitchScrollMode)
  on('scrollmodechanged', helper.webViewerScrollModeChanged)
  on('switchspreadmode', helper.webViewerSwitchSpreadMode)
  on('spreadmodechanged', helper.webViewerSpreadModeChanged)
  on('documentproperties', helper.webViewerDocumentProperties)
  on('findfromurlhash', helper.webViewerFindFromUrlHash)
  on('updatefindmatchescount', helper.webViewerUpdateFindMatchesCount)
  on('updatefindcontrolstate', helper.webViewerUpdateFindControlState)
  if (app.AppOptions.get('pdfBug')) {
    on('pagerendered', helper.reportPageStatsPDFBug)
    on('pagechanging', helper.reportPageStatsPDFBug)
  }
  on('fileinputchange', helper.webViewerFileInputChange)
  on('openfile', helper.webViewerOpenFile)
  return binding
}

/** Passes the window's events on to the viewer until the controller is aborted. Keys come from the instance manager. */
export function bindWindowEvents(app: ViewerApplication): AbortController {
  const binding = new AbortController()
  const { signal } = binding
  const { helper, eventBus } = app
  const source = window
  // The window tells every viewer of every print job; only the one that is printing is concerned.
  const passOnPrintEvent = (name: 'beforeprint' | 'afterprint') => () => {
    if (app.printService) eventBus.dispatch(name, { source })
  }
  const passOnSandboxEvent = (event: Event) => {
    if (event instanceof CustomEvent) eventBus.dispatch('updatefromsandbox', { source, detail: event.detail })
  }
  /** A window that goes to a sharper screen may keep its size, and then nothing else draws its pages again. */
  function watchResolution() {
    const ratio = devicePixelRatio
    const onChange = () => {
      // Printing changes the resolution too, but not that of the screen.
      if (devicePixelRatio !== ratio) {
        app.pdfThumbnailViewer?.redraw()
        app.pdfViewer?.refresh()
      }
      watchResolution()
    }
    matchMedia(`(resolution: ${ratio}dppx)`).addEventListener('change', onChange, { signal, once: true })
  }

  watchResolution()
  window.addEventListener('visibilitychange', helper.webViewerVisibilityChange, { signal })
  window.addEventListener('wheel', helper.webViewerWheel, { signal, passive: false })
  window.addEventListener('touchstart', helper.webViewerTouchStart, { signal, passive: false })
  window.addEventListener('click', helper.webViewerClick, { signal })
  window.addEventListener('resize', () => eventBus.dispatch('resize', { source }), { signal })
  window.addEventListener(
    'hashchange',
    () => eventBus.dispatch('hashchange', { source, hash: location.hash.slice(1) }),
    { signal },
  )
  window.addEventListener('beforeprint', passOnPrintEvent('beforeprint'), { signal })
  window.addEventListener('afterprint', passOnPrintEvent('afterprint'), { signal })
  window.addEventListener('updatefromsandbox', passOnSandboxEvent, { signal })
  return binding
}
