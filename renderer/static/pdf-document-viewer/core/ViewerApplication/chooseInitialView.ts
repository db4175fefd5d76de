import type { RememberedView } from '../library/chrome/ViewHistory'
import { pageLayoutToSpreadMode, pageModeToSidebarView, UNKNOWN_MODE } from '../library/chrome/viewModes'

/** The values of the option "viewOnLoad". */
export const ViewOnLoad = { UNKNOWN: -1, PREVIOUS: 0, INITIAL: 1 } as const

/** What a document wants done when it opens. */
export interface OpenAction {
  dest?: unknown[]
  action?: string
}

export interface ViewModes {
  rotation?: number
  sidebarView?: number
  scrollMode?: number
  spreadMode?: number
}

export interface ViewWishes {
  /** What the viewer's options ask for. */
  options: { viewOnLoad: number; zoom: string; sidebarView: number; scrollMode: number; spreadMode: number }
  remembered: RememberedView
  pageMode: string | null
  pageLayout: string | null
}

/** The view a document opens with. The options come first, then the remembered view, then the document's own wishes. */
export function chooseInitialView({
  options,
  remembered,
  pageMode,
  pageLayout,
}: ViewWishes): ViewModes & { hash: string | null } {
  const { zoom, viewOnLoad } = options
  let { sidebarView, scrollMode, spreadMode } = options
  let hash = zoom ? `zoom=${zoom}` : null
  let rotation: number | undefined

  if (remembered.page && viewOnLoad !== ViewOnLoad.INITIAL) {
    hash = `page=${remembered.page}&zoom=${zoom || remembered.zoom},${remembered.scrollLeft},${remembered.scrollTop}`
    rotation = remembered.rotation
    if (sidebarView === UNKNOWN_MODE) sidebarView = remembered.sidebarView ?? UNKNOWN_MODE
    if (scrollMode === UNKNOWN_MODE) scrollMode = remembered.scrollMode ?? UNKNOWN_MODE
    if (spreadMode === UNKNOWN_MODE) spreadMode = remembered.spreadMode ?? UNKNOWN_MODE
  }
  if (pageMode && sidebarView === UNKNOWN_MODE) sidebarView = pageModeToSidebarView(pageMode)
  if (pageLayout && scrollMode === UNKNOWN_MODE && spreadMode === UNKNOWN_MODE)
    spreadMode = pageLayoutToSpreadMode(pageLayout)
  return { hash, rotation, sidebarView, scrollMode, spreadMode }
}
