/*
 * Switches the side panel between its views and opens or closes it. Clicks, method calls and the
 * 'loaded' events end in #show, which alone changes the open flag and the active view, updates the
 * elements and then tells the rest of the viewer. The active view is kept while the panel is
 * closed, so opening it again returns to the same view. For a new document, reset comes first and
 * setInitialView later, since reset is what lets an initial view be applied again.
 */
import type { ViewerConfiguration } from '@viewer/core/getViewerConfiguration'
import type { PDFViewer } from '../viewerComponents'
import type { ChromeContext } from './ChromeContext'
import { setChosen, setExpanded, setHidden } from './elementStates'
import type { ThumbnailViewer } from './ThumbnailViewer'
import { SidebarView } from './viewModes'

export interface SidebarOptions extends ChromeContext {
  elements: ViewerConfiguration['sidebar']
  pdfViewer: PDFViewer
  pdfThumbnailViewer: ThumbnailViewer
}

/** The panel beside the pages, which shows thumbnails, outline, attachments or layers. */
export class Sidebar {
  isOpen = false
  /** Called when the panel opens, closes or shows another view. */
  onToggled: (() => void) | null = null
  #activeView: number = SidebarView.THUMBS
  #isInitialViewSet = false
  readonly #options: SidebarOptions
  readonly #views: Map<number, { button: HTMLButtonElement; panel: HTMLElement }>

  constructor(options: SidebarOptions) {
    this.#options = options
    const { elements, eventBus, signal } = options
    this.#views = new Map([
      [SidebarView.THUMBS, { button: elements.thumbnailButton, panel: elements.thumbnailView }],
      [SidebarView.OUTLINE, { button: elements.outlineButton, panel: elements.outlineView }],
      [SidebarView.ATTACHMENTS, { button: elements.attachmentsButton, panel: elements.attachmentsView }],
      [SidebarView.LAYERS, { button: elements.layersButton, panel: elements.layersView }],
    ])
    for (const [view, { button }] of this.#views)
      button.addEventListener('click', () => this.switchView(view), { signal })
    const { toggleButton, outlineButton, layersButton, currentOutlineItemButton } = elements
    toggleButton.addEventListener('click', () => this.toggle(), { signal })
    // A double click delivers its single clicks first, so the outline is already the active view
    // when its tree is toggled.
    outlineButton.addEventListener('dblclick', () => eventBus.dispatch('toggleoutlinetree', { source: this }), {
      signal,
    })
    layersButton.addEventListener('dblclick', () => eventBus.dispatch('resetlayers', { source: this }), { signal })
    currentOutlineItemButton.addEventListener(
      'click',
      () => eventBus.dispatch('currentoutlineitem', { source: this }),
      {
        signal,
      },
    )
    eventBus._on('outlineloaded', ({ count }) => this.#offer(SidebarView.OUTLINE, count > 0), { signal })
    eventBus._on('attachmentsloaded', ({ count }) => this.#offer(SidebarView.ATTACHMENTS, count > 0), { signal })
    eventBus._on('layersloaded', ({ count }) => this.#offer(SidebarView.LAYERS, count > 0), { signal })
  }

  /**
   * Differs from the active view while the panel is closed: then it is NONE, though the view to
   * return to is remembered.
   */
  get visibleView() {
    return this.isOpen ? this.#activeView : SidebarView.NONE
  }

  get isThumbnailViewVisible() {
    return this.visibleView === SidebarView.THUMBS
  }

  reset() {
    this.#isInitialViewSet = false
    this.switchView(SidebarView.THUMBS)
    // The views are offered until their 'loaded' event reports a count of 0. The button for the
    // current outline item works the other way and waits for an outline.
    for (const { button } of this.#views.values()) button.disabled = false
    this.#options.elements.currentOutlineItemButton.disabled = true
  }

  /** Applies the view that a document opens with; only the first call for a document counts. */
  setInitialView(view: number = SidebarView.NONE) {
    if (this.#isInitialViewSet) return
    this.#isInitialViewSet = true
    // Without its toggle button nobody could close the panel again.
    const closable = !this.#options.elements.outerContainer.classList.contains('toolbarDisabled')
    // NONE and unknown values take the else branch: the panel stays as it is, but its state is
    // still announced.
    if (closable && this.#views.has(view)) this.switchView(view, true)
    else this.#show(this.#activeView, this.isOpen)
  }

  /**
   * A view that is unknown or has a disabled button is ignored. Without `forceOpen` a closed panel
   * stays closed and just changes the view it will open with.
   */
  switchView(view: number, forceOpen = false) {
    if (view === SidebarView.NONE) this.close()
    else if (this.#views.get(view)?.button.disabled === false) this.#show(view, this.isOpen || forceOpen)
  }

  open() {
    this.#show(this.#activeView, true)
  }

  close() {
    this.#show(this.#activeView, false)
  }

  toggle() {
    this.#show(this.#activeView, !this.isOpen)
  }

  #offer(view: number, hasContent: boolean) {
    const entry = this.#views.get(view)
    if (entry) entry.button.disabled = !hasContent
    if (view === SidebarView.OUTLINE) this.#options.elements.currentOutlineItemButton.disabled = !hasContent
    // An active view that turns out empty gives way to the thumbnails, whose button is not
    // disabled here. A closed panel stays closed.
    if (!hasContent && view === this.#activeView) this.switchView(SidebarView.THUMBS)
  }

  #show(activeView: number, open: boolean) {
    const { elements, eventBus, pdfViewer, pdfThumbnailViewer } = this.#options
    // Must be worked out before `isOpen` is overwritten. A mere change of view leaves the width
    // alone and sends no 'resize'.
    const resized = open !== this.isOpen
    this.#activeView = activeView
    this.isOpen = open
    elements.outerContainer.classList.toggle('sidebarOpen', open)
    setExpanded(elements.toggleButton, open)
    setHidden(elements.outlineOptionsContainer, activeView !== SidebarView.OUTLINE)
    for (const [view, { button, panel }] of this.#views) {
      setChosen(button, view === activeView)
      setHidden(panel, view !== activeView)
    }
    // Comes after the classes are switched, because an element that is still hidden cannot be
    // scrolled to.
    if (this.isThumbnailViewVisible) pdfThumbnailViewer.scrollThumbnailIntoView(pdfViewer.currentPageNumber)
    if (resized) eventBus.dispatch('resize', { source: this })
    this.onToggled?.()
    eventBus.dispatch('sidebarviewchanged', { source: this, view: this.visibleView })
  }
}
