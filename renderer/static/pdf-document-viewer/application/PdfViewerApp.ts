import type { DocumentLayer } from '@engine/commands/results'
import type { EngineConfig } from '@engine/EngineConfig'
import type { AnnotationElement } from '@viewer/annotations/AnnotationElement'
import { type AnnotationEntry, AnnotationManager } from '@viewer/annotations/AnnotationManager'
import { AnnotationPDFViewer } from '@viewer/annotations/AnnotationPDFViewer'
import type { AnnotationService, UpdateAnnotOptions } from '@viewer/annotations/AnnotationService'
import type { AnnotationWidget } from '@viewer/annotations/AnnotationWidget'
import type { CtrlBarType, OperationOption, ToolbarOperations } from '@viewer/annotations/controlBar/OperationOption'
import type { CustomAnnotClass, CustomAnnotConfig } from '@viewer/annotations/customTypes/CustomAnnotConfig'
import type { ElementParameters } from '@viewer/annotations/ElementParameters'
import { AnnotationElementFactory } from '@viewer/annotations/factories/AnnotationElementFactory'
import type { LayerApplication } from '@viewer/annotations/LayerApplication'
import { PageAnnotationLayerBuilder } from '@viewer/annotations/PageAnnotationLayerBuilder'
import type { PopupAnnotationElement } from '@viewer/annotations/popup/PopupAnnotationElement'
import { PopupAnnotRelatedItem } from '@viewer/annotations/popup/PopupAnnotRelatedItem'
import { type AnnotationData, genPopupData } from '@viewer/core/annotationRecords'
import type { EngineViewerApp, RenderJob } from '@viewer/core/EngineViewerApp'
import { followSidebarLayers, showLayers } from '@viewer/core/followSidebarLayers'
import type { DocumentParameters } from '@viewer/core/library/DocumentParameters'
import type { ListenerOptions } from '@viewer/core/library/EventBus'
import type { PageView } from '@viewer/core/library/PageView'
import { AnnotationMode } from '@viewer/core/library/pdfLibrary'
import type { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import type { ViewerEvents } from '@viewer/core/library/ViewerEvents'
import { type PDFViewerOptions, RenderingStates } from '@viewer/core/library/viewerComponents'
import { PageImageCache } from '@viewer/core/PageImageCache'
import { requireEngine } from '@viewer/core/pageAccess'
import { RenderEngine } from '@viewer/core/RenderEngine'
import { SelectTextService, type TextService } from '@viewer/core/SelectTextService'
import type { TormelTransport } from '@viewer/core/TormelTransport'
import type { ViewModes } from '@viewer/core/ViewerApplication/chooseInitialView'
import { type GlobalAppOptions, ViewerApplication, type ViewerConfiguration } from '@viewer/core/viewerBundle'
import {
  type AnnotationType,
  createCapability,
  type ElementBlockInfo,
  type Rect,
  type SelectionMode,
  type TableCellBlock,
  VIEWER_ROOT_CLASS,
} from '@viewer/core/viewerUtils'
import { WidgetMenu } from '@viewer/tools/menu/WidgetMenu'
import { SidebarManager } from '@viewer/tools/sidebar/SidebarManager'
import { UIManager } from '@viewer/tools/UIManager'
import { AnnotationScroller } from './annotationOperations/AnnotationScroller'
import { createAnnotationService } from './annotationOperations/annotationService'
import * as authors from './annotationOperations/authors'
import { bringToFront } from './annotationOperations/bringToFront'
import * as types from './annotationOperations/customTypes'
import { handleEvents } from './annotationOperations/handleEvents'
import * as records from './annotationOperations/records'
import * as conversion from './drawnWidgets/convertWidgetToAnnotation'
import { routeWidgetEvents } from './drawnWidgets/routeWidgetEvents'
import type { CommentThread } from './exportPdf/commentsToRecords'
import * as exporting from './exportPdf/exportPdf'
import { printIfComplete } from './exportPdf/printIfComplete'
import { readAnnotationsForPaper } from './exportPdf/readAnnotationsForPaper'
import type { Extension } from './extensions/Extension'
import { announceDocument, installExtension, registerExtensions } from './extensions/extensionHooks'
import { chooseTextService, readCollabState } from './extensions/extensionLookups'
import type { KnownExtensions } from './extensions/KnownExtensions'
import { FocusAnnotationExtension } from './FocusAnnotationExtension'
import { clearUnusedDoms, destroyViewer } from './lifecycle/destroyViewer'
import * as documents from './lifecycle/documents'
import * as startOptions from './lifecycle/startOptions'
import { updateWorkerSrc } from './lifecycle/updateWorkerSrc'
import { getElementsAt, getEntriesAt } from './queries/annotationQueries'
import * as blocks from './queries/blockQueries'
import * as information from './queries/documentInformation'
import { drawPageImage } from './queries/drawPageImage'
import * as selection from './queries/selectionQueries'
import * as text from './queries/textQueries'
import { ToolbarControl } from './ToolbarControl'
import type { AuthorData, UserService } from './UserService'

export type { AuthorData, UserService }

export interface MouseBehaviorConfig {
  dbClick: SelectionMode
  /** The third and the fourth click. */
  thriceClick: SelectionMode
  dbClickOnCell?: SelectionMode
}

type Listener<Name extends keyof ViewerEvents> = (data: ViewerEvents[Name]) => void

/**
 * One viewer, as `createViewer` gives it: the list of what it can do. The how is in the folders beside this file.
 * Page numbers count from 1 and page indexes from 0. Rects are in points of the unrotated page, origin top left.
 */
export class PdfViewerApp extends ViewerApplication implements EngineViewerApp, LayerApplication {
  declare readonly eventBus: ViewerEventBus
  readonly viewerReady = createCapability<true>()
  /** Resolves when the first document is shown. It never rejects: a failure is announced as "documenterror". */
  readonly readyPromise = this.viewerReady.promise
  destroyed = false
  /** The document's title, and the default name of its exports. */
  fileName = ''

  readonly toolbarControl: ToolbarControl = new ToolbarControl(this)
  readonly annotationManager: AnnotationManager
  readonly sidebarManager = new SidebarManager({ containerEle: this.appConfig.mainContainer })
  readonly widgetMenu = this.AppOptions.get('showAnnotationMenu') ? new WidgetMenu() : null
  readonly UIManager: UIManager
  readonly extensionsMap = new Map<string, Extension>()

  readonly customAnnotClassMap = new Map<string, CustomAnnotClass>()
  readonly customAnnotConfigMap = new Map<string, CustomAnnotConfig>()
  /** By the name of a kind or of a custom type. */
  customOperations: Partial<Record<string, ToolbarOperations>> = {}
  /** From the name of a kind to the custom type that is drawn in its place. */
  readonly nativeTypeReplacements = new Map<string, string>()
  /** Page numbers by id, where they are known. No page and no export may take these annotations from the file again. */
  readonly removedAnnotations = new Map<string, number | undefined>()
  readonly userService: UserService = { currentUser: { author: '匿名', avatar: '', authorID: '' } }
  readonly mouseBehaviorConfig: MouseBehaviorConfig = { dbClick: 'SelectWord', thriceClick: 'SelectElement' }

  tormelTransport: TormelTransport | null = null
  readonly imageCache = new PageImageCache()
  readonly renderStack: RenderJob[] = []
  rendering = false
  layers: DocumentLayer[] | null = null

  readonly #textService = new SelectTextService()
  readonly #scroller: AnnotationScroller = new AnnotationScroller(this)
  #annotationHandlers?: AbortController
  /** False until the first document, which finds the engine and the managers ready for it. */
  #isUsed = false
  #destruction?: Promise<void>

  // Start. The base's constructor runs `initFields` and `onCreate` and begins `initialize` before any field is set.

  constructor(appConfig: ViewerConfiguration & { eventBus: ViewerEventBus }, appOptions: GlobalAppOptions) {
    super(appConfig, appOptions)
    this.annotationManager = new AnnotationManager(appConfig.eventBus)
    this.appContainer.classList.add(VIEWER_ROOT_CLASS)
    this.widgetMenu?.eventBus.on('widgetMenuItemChange', (item) => types.applyAnnotationType(this, item.widgetType))
    if (this.widgetMenu) this.appContainer.append(this.widgetMenu.dom)
    const builtIn = [new FocusAnnotationExtension(), this.#textService]
    registerExtensions(this, [...(appOptions.get('extensions') ?? []), ...builtIn])
    // After the extensions, of which it activates the one that belongs to its first tool.
    this.UIManager = new UIManager({ app: this })
    routeWidgetEvents(this)
    this.handleEvents()
    followSidebarLayers(this)
    appConfig.eventBus._on('documentinit', () => announceDocument(this), { signal: this.lifetime })
    this.initializedPromise.catch((reason) => documents.reportStartFailure(this, reason))
  }

  override initFields(): void {
    super.initFields()
    // The fragment of the page's address is the host's route, not a place in the document.
    this.initialBookmark = null
  }

  override onCreate(): void {
    startOptions.applyStartOptions(this.AppOptions)
    startOptions.savePreferenceOptions(this.AppOptions)
    super.onCreate()
  }

  override async initialize(appConfig: ViewerConfiguration): Promise<void> {
    const usesEngine = !this.useDefaultRenderEngine
    await Promise.all([updateWorkerSrc(this, 'workerSrc'), usesEngine && updateWorkerSrc(this, 'TormelWorkerSrc')])
    await super.initialize(appConfig)
  }

  /** The storage is shared by all viewers, so what it holds never wins over this viewer's caller. */
  override async _readPreferences(): Promise<void> {
    const own = startOptions.getOwnPreferences(this.AppOptions)
    await super._readPreferences()
    this.AppOptions.setAll(own)
  }

  override async _initializeViewerComponents(): Promise<void> {
    documents.prepareTormelWorker(this)
    await super._initializeViewerComponents()
  }

  override createPDFViewer(options: PDFViewerOptions): AnnotationPDFViewer {
    const { disableAnnotation } = this
    return new AnnotationPDFViewer({ ...options, disableAnnotation }, this.AppOptions.get('overrideWatchScroll'))
  }

  // Documents, and the end

  override async getDocument(parameters: DocumentParameters) {
    if (this.#isUsed) documents.prepareNextDocument(this)
    this.#isUsed = true
    return documents.startLoading(this, parameters)
  }

  override setInitialView(hash?: string | null, modes?: ViewModes): void {
    super.setInitialView(hash || startOptions.getInitialHash(this.AppOptions.get('defaultScaleValue') || 'auto'), modes)
  }

  override setTitle(title: string): void {
    this.fileName = title
    if (this.AppOptions.get('enableAutoUpdateTitle')) super.setTitle(title)
  }

  /** Forgets the drawings and the scrolling that still wait, and the choice of layers. */
  reset(): void {
    this.renderStack.length = 0
    this.rendering = false
    this.layers = null
    this.#scroller.cancel()
  }

  override close(): Promise<void> {
    this.#isUsed = true
    return documents.closeDocument(this, () => super.close())
  }

  clearUnusedDoms(): void {
    clearUnusedDoms(this)
  }

  /** Ends the viewer in whatever state it is. A second call waits for the first. */
  destroy(): Promise<void> {
    this.#destruction ??= destroyViewer(this)
    return this.#destruction
  }

  // The viewer and its pages

  get renderEngine(): string {
    return this.AppOptions.get('renderEngine') ?? ''
  }

  /** The PDF library draws alone. */
  get useDefaultRenderEngine(): boolean {
    return this.renderEngine === RenderEngine.PDFJS
  }

  get disableAnnotation(): boolean {
    return this.AppOptions.get('annotationMode') === AnnotationMode.DISABLE
  }

  get enableRangeRequest(): boolean {
    return !this.AppOptions.get('disableRange')
  }

  get appContainer(): HTMLElement {
    return this.appConfig.appContainer
  }

  get tormelWorker(): Worker | null {
    return this.tormelTransport?.worker ?? null
  }

  get docId(): string | undefined {
    return this.pdfLoadingTask?.docId
  }

  get onePageRendered(): Promise<unknown> {
    return this.readyPromise.then(() => this.pdfViewer?.onePageRendered)
  }

  get pages(): PageView[] {
    return this.pdfViewer?._pages ?? []
  }

  getMountedPages(): PageView[] {
    return this.pages.filter(({ renderingState }) => renderingState === RenderingStates.FINISHED)
  }

  /** A page has a layer from its first drawing until it has been out of sight for long. */
  getPageLayer(pageNumber: number): PageAnnotationLayerBuilder | undefined {
    const layer = this.pages[pageNumber - 1]?.annotationLayer
    return layer instanceof PageAnnotationLayerBuilder ? layer : undefined
  }

  getThumbnailImage(pageNumber: number) {
    return information.getThumbnailImage(this, pageNumber)
  }

  getOutline() {
    return information.getOutline(this)
  }

  getLayer(): Promise<DocumentLayer[] | null> {
    return information.getLayer(this)
  }

  setLayer(layers: DocumentLayer[] | null): void {
    showLayers(this, layers)
  }

  // Events

  addEventListener<Name extends keyof ViewerEvents>(name: Name, listener: Listener<Name>, options?: ListenerOptions) {
    this.eventBus.on(name, listener, options)
  }

  removeEventListener<Name extends keyof ViewerEvents>(name: Name, listener: Listener<Name>): void {
    this.eventBus.off(name, listener)
  }

  /** Removes the viewer's own listeners too. */
  removeAllEventListener(name?: keyof ViewerEvents): void {
    this.eventBus.clear(name)
  }

  handleEvents(): void {
    this.#annotationHandlers?.abort()
    this.#annotationHandlers = handleEvents(this)
  }

  // Extensions

  installExtension(extension: Extension & Required<Pick<Extension, 'install'>>): void {
    installExtension(this, extension)
  }

  getExtensionByName<Name extends keyof KnownExtensions>(name: Name): KnownExtensions[Name] | undefined
  getExtensionByName(name: string): Extension | undefined
  getExtensionByName(name: string): Extension | undefined {
    return this.extensionsMap.get(name)
  }

  get collabService() {
    return this.getExtensionByName('collaboration')
  }

  get collabState(): unknown[] {
    return readCollabState(this)
  }

  get popupListExtension() {
    return this.getExtensionByName('popupList')
  }

  get hasPopupList(): boolean {
    return this.extensionsMap.has('popupList')
  }

  get popupAnnotationList() {
    return this.popupListExtension?.popupList
  }

  get textDiffExtension() {
    return this.getExtensionByName('text-diff')
  }

  startTextDiffAnnotRender(keepRendering = false): void {
    this.textDiffExtension?.textDiffAnnotationRender.startRender(keepRendering)
  }

  stopTextDiffAnnotRender(): void {
    this.textDiffExtension?.textDiffAnnotationRender.stopRender()
  }

  selectTextService(pageIndex: number): TextService {
    return chooseTextService(this, pageIndex, this.#textService)
  }

  // Custom types, and what the mouse draws

  registerAnnotation(parent: AnnotationType, config: CustomAnnotConfig, replaceNativeWhenDrawing = false): void {
    types.registerAnnotation(this, parent, config, replaceNativeWhenDrawing)
  }

  registerAnnotationOperation(type: types.TypeReference, position: CtrlBarType, option: OperationOption): void {
    types.registerAnnotationOperation(this, type, position, option)
  }

  getToolbarOperations(query: types.ToolbarQuery): ToolbarOperations {
    return types.getToolbarOperations(this, query)
  }

  get currentAnnotType(): string {
    return this.UIManager.currentAnnotType
  }

  /** With "Null" the mouse draws nothing. */
  changeAnnotationType(type: types.TypeReference): void {
    types.changeAnnotationType(this, type)
  }

  configMouseBehavior(config: Partial<MouseBehaviorConfig>): void {
    Object.assign(this.mouseBehaviorConfig, config)
  }

  convertWidgetToAnnotation(widget: AnnotationWidget, popup: AnnotationData | null = null): AnnotationData | null {
    return conversion.convertWidgetToAnnotation(this, widget, popup)
  }

  createAnnotationsBasedSelectionData(data: AnnotationData, popup: AnnotationData): void {
    conversion.createAnnotationsBasedSelectionData(this, data, popup)
  }

  genPopupData(data: AnnotationData): AnnotationData {
    return genPopupData(data)
  }

  // Annotations. One whose page has not been drawn yet has a record, but null for its element.

  get annotationService(): AnnotationService {
    return createAnnotationService(this)
  }

  /** Stores the very objects, without telling a collaboration. */
  insertAnnotation(dataList: readonly AnnotationData[] = []): (AnnotationElement | null)[] {
    return records.insertAnnotation(this, dataList)
  }

  updateAnnotations(dataList: readonly AnnotationData[], options?: UpdateAnnotOptions): void {
    records.updateAnnotations(this, dataList, options)
  }

  /** Removes an annotation with its parts on other pages, its replies and its popup. False when there is no record of it. */
  removeAnnotationById(id: string): boolean {
    return records.removeAnnotation(this, id)
  }

  removeAnnotationByType(type: types.TypeReference): void {
    this.annotationManager.removeByType(types.toTypeName(type) ?? '')
  }

  removeAllAnnotation(): void {
    this.annotationManager.removeAll()
  }

  getAnnotationById(id: string): AnnotationElement | null {
    return this.annotationManager.getById(id)?.el ?? null
  }

  getAnnotationByPage(pageNumber: number): (AnnotationElement | null)[] {
    return this.annotationManager.getByPage(pageNumber).map(({ el }) => el)
  }

  filterAnnotation(filter?: records.ElementFilter): AnnotationElement[] {
    return records.filterAnnotation(this, filter)
  }

  getFocusAnnotation(): AnnotationElement[] {
    return this.filterAnnotation(({ focus }) => focus)
  }

  /** @deprecated Use `removeAnnotationById`. */
  removeAnnotation(id: string): boolean {
    return this.removeAnnotationById(id)
  }

  /** @deprecated Use `filterAnnotation`. */
  getAnnotations(filter?: records.ElementFilter): AnnotationElement[] {
    return this.filterAnnotation(filter)
  }

  /** An element that is neither stored nor placed on a page. */
  createAnnotationElement(parameters: ElementParameters): AnnotationElement | null {
    return AnnotationElementFactory.create(parameters)
  }

  attachPopupRelatedItem(popup: PopupAnnotationElement): void {
    popup.popupAnnotRelatedItem = new PopupAnnotRelatedItem({ annotData: popup.data, app: this, annot: popup })
  }

  setAnnotationToFront(id: string): void {
    bringToFront(this, (element) => element.id === id)
  }

  setAnnotationToFrontViaType(type: types.TypeReference): void {
    bringToFront(this, ({ subtype, customType }) => [subtype, customType].includes(types.toTypeName(type) ?? ''))
  }

  /** Returns at once; on a page that has yet to be drawn the scrolling follows when it is. */
  scrollToAnnotation(pageNumber: number, id: string, focus = true, options?: ScrollIntoViewOptions): void {
    this.#scroller.scrollTo(pageNumber, id, focus, options)
  }

  annotScrollIntoView(element: AnnotationElement, options?: ScrollIntoViewOptions): void {
    this.#scroller.scrollIntoView(element, options)
  }

  toggleHiddenTextDiffAnnotations(hidden = true): void {
    this.UIManager.toggleHiddenTextDiffAnnotations(hidden)
  }

  // Authors

  setUserService(service: Partial<UserService>): void {
    Object.assign(this.userService, service)
  }

  changeAuthorDefaultInfo(data: AuthorData): void {
    authors.changeAuthorDefaultInfo(this, data)
  }

  changeAnnotationProps(authorID: string, data: AuthorData): void {
    authors.changeAnnotationProps(this, authorID, data)
  }

  // Export. Both resolve once the download has begun.

  exportPdfFile(options: exporting.AnnotationExportOptions = {}): Promise<void> {
    return exporting.exportPdfFile(this, options)
  }

  /** Writes the comparison service's comments into the file instead of the viewer's annotations. */
  exportPdfForTavrelle(comments: readonly CommentThread[], options: exporting.ExportOptions = {}): Promise<void> {
    return exporting.exportPdfForTavrelle(this, comments, options)
  }

  // Printing

  override triggerPrinting(): Promise<void> {
    return printIfComplete(this, () => super.triggerPrinting())
  }

  readAnnotationsForPaper(pageIndex: number): Promise<string | undefined> {
    return readAnnotationsForPaper(this, pageIndex)
  }

  // Questions about text, elements and annotations

  getPageText(pageNumber: number) {
    return text.getPageText(this, pageNumber)
  }

  getRangeTextByRects(rects: readonly Readonly<Rect>[], pageNumber: number): Promise<string> {
    return text.getRangeTextByRects(this, rects, pageNumber)
  }

  /** With `isByCenterPoint`, only characters of the element that lies under the rect's centre. */
  getAllCharBoxInSquare(pageNumber: number, rect: Readonly<Rect>, isByCenterPoint = false) {
    return text.getAllCharBoxInSquare(this, pageNumber, rect, isByCenterPoint)
  }

  getTextInRectWithoutLineBreak(pageNumber: number, rect: Readonly<Rect>): Promise<string> {
    return text.getTextInRectWithoutLineBreak(this, pageNumber, rect)
  }

  isScannedPage(pageIndex: number): Promise<boolean> {
    return text.isScannedPage(this, pageIndex)
  }

  /** The first page's rotation. */
  getPageRotation(): Promise<number> | undefined {
    return this.tormelTransport?.getPageRotation(0)
  }

  drawPageImage(pageNumber: number, scale: number) {
    return drawPageImage(this, pageNumber, scale)
  }

  getElementByRect(pageNumber: number, rect: Readonly<Rect>) {
    return blocks.getElementByRect(this, pageNumber, rect)
  }

  getTableCellsByClickedCell(cell: TableCellBlock) {
    return blocks.getTableCellsByClickedCell(this, cell)
  }

  getParagraphMerged(pageNumber: number, x: number, y: number, isPdfCoord = false) {
    return blocks.getParagraphMerged(this, pageNumber, [x, y], isPdfCoord)
  }

  getElementBySelection(useTableCellsText = true) {
    return selection.getElementBySelection(this, useTableCellsText)
  }

  getElementByWidget(widget: AnnotationWidget, useTableCellsText = true) {
    return selection.getElementByWidget(this, widget, useTableCellsText)
  }

  /** Here and in the next, x and y are CSS pixels of the page's annotation layer. */
  getAnnotationByCoord(pageNumber: number, x: number, y: number): AnnotationEntry | undefined {
    return getEntriesAt(this, pageNumber, [x, y]).at(0)
  }

  getAllAnnotationsInCoord(pageNumber: number, x: number, y: number): AnnotationElement[] {
    return getElementsAt(this, pageNumber, [x, y])
  }

  // What the engine is told for later questions

  /** The engine lays the page's text out around these blocks from now on. */
  async setElementBlock(pageNumber: number, outlines: ElementBlockInfo[]): Promise<void> {
    await requireEngine(this).setElementBlock({ pageIndex: pageNumber - 1, outlines })
  }

  async setWasmConfigItem<Key extends keyof EngineConfig>(key: Key, value: EngineConfig[Key]): Promise<void> {
    await requireEngine(this).setWasmConfig({ [key]: value })
  }

  loadTextSegment(): void {
    // It fails only when the document does, which is reported on its own.
    this.tormelTransport?.loadDocSegment().catch(() => {})
  }
}
