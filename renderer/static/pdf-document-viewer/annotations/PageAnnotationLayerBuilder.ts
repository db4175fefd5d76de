import { isReply } from '@viewer/core/annotationObjects/isReply'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { NullL10n } from '@viewer/core/library/chrome/L10n'
import type { PageView } from '@viewer/core/library/PageView'
import type { PageViewport } from '@viewer/core/library/pdfLibrary'
import { AnnotationLayerBuilder, type AnnotationLayerBuilderOptions } from '@viewer/core/library/viewerComponents'
import { AnnotationType, type Rect, ViewerEventName } from '@viewer/core/viewerUtils'
import type { AnnotationElement } from './AnnotationElement'
import type { AnnotationEntry, AnnotationManager } from './AnnotationManager'
import type { AnnotationWidget } from './AnnotationWidget'
import { createElementControlBar } from './controlBar/createElementControlBar'
import { createPageInfoReader } from './createPageInfoReader'
import type { PageElementParameters } from './ElementParameters'
import { AnnotationDataFactory } from './factories/AnnotationDataFactory'
import { AnnotationElementFactory } from './factories/AnnotationElementFactory'
import type { LayerApplication } from './LayerApplication'
import type { PageInfo } from './PageInfo'
import { isPopupElement } from './popup/PopupElement'
import { disableDrawingOn } from './setDataAttributes'
import type { WidgetPage } from './WidgetParameters'
import './styles/layer.css'
import './styles/widgets.css'
import './styles/controlBar.css'

export type { PageInfo }

export interface AnnotatedPage extends WidgetPage {
  readonly app: LayerApplication
  /** The annotations that the document itself stores for the page. */
  getAnnotations(): Promise<AnnotationData[]>
}

export interface PageAnnotationLayerOptions extends AnnotationLayerBuilderOptions {
  pdfPage: AnnotatedPage & AnnotationLayerBuilderOptions['pdfPage']
  pageView: PageView
  l10n?: { translate(root: HTMLElement): unknown }
}

/** The parameters of every element of one page. */
export interface AnnotationConfig extends PageElementParameters {
  pageView: PageView
  /** The viewport last drawn, with y upward. */
  viewport: PageViewport | null
}

function createContainer(className: string): HTMLDivElement {
  const container = disableDrawingOn(document.createElement('div'))
  container.className = className
  return container
}

function attach(node: Element, parent: Element): void {
  if (node.parentNode !== parent) parent.append(node)
}

/** A new layer stacks the elements as the page's last one did. Records that have none yet come on top. */
function byStackingOrder(a: AnnotationEntry, b: AnnotationEntry): number {
  return (a.el?.zIndex ?? Number.MAX_SAFE_INTEGER) - (b.el?.zIndex ?? Number.MAX_SAFE_INTEGER)
}

/**
 * The element over one page's image that holds its annotations, their control bars, tags and popups. It stands in
 * for the PDF library's annotation layer: the page view calls `render` after every drawing of the page, and `cancel`
 * when it drops the page. The elements outlive it, and the next layer of the page takes them over.
 */
export class PageAnnotationLayerBuilder extends AnnotationLayerBuilder {
  override readonly div = document.createElement('div')
  readonly popupContainer = createContainer('popup-container')
  readonly controlBarContainer = createContainer('control-bar-container')
  readonly tagsContainer = createContainer('tags-container')
  readonly pageView: PageView
  readonly dataFactory: AnnotationDataFactory
  readonly annotationConfig: AnnotationConfig

  constructor(readonly options: PageAnnotationLayerOptions) {
    super(options)
    const { pageView, pdfPage } = options
    const { annotationService, customAnnotClassMap } = this.app
    this.pageView = pageView
    this.annotationConfig = {
      layer: this.div,
      tagsContainer: this.tagsContainer,
      pdfPage,
      pageView,
      viewport: null,
      getPageInfo: createPageInfoReader(pageView),
      CustomAnnotClass: customAnnotClassMap,
      annotationService,
      author: () => annotationService.getAuthorInfo().author,
      authorID: () => annotationService.getAuthorInfo().authorID,
    }
    this.dataFactory = new AnnotationDataFactory(this.pageInfo)
    this.div.className = 'annotationLayer annotation-canvas'
    this.div.append(this.popupContainer, this.controlBarContainer, this.tagsContainer)
    // At once: "pagerendered" comes before `render`, and its listeners already draw their marks.
    pageView.div.append(this.div)
  }

