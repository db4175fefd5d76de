import { bindExternalService } from '../bindExternalService'
import type { GlobalAppOptions } from '../GlobalAppOptions'
import type { ViewerConfiguration } from '../getViewerConfiguration'
import { createHandlerSet, type HandlerSet } from '../handlerSet/createHandlerSet'
import { ProgressBar } from '../library/chrome/ProgressBar'
import { bindPrintServiceFactory, printServiceFactory } from '../library/chrome/printServiceFactory'
import { Sidebar, type SidebarOptions } from '../library/chrome/Sidebar'
import { DocumentLoadingTask } from '../library/DocumentLoadingTask'
import type { DocumentParameters } from '../library/DocumentParameters'
import { EventBus } from '../library/EventBus'
import { getPdfFilenameFromUrl, type PDFDocumentProxy } from '../library/pdfLibrary'
import { PDFViewer, type PDFViewerOptions } from '../library/viewerComponents'
import type { ViewerExternalServices } from '../ViewerExternalServices'
import { bindBusEvents, bindWindowEvents } from './bindEvents'
import { blockDocumentLoadEvent } from './blockDocumentLoadEvent'
import type { OpenAction, ViewModes } from './chooseInitialView'
import { createComponents } from './createComponents'
import { closeDocument, loadDocument, openDocument } from './documentLifecycle'
import { forceCssTheme } from './forceCssTheme'
import { applyView, type HistoryStart, initializePdfHistory } from './initialView'
import { type DocumentFile, findAssetsUrl, type OpenArguments } from './loadingParameters'
import { initializeMetadata } from './metadata'
import { initializePageLabels } from './pageLabels'
import { afterPrint, beforePrint, initializeAutoPrint, triggerPrinting } from './printing'
import { downloadDocument, saveDocument, watchFormData } from './saving'
import { ViewerState } from './ViewerState'

/**
 * One document viewer. Everything it knows is in its own fields, so any number of them share a page.
 * The constructor already starts initialisation: a subclass's field initialisers run after `onCreate`,
 * so a field that a hook sets is written with `declare`.
 */
export class ViewerApplication extends ViewerState {
  readonly appConfig: ViewerConfiguration
  readonly AppOptions: GlobalAppOptions
  readonly helper: HandlerSet
  readonly eventBus: EventBus
  declare externalServices: typeof ViewerExternalServices
  readonly #lifetime = new AbortController()
  #loadingBar: ProgressBar | null = null
  #loadEventBlocked = true

  static create(appConfig: ViewerConfiguration, appOptions: GlobalAppOptions) {
    return new ViewerApplication(appConfig, appOptions)
  }

  constructor(appConfig: ViewerConfiguration, appOptions: GlobalAppOptions) {
    super()
    this.initFields()
    this.appConfig = appConfig
    this.AppOptions = appOptions
    this.helper = createHandlerSet(this, appOptions)
    this.bindService()
    this.eventBus = (!this.externalServices.isInAutomation && appConfig.eventBus) || new EventBus()
    this.onCreate()
  }

  // Start and end

  /** Sets the fields that depend on the page; the others have their start values from `ViewerState`. */
  initFields() {
    this.initialBookmark = location.hash.slice(1)
    this.isViewerEmbedded = window.parent !== window
  }

  bindService() {
    bindPrintServiceFactory()
    bindExternalService(this)
  }

  onCreate() {
    // Both are taken at once: the next viewer may store other preferences, and `initialize` may replace the worker's address.
    this.preferences = this.externalServices.createPreferences()
    this._assetsUrl = findAssetsUrl(this.AppOptions.get('workerSrc'))
    this.initialize(this.appConfig).then(this.helper.webViewerInitialized, this._initializedCapability.reject)
  }

  async initialize(appConfig: ViewerConfiguration) {
    await this._readPreferences()
    this._forceCssTheme()
    this.l10n = this.externalServices.createL10n({ locale: this.AppOptions.get('locale') })
    await this.l10n.translate(appConfig.sidebar.outerContainer)
    // A viewer that was ended before it had started never becomes initialised.
    if (this.lifetime.aborted) return
    await this._initializeViewerComponents()
    if (this.lifetime.aborted) return
    this.bindEvents()
    this.bindWindowEvents()
    this._initializedCapability.resolve()
  }

  async _readPreferences() {
    if (this.AppOptions.get('disablePreferences') || !this.preferences) return
    this.AppOptions.setAll(await this.preferences.getAll())
  }

  _forceCssTheme() {
    forceCssTheme(this.AppOptions.get('viewerCssTheme'), document.styleSheets[0])
  }

  async _initializeViewerComponents() {
    createComponents(this)
  }

  createPDFViewer(options: PDFViewerOptions): PDFViewer {
    return new PDFViewer(options)
  }

  createSidebar(options: SidebarOptions): Sidebar {
    return new Sidebar(options)
  }

  bindEvents() {
    this._boundEvents.bus ??= bindBusEvents(this)
  }

  bindWindowEvents() {
    this._boundEvents.window ??= bindWindowEvents(this)
  }

  unbindEvents() {
    this._boundEvents.bus?.abort()
    this._boundEvents.bus = null
  }

  unbindWindowEvents() {
    this._boundEvents.window?.abort()
    this._boundEvents.window = null
  }

