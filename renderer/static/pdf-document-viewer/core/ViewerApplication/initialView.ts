import { DEFAULT_SCALE_VALUE } from '../library/chrome/scaleLimits'
import { isChosenMode, ScrollMode, SpreadMode } from '../library/chrome/viewModes'
import type { PDFDocumentProxy } from '../library/pdfLibrary'
import { waitAtMost } from '../waitAtMost'
import { chooseInitialView, type OpenAction, type ViewModes, ViewOnLoad } from './chooseInitialView'
import type { ViewerApplication } from './ViewerApplication'

/** How long, in milliseconds, the second application of the initial view waits for the sizes of all pages. */
const PAGE_SIZES_TIMEOUT = 10_000

export interface HistoryStart {
  fingerprint: string
  viewOnLoad: number
  initialDest?: unknown[] | null
}

interface PendingFacts {
  pageLayout: Promise<string | null>
  pageMode: Promise<string | null>
  openAction: Promise<OpenAction | null>
  pagesPromise: Promise<void>
}

let firstFrame: Promise<unknown> | undefined

/** Once the page has been laid out, containers have their size. Only the first frame is waited for: a hidden tab gets none. */
function afterFirstFrame() {
  firstFrame ??= new Promise((resolve) => requestAnimationFrame(resolve))
  return firstFrame
}

export async function showInitialView(app: ViewerApplication, pdfDocument: PDFDocumentProxy, facts: PendingFacts) {
  try {
    await workOutInitialView(app, pdfDocument, facts)
  } catch {
    if (pdfDocument === app.pdfDocument) app.setInitialView()
  }
  if (pdfDocument === app.pdfDocument) app.pdfViewer?.update()
}

async function workOutInitialView(app: ViewerApplication, pdfDocument: PDFDocumentProxy, facts: PendingFacts) {
  const [pageLayout, pageMode, openAction] = await Promise.all([
    facts.pageLayout,
    facts.pageMode,
    facts.openAction,
    afterFirstFrame(),
  ])
  const { pdfViewer, AppOptions: options } = app
  if (!pdfViewer || pdfDocument !== app.pdfDocument) return

  const closed = new Promise((resolve) => app._documentLifetime.signal.addEventListener('abort', resolve))
  const viewOnLoad = options.get('viewOnLoad')
  app._initializePdfHistory({
    fingerprint: pdfDocument.fingerprints[0] ?? '',
    viewOnLoad,
    initialDest: openAction?.dest,
  })
  const { initialBookmark } = app
  const { hash, ...modes } = chooseInitialView({
    options: {
      viewOnLoad,
      zoom: options.get('defaultZoomValue'),
      sidebarView: options.get('sidebarViewOnLoad'),
      scrollMode: options.get('scrollModeOnLoad'),
      spreadMode: options.get('spreadModeOnLoad'),
    },
    remembered: app.store?.view ?? {},
    pageMode,
    pageLayout,
  })
  app.setInitialView(hash, modes)
  const endWatch = watchPlace(pdfViewer)
  app.eventBus.dispatch('documentinit', { source: app })
  if (!app.isViewerEmbedded) pdfViewer.focus()

  // Until now every page was taken to be as large as the first.
  await waitAtMost(PAGE_SIZES_TIMEOUT, Promise.race([facts.pagesPromise, closed]))
  const isElsewhere = endWatch()
  if (pdfDocument !== app.pdfDocument || !(initialBookmark || hash) || pdfViewer.hasEqualPageSizes) return
  // Whoever has scrolled or zoomed meanwhile is not thrown back.
  if (isElsewhere) return
  app.initialBookmark = initialBookmark
  app.helper.webViewerScaleChanged({})
  app.setInitialView(hash)
}

/**
 * Gives a function that tells whether somebody has scrolled or zoomed from here, and ends the watch. Until somebody does,
 * the browser must not scroll by itself, as it does when pages above the shown one get another size. A document that gets
 * shorter takes its end along, though.
 */
function watchPlace(pdfViewer: NonNullable<ViewerApplication['pdfViewer']>): () => boolean {
  const { container, currentScaleValue } = pdfViewer
  const { scrollTop } = container
  let isElsewhere = false
  function check() {
    const expected = Math.min(scrollTop, container.scrollHeight - container.clientHeight)
    if (Math.abs(container.scrollTop - expected) <= 1 && pdfViewer.currentScaleValue === currentScaleValue) return
    isElsewhere = true
    stop()
  }
  function stop() {
    container.removeEventListener('scroll', check)
    container.style.overflowAnchor = ''
  }
  container.style.overflowAnchor = 'none'
  container.addEventListener('scroll', check)
  return () => {
    // Measured first: by that the pages take their new sizes while the browser still leaves the offset alone.
    if (!isElsewhere) check()
    stop()
    return isElsewhere
  }
}

/** Goes to the initial bookmark, else to `hash`, in the given modes. */
export function applyView(app: ViewerApplication, hash: string | null | undefined, modes: ViewModes) {
  const { pdfViewer, initialBookmark } = app
  if (!pdfViewer) return
  app.isInitialViewSet = true
  app.pdfSidebar?.setInitialView(modes.sidebarView)
  if (isChosenMode(ScrollMode, modes.scrollMode)) pdfViewer.scrollMode = modes.scrollMode
  if (isChosenMode(SpreadMode, modes.spreadMode)) pdfViewer.spreadMode = modes.spreadMode

  const location = initialBookmark || hash
  const rotation = initialBookmark ? app.initialRotation : modes.rotation
  app.initialBookmark = null
  app.initialRotation = null
  if (typeof rotation === 'number' && rotation % 90 === 0) pdfViewer.pagesRotation = rotation
  if (location) app.pdfLinkService?.setHash(location)

  app.toolbar?.setPageNumber(pdfViewer.currentPageNumber, pdfViewer.currentPageLabel)
  app.secondaryToolbar?.setPageNumber(pdfViewer.currentPageNumber)
  if (!pdfViewer.currentScaleValue) pdfViewer.currentScaleValue = DEFAULT_SCALE_VALUE
}

/** The library's history takes null for a page that is not known yet, although it does not declare so. */
interface DestinationHistory {
  push(entry: { explicitDest: unknown[]; pageNumber: number | null }): void
}

export function initializePdfHistory(app: ViewerApplication, { fingerprint, viewOnLoad, initialDest }: HistoryStart) {
  const { pdfHistory } = app
  if (!pdfHistory) return
  const resetHistory = viewOnLoad === ViewOnLoad.INITIAL
  pdfHistory.initialize({ fingerprint, resetHistory, updateUrl: app.AppOptions.get('historyUpdateUrl') })
  if (pdfHistory.initialBookmark) {
    app.initialBookmark = pdfHistory.initialBookmark
    app.initialRotation = pdfHistory.initialRotation
  }
  if (initialDest && !app.initialBookmark && viewOnLoad === ViewOnLoad.UNKNOWN) {
    app.initialBookmark = JSON.stringify(initialDest)
    const history: DestinationHistory = pdfHistory
    history.push({ explicitDest: initialDest, pageNumber: null })
  }
}