  get app(): LayerApplication {
    return this.options.pdfPage.app
  }

  get pageNumber(): number {
    return this.pageView.id
  }

  get annotationManager(): AnnotationManager {
    return this.app.annotationManager
  }

  get CustomAnnotClass(): LayerApplication['customAnnotClassMap'] {
    return this.app.customAnnotClassMap
  }

  get pageInfo(): PageInfo {
    return this.annotationConfig.getPageInfo()
  }

  /** A new record of this page by the current user; `type` is the name of a kind or of a custom type. */
  readonly createAnnotDatas = (type: string, rect: Rect): AnnotationData | null => {
    const author = this.annotationConfig.annotationService.getAuthorInfo()
    return this.dataFactory.create(type, this.CustomAnnotClass.get(type)?.ParentType, rect, author)
  }

  /** Rejects with the first failure, after everything that can be drawn has been. The page view logs it. */
  override async render({ viewport }: { viewport: PageViewport }): Promise<void> {
    const failures: unknown[] = []
    const attempt = (step: () => unknown) => {
      try {
        step()
      } catch (error) {
        failures.push(error)
      }
    }
    this.annotationConfig.viewport = viewport.clone({ dontFlip: true })
    this.#adoptPageImage()
    for (const { data } of this.annotationManager.getByPage(this.pageNumber).sort(byStackingOrder)) {
      if (!this.#isInPopupList(data)) attempt(() => this.renderAnnot(data))
    }
    for (const widget of this.#getLoneWidgets()) attempt(() => this.#refreshWidget(widget))
    await this.#takeOverStoredAnnotations(attempt)
    await (this.options.l10n ?? NullL10n).translate(this.div)
    if (failures.length) throw failures[0]
  }

  /** The page view looks for its own layers among its direct children only, so it gets them back before it cleans up. */
  override cancel(): void {
    super.cancel()
    this.pageView.div.prepend(...this.div.querySelectorAll(':scope > :is(.canvasWrapper, .textLayer)'))
  }

  /** The layer holds the page's image, so it stays in sight while the page is drawn again. */
  override hide(): void {}

  /** Draws a record, or brings its element up to date. Null for a kind that has no element. */
  renderAnnot(data: AnnotationData): AnnotationElement | null {
    const existing = this.annotationManager.getById(data.id)?.el
    if (existing) return this.#updateElement(existing, data)
    if (data.annotationType === AnnotationType.Popup) return this.renderPopupAnnotation(data)

    const element = AnnotationElementFactory.create({ ...this.annotationConfig, data })
    if (!element) return null
    const container = element.render()
    this.renderControlBar(element)
    this.#place(element, container)
    return element
  }

  renderPopupAnnotation(data: AnnotationData): AnnotationElement | null {
    const parentData = this.annotationManager.getById(data.parentId ?? '')?.data
    if (!parentData || (parentData.annotationType !== AnnotationType.Text && this.app.hasPopupList)) return null

    const replyData = this.annotationManager.getReplies(parentData)
    const popup = AnnotationElementFactory.create({ ...this.annotationConfig, data, parentData, replyData })
    if (!isPopupElement(popup)) return null
    this.app.attachPopupRelatedItem(popup)
    this.#place(popup, popup.render())
    return popup
  }

  renderWidget(widget: AnnotationWidget): void {
    const { subtype, inReplyTo } = widget.data
    if (subtype === 'Text' && inReplyTo) return
    if (subtype === 'SelectText') widget.addClass('highlight-wrapper')
    attach(widget.dom, this.div)
  }

  renderControlBar(element: AnnotationElement): void {
    element.setControlBar(createElementControlBar(element, this.app))
    this.#attachControlBar(element)
  }

  toogleHighlightAnnot(element: AnnotationElement): void {
    element.container.classList.toggle('highlight-wrapper', element.data.subj === 'Highlight')
  }

  /** Inside the layer the image is what highlights blend with, and a press on it reaches the drawing tools. */
  #adoptPageImage(): void {
    const wrapper = this.pageView.canvas?.parentElement
    if (!wrapper || wrapper.parentNode === this.div) return
    wrapper.classList.add('annotation-bg')
    this.div.querySelector(':scope > .annotation-bg')?.remove()
    this.div.prepend(wrapper)
  }

  /** The popups of notes stay on the page even where there is a list. */
  #isInPopupList({ annotationType, parentType }: AnnotationData): boolean {
    return annotationType === AnnotationType.Popup && parentType !== 'Text' && this.app.hasPopupList
  }