  /**
   * Ends every listener, observer and timer of the viewer and its components, for good; until then the
   * window keeps the viewer in memory. The document is ended by `close`, before or after.
   */
  dispose() {
    this.unbindEvents()
    this.unbindWindowEvents()
    this.pdfRenderingQueue?.cancelIdle()
    this.#lifetime.abort()
  }

  /** Aborts with `dispose`. */
  get lifetime() {
    return this.#lifetime.signal
  }

  get initializedPromise() {
    return this._initializedCapability.promise
  }

  // What the host can do

  get supportsPrinting() {
    return printServiceFactory.instance?.supportsPrinting === true
  }

  get supportsFullscreen() {
    return document.fullscreenEnabled
  }

  get supportsIntegratedFind() {
    return this.externalServices.supportsIntegratedFind
  }

  get supportsDocumentFonts() {
    return this.externalServices.supportsDocumentFonts
  }

  get supportedMouseWheelZoomModifierKeys() {
    return this.externalServices.supportedMouseWheelZoomModifierKeys
  }

  // The view

  get loadingBar() {
    const { appContainer } = this.appConfig
    // Once the viewer's elements are gone, a bar that shows nowhere stands in.
    this.#loadingBar ??= new ProgressBar(
      appContainer.querySelector("[data-id='loadingBar']") ?? document.createElement('div'),
    )
    return this.#loadingBar
  }

  get pagesCount() {
    return this.pdfDocument?.numPages ?? 0
  }

  get page() {
    return this.pdfViewer?.currentPageNumber ?? 1
  }

  set page(pageNumber: number) {
    if (this.pdfViewer) this.pdfViewer.currentPageNumber = pageNumber
  }

  setInitialView(hash?: string | null, modes: ViewModes = {}) {
    applyView(this, hash, modes)
  }

  setTitle(title: string) {
    if (!this.isViewerEmbedded) document.title = title
  }

  forceRendering() {
    if (!this.pdfRenderingQueue) return
    this.pdfRenderingQueue.printing = this.printService !== null
    this.pdfRenderingQueue.isThumbnailViewEnabled = this.pdfSidebar?.isThumbnailViewVisible === true
    this.pdfRenderingQueue.renderHighestPriority()
  }

  /** Gives up what the library has cached for drawing; runs when the viewer has been idle for a while. */
  _cleanup() {
    this.pdfViewer?.cleanup()
    // The library refuses while a page is being drawn; the next idle time will do.
    this.pdfDocument?.cleanup().catch(() => {})
  }

  _otherError(message: string, reason?: unknown) {
    const details = reason instanceof Error ? this.l10n.format('error_message', { message: reason.message }) : ''
    this.errorBar?.show(message, details)
  }

  /** Notes, once for a document, that it uses something the viewer does not support. */
  fallback(featureId: string) {
    if (this._fellback) return
    this._fellback = true
    this.externalServices.reportTelemetry({ type: 'unsupportedFeature', featureId })
  }

  // The document

  /** Closes the open document and opens this one. A failure is shown in the viewer and rejects. */
  open(file: DocumentFile, args?: OpenArguments): Promise<void> {
    return openDocument(this, file, args)
  }

  async getDocument(parameters: DocumentParameters): Promise<DocumentLoadingTask> {
    return new DocumentLoadingTask(parameters)
  }

  load(pdfDocument: PDFDocumentProxy) {
    loadDocument(this, pdfDocument)
  }

  close(): Promise<void> {
    return closeDocument(this)
  }

  get _docFilename(): string {
    return this._contentDispositionFilename || getPdfFilenameFromUrl(this.url)
  }

  _initializePdfHistory(start: HistoryStart) {
    initializePdfHistory(this, start)
  }

  _initializePageLabels(pdfDocument: PDFDocumentProxy): Promise<void> {
    return initializePageLabels(this, pdfDocument)
  }

  _initializeMetadata(pdfDocument: PDFDocumentProxy): Promise<void> {
    return initializeMetadata(this, pdfDocument)
  }

  _initializeAnnotationStorageCallbacks(pdfDocument: PDFDocumentProxy) {
    watchFormData(this, pdfDocument)
  }

  _hideViewBookmark() {
    this.appConfig.toolbar.viewBookmark.hidden = true
    this.appConfig.secondaryToolbar.viewBookmarkButton.hidden = true
  }

  _unblockDocumentLoadEvent() {
    if (this.#loadEventBlocked) blockDocumentLoadEvent(false)
    this.#loadEventBlocked = false
  }

  // Saving and printing

  download(): Promise<void> {
    return downloadDocument(this)
  }

  save(): Promise<void> {
    return saveDocument(this)
  }

  _ensureDownloadComplete() {
    if (!this.downloadComplete) throw new Error('The document has not been loaded completely')
  }

  triggerPrinting(): Promise<void> {
    return triggerPrinting(this)
  }

  beforePrint() {
    beforePrint(this)
  }

  afterPrint() {
    afterPrint(this)
  }

  _initializeAutoPrint(pdfDocument: PDFDocumentProxy, openActionPromise: Promise<OpenAction | null>): Promise<void> {
    return initializeAutoPrint(this, pdfDocument, openActionPromise)
  }
}
