import type { AnnotationElement } from '@viewer/annotations/AnnotationElement'
import { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import { sortBy } from 'lodash-es'
import { createViewer } from '../createViewer'
import type { ViewerAppOptions } from '../options/ViewerAppOptions'
import type { PdfViewerApp } from '../PdfViewerApp'
import { ContainerLayout } from './ContainerLayout'
import { type ContainerEvents, forwardEvents } from './containerEvents'
import { type ContainerMark, DataStore, type DocumentId, type MarkItem, marksToAnnotations } from './DataStore'
import type { DocumentEntry } from './DocumentEntry'
import { RelationLine, type RelationLineConfig } from './RelationLine'
import { registerCustomTypes } from './registerCustomTypes'

export const DEFAULT_RELATION_LINE_CONFIG: Readonly<RelationLineConfig> = {
  color: 'blue',
  width: 1,
  lineStyle: 'solid',
}

export const CONTAINER_DEFAULT_OPTIONS: Readonly<ViewerAppOptions> = {
  renderEngine: 'pdfium',
  enableAutoUpdateTitle: false,
  disableViewerToolbar: false,
  locale: 'zh-CN',
  showAnnotationMenu: true,
  annotationMode: 1,
  disableDocAnnotation: false,
  textLayerMode: 1,
  disableHistory: false,
  enableXfa: false,
}

/** The time that a page gets to be drawn after a jump to it, in milliseconds. */
const JUMP_TIME = 250

export interface ContainerOptions {
  /** With it the container renders at once. */
  el?: HTMLElement
  documents: DocumentEntry[]
  options?: ViewerAppOptions
}

interface DocumentViewer {
  app: PdfViewerApp
  /** Gives null when the viewer is destroyed before it has shown its document. */
  ready: Promise<PdfViewerApp | null>
}

type Inserted = (AnnotationElement | null)[]

/** A main document on the left, one of several sub documents on the right, and a line between marks of the two. */
export class PdfViewerContainer {
  el?: HTMLElement
  readonly documents: DocumentEntry[]
  readonly pdfOptions: ViewerAppOptions
  readonly eventBus = new ViewerEventBus<ContainerEvents>()
  readonly dataStore = new DataStore()
  /** Viewers stand here once they show their document. */
  mainDocumentApp: PdfViewerApp | null = null
  subDocumentApps: Record<string, PdfViewerApp> = {}
  relationLine: RelationLine | null = null
  #layout: ContainerLayout | null = null
  /** Every viewer, also those that are still loading. */
  readonly #viewers = new Map<DocumentEntry, DocumentViewer>()
  #currentSubDocument?: DocumentEntry
  #currentSubDocumentMark: ContainerMark | null = null
  /** The current mark has yet to be scrolled to. Later drawings of its page leave the view where the user has it. */
  #isSeekingMark = false

  constructor({ el, documents, options }: ContainerOptions) {
    this.documents = documents
    this.pdfOptions = { ...CONTAINER_DEFAULT_OPTIONS, ...options }
    this.eventBus._on('annotation-click', (click) => this.#startLine(click))
    this.eventBus._on('pagerendered', ({ document, data }) => this.#drawPage(document, data.pageNumber))
    if (el) this.#startRendering(el)
  }

  get mainDocument(): DocumentEntry | undefined {
    return this.documents.find(({ isMain }) => isMain)
  }

  get subDocuments(): DocumentEntry[] {
    return this.documents.filter(({ isMain }) => !isMain)
  }

  // Life

  /** Resolves when the main document and the first sub document are shown. */
  async render(el: HTMLElement): Promise<void> {
    this.destroy()
    const layout = new ContainerLayout(el)
    this.el = el
    this.#layout = layout
    layout.splitLine.addEventListener('dragend', (event) => this.onSplitDraggend(event))
    window.addEventListener('click', this.#closeFindBars)
    if (this.relationLine) this.relationLine.container = layout.root

    if (this.mainDocument) await this.#openViewer(this.mainDocument, layout).ready
    // The host may have chosen a sub document meanwhile.
    const first = this.#currentSubDocument ?? this.subDocuments.at(0)
    if (first && this.#layout === layout) await this.changeSubDocument(first.id)
  }

  async rerender(): Promise<void> {
    if (this.el) this.#startRendering(this.el)
  }

  destroy(): void {
    this.destoryDocumentApps()
    this.#layout?.remove()
    this.#layout = null
    window.removeEventListener('click', this.#closeFindBars)
  }

  destoryDocumentApps(): void {
    for (const { app } of this.#viewers.values()) {
      void app.destroy()
      app.appContainer.remove()
    }
    this.#viewers.clear()
    this.mainDocumentApp = null
    this.subDocumentApps = {}
    this.#currentSubDocument = undefined
    this.#currentSubDocumentMark = null
    this.relationLine?.clean()
    this.relationLine?.removeScrollEventlistener()
  }

  #startRendering(el: HTMLElement): void {
    this.render(el).catch((error: unknown) => console.error('The documents could not be shown', error))
  }

  // The layout

  get container(): HTMLElement | null {
    return this.#layout?.root ?? null
  }

  get leftDocumentContainer(): HTMLElement | undefined {
    return this.#layout?.leftColumn
  }

  get rightDocumentContainer(): HTMLElement | undefined {
    return this.#layout?.subColumn
  }

  get centerSlot(): HTMLElement | undefined {
    return this.#layout?.centerSlot
  }

  get rightTopSlot(): HTMLElement | undefined {
    return this.#layout?.rightTopSlot
  }

  get tabSlot(): HTMLElement | undefined {
    return this.#layout?.tabSlot
  }

  get splitDom(): HTMLElement | undefined {
    return this.#layout?.splitLine
  }

  set enableSplit(isEnabled: boolean) {
    this.splitDom?.classList.toggle('visible', isEnabled)
  }

  setCenterSlot(content: Element): void {
    this.centerSlot?.replaceChildren(content)
  }

  setTabSlot(content: Element): void {
    this.tabSlot?.replaceChildren(content)
  }

  setRightTopSlot(content: Element): void {
    this.rightTopSlot?.replaceChildren(content)
    this.enableSplit = true
  }

  /** Lets the content above the sub document end where the split line was dropped. */
  onSplitDraggend({ clientY }: MouseEvent): void {
    const content = this.rightTopSlot?.firstElementChild
    if (content instanceof HTMLElement) content.style.height = `${clientY - content.getBoundingClientRect().top}px`
  }

  // Viewers

  async changeSubDocument(id: DocumentId): Promise<PdfViewerApp | null> {
    const layout = this.#layout
    const entry = this.subDocuments.find((document) => String(document.id) === String(id))
    if (!layout || !entry) {
      console.warn(layout ? '没有找到文档' : '请先调用render生成右边文档容器')
      return null
    }
    const { ready } = this.#viewers.get(entry) ?? this.#openViewer(entry, layout)
    // A hidden viewer keeps its size, so a line that ends in it would go on pointing at the other document.
    if (this.relationLine?.end?.container === this.#subViewer?.appContainer && entry !== this.#currentSubDocument) {
      this.relationLine?.clearPoint('end')
      this.relationLine?.clean()
    }
    this.#currentSubDocument = entry
    for (const [other, { app }] of this.#viewers) {
      app.appContainer.classList.toggle('hidden', !other.isMain && other !== entry)
    }
    return ready
  }

  jumpToPage(app: PdfViewerApp | null | undefined, pageNumber: number): void {
    app?.toolbarControl.goPageByNumber(pageNumber)
  }

  get #subViewer(): PdfViewerApp | undefined {
    return this.#currentSubDocument && this.#viewers.get(this.#currentSubDocument)?.app
  }

  #openViewer(entry: DocumentEntry, layout: ContainerLayout): DocumentViewer {
    const element = document.createElement('div')
    element.dataset.id = String(entry.id)
    const column = entry.isMain ? layout.leftColumn : layout.subColumn
    const app = createViewer(column.appendChild(element), {
      ...this.pdfOptions,
      ...entry.options,
      defaultUrl: entry.url,
    })
    const viewer = { app, ready: this.#connectWhenShown(app, entry, layout) }
    this.#viewers.set(entry, viewer)
    return viewer
  }

  async #connectWhenShown(app: PdfViewerApp, entry: DocumentEntry, layout: ContainerLayout) {
    await Promise.race([app.readyPromise, new Promise((resolve) => app.lifetime.addEventListener('abort', resolve))])
    if (app.destroyed) return null
    registerCustomTypes(app, entry.registWidgets ?? [], layout)
    forwardEvents(app, entry, this.eventBus)
    if (entry.isMain) this.mainDocumentApp = app
    else this.subDocumentApps[entry.id] = app
    for (const { id } of app.getMountedPages()) this.#drawPage(entry, id)
    return app
  }

  readonly #closeFindBars = ({ target }: MouseEvent): void => {
    if (target instanceof Element && target.closest('[data-id="viewFind"], [data-id="findbar"]')) return
    for (const { app } of this.#viewers.values()) app.findBar?.close()
  }

  // Marks

  /** Pages that are drawn already keep what they show. */
  setData(data: MarkItem[]): void {
    this.dataStore.data = data
  }

  /** Shows a mark of the store in its document, in place of the marks there, and ends the line at it. */
  async drawSubDocumentMark(mark: ContainerMark): Promise<PdfViewerApp | null> {
    this.#currentSubDocumentMark = mark
    this.#isSeekingMark = false
    const app = await this.changeSubDocument(mark.docId)
    if (mark !== this.#currentSubDocumentMark) return app
    this.relationLine?.clean()
    if (!app) return null
    this.#isSeekingMark = true
    this.jumpToPage(app, mark.pages[0] + 1)
    removeMarks(app)
    for (const { id } of app.getMountedPages()) this.#showCurrentMark(id)
    return app
  }

  /** Draws marks that need not be in the store, as does the next. */
  async drawMarks(app: PdfViewerApp | null | undefined, marks: readonly ContainerMark[]): Promise<Inserted | null> {
    return app?.insertAnnotation(toRecordsByPage(marks)) ?? null
  }

  async drawMarksAndScrollFirstMark(
    app: PdfViewerApp | null | undefined,
    marks: readonly ContainerMark[],
    options: ScrollIntoViewOptions = { block: 'center' },
  ): Promise<Inserted | null> {
    if (!app) return null
    const records = toRecordsByPage(marks)
    const first = records.at(0)
    if (!first) return []
    this.jumpToPage(app, first.pageNumber)
    await new Promise((resolve) => setTimeout(resolve, JUMP_TIME))
    if (app.destroyed) return null
    const elements = app.insertAnnotation(records)
    app.scrollToAnnotation(first.pageNumber, first.id, false, options)
    return elements
  }

  /** Does what a user's click on the annotation would. */
  clickAnnotation(id: string): void {
    const elements = Array.from(this.#viewers.values(), ({ app }) => app.getAnnotationById(id))
    elements.find(Boolean)?.container.dispatchEvent(new MouseEvent('click'))
  }

  #drawPage(entry: DocumentEntry, pageNumber: number): void {
    if (entry.isMain) this.#showMainMarks(entry, pageNumber)
    else if (entry === this.#currentSubDocument) this.#showCurrentMark(pageNumber)
  }

  #showMainMarks({ id }: DocumentEntry, pageNumber: number): void {
    const wasStartAway = this.relationLine?.start?.el.isConnected === false
    this.mainDocumentApp?.insertAnnotation(this.dataStore.getAnnotations(id, pageNumber))
    // A page that was out of sight for long gets its marks back only after the scrolling that the line follows.
    if (wasStartAway) this.relationLine?.draw()
  }

  #showCurrentMark(pageNumber: number): void {
    const [app, entry, mark] = [this.#subViewer, this.#currentSubDocument, this.#currentSubDocumentMark]
    if (!app || !mark || String(mark.docId) !== String(entry?.id)) return
    const last = app.insertAnnotation(this.dataStore.getAnnotations(mark.docId, pageNumber, mark.id)).at(-1)
    if (!last || pageNumber !== mark.pages[0] + 1) return
    if (this.#isSeekingMark) app.scrollToAnnotation(pageNumber, last.id, false, { block: 'center' })
    this.#isSeekingMark = false
    this.setLineEndPointToSubDocumentAnnotation(last)
  }

  // The line

  initRelationLine(config: RelationLineConfig = DEFAULT_RELATION_LINE_CONFIG): void {
    if (!this.container) return
    this.relationLine?.clean()
    this.relationLine?.removeScrollEventlistener()
    this.relationLine = new RelationLine(this.container, config)
  }

  setLineEndPointToSubDocumentAnnotation({ container: target }: AnnotationElement): void {
    const app = this.#subViewer
    if (app) this.setLineEndPointToRightTop(app.appContainer, app.appConfig.mainContainer, target)
  }

  setLineEndPointToRightTop(column: HTMLElement | null, scrollContainer: Element | null, target: Element): void {
    if (column) this.relationLine?.setEndPoint({ el: target, container: column, scrollContainer })
    this.relationLine?.clean()
    this.relationLine?.draw()
  }

  /** The host hears of the click next, and ends the line by showing the counterpart. */
  #startLine({ document, data }: ContainerEvents['annotation-click']): void {
    if (!document.isMain) return
    this.relationLine?.clean()
    this.#currentSubDocumentMark = null
    for (const app of Object.values(this.subDocumentApps)) removeMarks(app)
    this.relationLine?.setStartPoint({ el: data.annotation.container, container: this.leftDocumentContainer })
  }
}

/** Readers' comments and the document's own annotations stay. A collaboration has never heard of the marks. */
function removeMarks({ annotationManager: manager }: PdfViewerApp): void {
  for (const { data } of manager.filter(({ data }) => data.markId !== undefined)) manager.remove(data.id, false)
}

function toRecordsByPage(marks: readonly ContainerMark[]) {
  return sortBy(marksToAnnotations(marks), 'pageNumber')
}
