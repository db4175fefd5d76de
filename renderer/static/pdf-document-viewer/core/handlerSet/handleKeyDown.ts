import { CursorTool } from '../library/chrome/viewModes'
import type { ViewerCommand } from '../library/ViewerEvents'
import type { ViewerApplication } from '../ViewerApplication/ViewerApplication'

type Action = ViewerCommand | ((app: ViewerApplication) => void)

/** Keys that work wherever the focus is. "Mod" is Control or the Mac's Command key. */
const SHORTCUTS: Record<string, Action> = {
  'Mod+f': (app) => app.findBar?.open(),
  'Mod+g': (app) => app.findBar?.findAgain(false),
  'Mod+Shift+g': (app) => app.findBar?.findAgain(true),
  'Mod++': 'zoomin',
  'Mod+Shift++': 'zoomin',
  'Mod+=': 'zoomin',
  'Mod+-': 'zoomout',
  'Mod+0': 'zoomreset',
  'Mod+p': 'print',
  'Mod+s': 'download',
  'Mod+o': 'openfile',
  'Mod+Alt+p': 'presentationmode',
  'Mod+Alt+g': (app) => app.appConfig.toolbar.pageNumber.select(),
}

/** Keys that belong to a field while one has the focus. */
const READING_KEYS: Record<string, Action> = {
  Home: 'firstpage',
  End: 'lastpage',
  'Mod+ArrowUp': 'firstpage',
  'Mod+ArrowDown': 'lastpage',
  j: 'nextpage',
  n: 'nextpage',
  k: 'previouspage',
  p: 'previouspage',
  r: 'rotatecw',
  'Shift+r': 'rotateccw',
  s: (app) => app.pdfCursorTools?.switchTool(CursorTool.SELECT),
  h: (app) => app.pdfCursorTools?.switchTool(CursorTool.HAND),
  F4: (app) => app.pdfSidebar?.toggle(),
}

// Keys that turn the page only when there is nothing to scroll in their direction.
const SIDEWAYS_KEYS: Record<string, Action> = { ArrowLeft: 'previouspage', ArrowRight: 'nextpage' }
const UP_DOWN_KEYS: Record<string, Action> = {
  ArrowUp: 'previouspage',
  PageUp: 'previouspage',
  'Shift+ ': 'previouspage',
  ArrowDown: 'nextpage',
  PageDown: 'nextpage',
  ' ': 'nextpage',
}

function describeKey({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent) {
  const modifiers = `${ctrlKey || metaKey ? 'Mod+' : ''}${altKey ? 'Alt+' : ''}${shiftKey ? 'Shift+' : ''}`
  return modifiers + (key.length === 1 ? key.toLowerCase() : key)
}

function isForFocusedControl({ target, key }: KeyboardEvent) {
  if (!(target instanceof HTMLElement)) return false
  return (
    target.isContentEditable || target.matches('input, textarea, select') || (key === ' ' && target.matches('button'))
  )
}

function findReadingAction({ pdfViewer }: ViewerApplication, key: string): Action | undefined {
  if (key in SIDEWAYS_KEYS) return pdfViewer?.isHorizontalScrollbarEnabled ? undefined : SIDEWAYS_KEYS[key]
  const showsWholePage = pdfViewer?.isInPresentationMode || pdfViewer?.currentScaleValue === 'page-fit'
  return READING_KEYS[key] ?? (showsWholePage ? UP_DOWN_KEYS[key] : undefined)
}

/** Carries out a key press for the viewer that has the keyboard. */
export function handleKeyDown(app: ViewerApplication, event: KeyboardEvent) {
  if (event.defaultPrevented || event.isComposing || app.overlayManager?.active) return
  const key = describeKey(event)
  if (key === 'Escape') {
    app.secondaryToolbar?.close()
    app.findBar?.close()
    return
  }
  const isReading = !isForFocusedControl(event)
  const action = SHORTCUTS[key] ?? (isReading ? findReadingAction(app, key) : undefined)
  if (action) {
    event.preventDefault()
    if (typeof action === 'string') app.eventBus.dispatch(action, { source: window })
    else action(app)
  } else if (isReading && (key in UP_DOWN_KEYS || key in SIDEWAYS_KEYS)) {
    // The browser scrolls whatever has the focus, which may still be the other viewer.
    app.pdfViewer?.focus()
  }
}