  /** The widgets that no element keeps up to date: selections and drawings in progress. */
  #getLoneWidgets(): AnnotationWidget[] {
    const widgets = this.app.UIManager?.widgetManager.getWidgetsByPage(this.pageNumber) ?? []
    return widgets.filter((widget) => this.annotationManager.getById(widget.id)?.el?.widget !== widget)
  }

  #refreshWidget(widget: AnnotationWidget): void {
    this.renderWidget(widget)
    widget.update()
  }

  /** Takes the document's own annotations of the page into the registry the first time, and does nothing after that. */
  async #takeOverStoredAnnotations(attempt: (step: () => void) => void): Promise<void> {
    const { annotationManager: manager, pageNumber } = this
    // The PDF library's own page would answer with objects that are no records.
    if (manager.hasRendered(pageNumber) || this.app.useDefaultRenderEngine) return
    // Before the wait, so that a render that starts meanwhile does not read them too.
    manager.setRendered(pageNumber)
    const { resetCount } = manager
    try {
      const stored: AnnotationData[] = await this.options.pdfPage.getAnnotations()
      if (manager.resetCount !== resetCount) return
      const current = stored.filter((data) => this.#isStillWanted(data))
      for (const data of current) attempt(() => manager.setData(data, false))
      manager.setComplete(pageNumber)
      if (this.app.collabService) this.#announceDeleted(stored)
    } catch (error) {
      if (manager.resetCount !== resetCount) return
      manager.setRendered(pageNumber, false)
      throw error
    }
  }

  /**
   * What happened to an annotation before its page was drawn counts for more than the file: the host has given it back
   * as a user left it in an earlier session, or it was deleted. Where a collaboration knows the page, its list counts too.
   */
  #isStillWanted(data: AnnotationData): boolean {
    const { annotationManager: manager, collabService } = this.app
    if (manager.has(data.id) || this.#isDeleted(data)) return false
    const pageRef = collabService?.getPageRef(this.pageNumber)
    return !collabService || !pageRef || collabService.hasAnnotation(data, pageRef)
  }

  /** A thread goes with its annotation. */
  #isDeleted(data: AnnotationData): boolean {
    const { annotationManager: manager, removedAnnotations } = this.app
    const parentId = isReply(data) ? data.inReplyTo : data.parentId
    return [data.id, parentId ?? ''].some((id) => removedAnnotations.has(id) && !manager.has(id))
  }

  /** While the page was unread there was no record by which the others could have been told. */
  #announceDeleted(stored: readonly AnnotationData[]): void {
    for (const data of stored.filter((each) => this.#isDeleted(each))) {
      this.annotationManager.eventBus.dispatch(ViewerEventName.ANNOT_REMOVED, { data, triggerRemote: true })
    }
  }

  #updateElement(element: AnnotationElement, data: AnnotationData): AnnotationElement {
    element.layer = this.div
    element.tagsContainer = this.tagsContainer
    const container = element.update(data)
    this.#attachControlBar(element)
    if (!this.#isInPopupList(data)) this.#place(element, container)
    return element
  }

  #attachControlBar({ controlBar }: AnnotationElement): void {
    if (controlBar?.ctrls.size) attach(controlBar.wrapper, this.controlBarContainer)
  }

  #place(element: AnnotationElement, container: HTMLElement | null): void {
    if (!container) return
    this.toogleHighlightAnnot(element)
    attach(container, element.isPopup ? this.popupContainer : this.div)
  }
}
