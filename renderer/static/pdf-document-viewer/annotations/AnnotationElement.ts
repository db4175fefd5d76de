import { colorToHex } from '@viewer/core/annotationObjects/colorToHex'
import type { AnnotationColor, AnnotationData, DatasetEntry } from '@viewer/core/annotationRecords'
import type { ViewerEventBus } from '@viewer/core/library/ViewerEventBus'
import {
  AnnotationType,
  getViewportInfo,
  type OutlineType,
  type Point,
  RESIZE_POINTS,
  type Rect,
  type ResizePoint,
  toDatasetEntries,
  toViewRect,
  ViewerEventName,
  type ViewportInfo,
  viewForRecord,
} from '@viewer/core/viewerUtils'
import type { AnnotationService } from './AnnotationService'
import type { AnnotationWidget, WidgetConfig, WidgetParameters } from './AnnotationWidget'
import type { DomEventName, ElementEventName, ForwardedEventName } from './annotationEvents'
import type { ControlBar } from './controlBar/ControlBar'
import { createTagList } from './createTagList'
import { DEFAULT_ELEMENT_EVENTS, isIdentificationType } from './customTypes/CustomAnnotConfig'
import { validateCustomType } from './customTypes/validateCustomType'
import type { ElementOptions, ElementParameters } from './ElementParameters'
import type { PageInfo } from './PageInfo'
import { isPopupElement, type PopupElement } from './popup/PopupElement'
import { ResizeAbility, type ResizeConfig } from './resize/ResizeAbility'
import { setBoxProperties } from './setBoxProperties'
import { removeDataAttributes, setDataAttributes } from './setDataAttributes'

/**
 * One stored record on a drawn page. It owns the widget that draws the record and adds what a stored annotation has
 * beyond a drawing: identity, focus, lock, tags, resize handles, its popup and its control bar.
 *
 * `createWidget` runs inside this constructor, before a subclass has its own fields. A kind's constructor then calls
 * `buildView`. Kinds that draw nothing on the page have `null` for `Widget`.
 */
export abstract class AnnotationElement<Widget extends AnnotationWidget | null = AnnotationWidget | null> {
  readonly id: string
  readonly subtype: string
  readonly widget: Widget
  readonly annotationService: AnnotationService
  readonly ignoreBorder: boolean
  data: AnnotationData
  customType?: string
  /** The address of the author's picture, for the kinds that show one. */
  avatar?: string
  container: HTMLElement
  layer?: HTMLElement
  tagsContainer?: HTMLElement
  tagUL?: HTMLUListElement
  controlBar?: ControlBar
  className: string[]
  dataset: DatasetEntry[]
  /** The container's DOM events that go to the application bus. Read once, by `render`. */
  events: readonly DomEventName[] = DEFAULT_ELEMENT_EVENTS
  resizeAbility: ResizeAbility | null = null
  resizePoints: readonly ResizePoint[] = RESIZE_POINTS
  isResizeEnable: boolean
  editable: boolean
  autoFocusOnClick = true
  autoFocusOnEnter = false
  initialized = false
  destroyed = false
  readonly #isIdentification: boolean
  #isAlwaysShow = true
  #isAlwaysShowControlBar = false
  #focus = false
  #tags: string[] = []

  constructor(
    readonly parameters: ElementParameters,
    { ignoreBorder = false }: ElementOptions = {},
  ) {
    const { data, annotationService } = parameters
    this.id = data.id
    this.subtype = AnnotationType[data.annotationType]
    this.data = data
    this.ignoreBorder = ignoreBorder
    this.annotationService = annotationService
    this.dataset = [...this.setCommonFieldsBasedData(data)]
    this.className = ['annotation', ...(data.classNames ?? [])]
    this.tagsContainer = parameters.tagsContainer
    this.layer = parameters.layer
    this.editable = this.checkEditable(data.authorID)
    this.#isIdentification = Boolean(data.identification) || isIdentificationType(data.customType)
    this.isResizeEnable = !this.#isIdentification
    // Before there is a widget: once announced it would stay on the page with no element to remove it.
    this.validateCustomType(data.customType)

    this.widget = this.createWidget(
      { ...parameters, zIndex: annotationService.getWidgetMaxZIndex(this.pageNumber) + 1 },
      { ignoreBorder, useViewRotation: this.#isIdentification, allowCrossPageBoundary: this.#isIdentification },
    )
    this.container = this.widget?.dom ?? document.createElement('div')
    if (!this.widget) return
    annotationService.UIEventBus.dispatch(ViewerEventName.WIDGET_CREATED, this.widget)
    this.tags = data.tags ?? []
  }

  abstract createWidget(parameters: WidgetParameters, config: WidgetConfig): Widget

  /** Whether a drawing that has just ended is worth keeping. */
  check(): boolean {
    return true
  }

  get eventBus(): ViewerEventBus {
    return this.annotationService.APPEventBus
  }

  /** The current user's display name, with which new marks and replies are signed. */
  get author(): string | undefined {
    return this.parameters.author()
  }

  get isPopup(): boolean {
    return this.subtype === 'Popup'
  }

  get content(): SVGElement | null {
    return this.widget?.contentEl ?? null
  }

  // Life

  protected buildView(): void {
    this.initialize(this.data)
    this.container = this.createView(this.data)
    this.onOutlineUpdated()
  }

  initialize(data: AnnotationData): void {
    this.validateCustomType(data.customType)
    this.#updatePopup()
  }

  createView(data: AnnotationData): HTMLElement {
    this.addAttributes(this.container, data)
    return this.container
  }

  /** Gives the node for the page layer to attach, or null for an annotation that has none. */
  render(): HTMLElement | null {
    if (this.isAlwaysShow) {
      this.addClass('always-show')
      this.setTagVisible(true)
    }
    if (!this.locked && this.subtype !== 'SelectText') {
      for (const type of this.events) this.container.addEventListener(type, this.triggerEvent)
    }
    this.initialized = true
    this.announce(ViewerEventName.ANNOT_RENDERED)
    return this.container
  }

  update(data: AnnotationData): HTMLElement | null {
    this.validateCustomType(data.customType, true)
    const previousType = this.customType
    const ownDataset = this.setCommonFieldsBasedData(data)
    if (this.widget) this.widget.data = data
    this.tags = data.tags ?? []
    this.updateViewByData(data)
    this.#updatePopup()
    if ((previousType ?? '') !== (this.customType ?? '')) {
      this.announce(ViewerEventName.CHANGE_CUSTOM_TYPE)
      if (this.customType) this.#takeLookOf(this.customType, ownDataset)
    }
    this.updateAttributes(this.container, data)
    return this.container
  }

  updateViewByData(data: AnnotationData): void {
    this.widget?.updateByData(data)
    this.onOutlineUpdated()
  }

  /** Takes the record and gives its data attributes as pairs, which is also how the record holds them afterwards. */
  setCommonFieldsBasedData(data: AnnotationData): DatasetEntry[] {
    const entries = toDatasetEntries(data.dataset)
    if (entries) data.dataset = entries
    this.data = data
    this.customType = data.customType
    return entries ?? []
  }

  toJSON(): AnnotationData {
    return { ...this.data, rect: this.widget?.getViewBoxRect() ?? this.data.rect, tags: this.tags }
  }

  destroy(): void {
    if (this.destroyed) return
    this.destroyed = true
    this.tagUL?.remove()
    this.tagUL = undefined
    this.tagsContainer = undefined
    this.annotationService.removeAnnotation(this.id)
    this.eventBus.dispatch(ViewerEventName.ANNOT_DESTROYED, this)
  }

  /** A destroyed element keeps silent: the end of a drag that outlived it would store its record again. */
  protected announce(eventName: ElementEventName): void {
    if (!this.destroyed) this.eventBus.dispatch(eventName, this)
  }

  readonly triggerEvent = (event: Event): void => {
    const type = this.events.find((name) => name === event.type)
    if (!type) return
    const eventName: ForwardedEventName = `annot-${type}`
    this.eventBus.dispatch(eventName, { eventName, annotation: this, event })
    if (event.type === 'mouseenter' && this.autoFocusOnEnter) this.focus = true
    // The release of a drag within one mark counts as a click on it, but that user is after the text.
    if (event.type !== 'click' || !this.autoFocusOnClick || this.annotationService.hasDraggedOverText()) return
    // The press has taken the keyboard from a thread that is open already.
    if (this.focus) this.getPopupAnnotationElement()?.focusRelyEditor()
    this.focus = true
  }

  // Classes and attributes

  addAttributes(el: HTMLElement, data: AnnotationData): void {
    el.dataset.subtype = this.subtype
    this.#writeAttributes(el, data)
  }

  updateAttributes(el: HTMLElement, data: AnnotationData): void {
    this.#writeAttributes(el, data)
    this.widget?.applyStyles(el, data)
  }

  addClass(...names: string[]): void {
    this.container.classList.add(...names)
  }

  removeClass(...names: string[]): void {
    this.container.classList.remove(...names)
  }

  parseColor(color?: AnnotationColor): string | null {
    return colorToHex(color)
  }

  validateCustomType(type?: string, checkParent = false): void {
    validateCustomType(type, this.annotationService.customAnnotClassMap, checkParent ? this.subtype : undefined)
  }

  #writeAttributes(el: HTMLElement, { customType, subj }: AnnotationData): void {
    el.classList.add(...this.className)
    if (customType) el.dataset.customType = customType
    if (subj) el.dataset.subj = subj
    setDataAttributes(el, this.dataset)
  }

  #takeLookOf(customType: string, ownDataset: DatasetEntry[]): void {
    const { classNames = [], dataset = [] } = this.annotationService.customAnnotConfigMap.get(customType) ?? {}
    this.removeClass(...this.className)
    removeDataAttributes(this.container, this.dataset)
    this.className = ['annotation', ...classNames]
    this.dataset = [...ownDataset, ...dataset]
  }

  // Geometry, in CSS pixels of the page as shown

  get pageInfo(): PageInfo {
    return this.parameters.getPageInfo()
  }

  get pageNumber(): number {
    return this.pageInfo.pageNumber
  }

  get scale(): number {
    return this.pageInfo.scale
  }

  get viewport(): PageInfo['viewport'] {
    return this.pageInfo.viewport
  }

  get viewportInfo(): ViewportInfo {
    return getViewportInfo(this.pageInfo, this.#isIdentification)
  }

  get outline(): OutlineType {
    return this.widget?.outline ?? this.parseRect(this.data.rect)
  }

  get width(): number {
    return this.widget?.width ?? 0
  }

  get height(): number {
    return this.widget?.height ?? 0
  }

  get startPoint(): Point {
    const [x, y] = this.outline
    return [x, y]
  }

  get ctrlBarPoint(): Point {
    return this.startPoint
  }

  get transformCoordinates(): { x: number; y: number } {
    const [x, y] = this.outline
    return { x, y }
  }

  getTransformStyleAttr(sign = 1): string {
    const [x, y] = this.outline
    return sign > 0 ? `translate(${x}, ${y})` : `translate(${-x}, ${-y})`
  }

  get zIndex(): number {
    return this.widget?.zIndex ?? 0
  }

  set zIndex(value: number) {
    if (this.widget) this.widget.zIndex = value
  }

  parseRect(rect: Readonly<Rect>): OutlineType {
    return toViewRect(viewForRecord(this.viewportInfo, rect), rect)
  }

  setOutline(outline: Readonly<OutlineType>): void {
    this.widget?.setOutline(outline)
    this.onOutlineUpdated()
  }

  onOutlineUpdated(): void {
    this.#positionTagList()
    this.syncWithPopupAnnotationView()
    if (this.initialized) this.announce(ViewerEventName.OUTLINE_CHANGE)
  }

  // Gestures

  move(dx: number, dy: number): void {
    this.widget?.move(dx, dy)
    this.onOutlineUpdated()
  }

  moveEnd(start: Readonly<Point>): void {
    this.widget?.moveEnd(start)
    this.announce(ViewerEventName.MOVE_END)
  }

  get isDrawing(): boolean {
    return this.widget?.isDrawing ?? false
  }

  drawing(x: number, y: number, x0: number, y0: number): void {
    this.widget?.drawing(x, y, x0, y0)
  }

  async drawingEnd(focus = this.focus, check = true): Promise<void> {
    if (check && !this.check()) return this.destroy()
    this.widget?.handleDrawEnd()
    this.focus = focus
    this.announce(ViewerEventName.ANNOT_CREATED)
  }

  /** The handles replace the widget's own, so that the element hears of a resize. */
  createResizeAbility(overrides: Partial<ResizeConfig> = {}): ResizeAbility | null {
    if (!this.widget) return null
    this.widget.resizeAbility = new ResizeAbility({
      dom: this.widget.svg,
      borderWidth: this.data.borderStyle?.width,
      getContext: () => ({ outline: this.outline, resizePoints: this.resizePoints }),
      onDimensionsUpdated: (outline) => this.setOutline(outline),
      onResizeDone: () => this.announce(ViewerEventName.RESIZE_END),
      ...overrides,
    })
    return this.widget.resizeAbility
  }

  enableResize(): void {
    if (!this.editable || !this.isResizeEnable) return
    this.addClass('resizable')
    this.resizeAbility?.enable()
  }

  disableResize(): void {
    if (!this.editable) return
    this.removeClass('resizable')
    this.resizeAbility?.disable()
  }

  checkEditable(authorID?: string): boolean {
    return !authorID || authorID === this.parameters.authorID()
  }

  // States

  get focus(): boolean {
    return this.#focus
  }

  set focus(focus: boolean) {
    if (focus === this.#focus) return
    this.#focus = focus
    this.container.classList.toggle('focus', focus)
    if (focus) this.enableResize()
    else this.disableResize()
    this.announce(focus ? ViewerEventName.ANNOT_FOCUS : ViewerEventName.BLUR)
    this.setTagVisible(focus)

    const popup = this.getPopupAnnotationElement()
    // Refreshed, since another part of the annotation may have opened it beside itself already.
    if (focus) popup?.setAlignAnnotInfo(this, true)
    popup?.toggleVisible(focus)
  }

  get locked(): boolean {
    return this.widget?.isFrozen ?? false
  }

  set locked(locked: boolean) {
    if (locked) this.widget?.freeze()
    else this.widget?.unfreeze()
  }

  get isAlwaysShow(): boolean {
    return this.#isAlwaysShow
  }

  set isAlwaysShow(value: boolean) {
    if (!value) this.isAlwaysShowControlBar = false
    this.container.classList.toggle('always-show', value)
    this.#isAlwaysShow = value
    this.setTagVisible(value)
  }

  get isAlwaysShowControlBar(): boolean {
    return this.#isAlwaysShowControlBar
  }

  set isAlwaysShowControlBar(value: boolean) {
    if (value && !this.#isAlwaysShow) throw new Error('Property "isAlwaysShow" must first be set to true')
    this.#isAlwaysShowControlBar = value
    this.setCtrlBarVisibility(value)
  }

  setControlBar(bar?: ControlBar): void {
    this.controlBar = bar
  }

  setCtrlBarVisibility(visible = false): void {
    this.announce(visible ? ViewerEventName.SHOW_CTRL : ViewerEventName.HIDE_CTRL)
  }

  // Tags

  get tags(): string[] {
    return this.#tags
  }

  set tags(tags: string[]) {
    this.#tags = tags
    this.tagUL?.remove()
    this.tagUL = undefined
    if (!tags.length || !this.widget) return
    this.tagUL = createTagList(tags, this.id, this.customType || this.subtype)
    this.#positionTagList()
    this.setTagVisible()
    this.tagsContainer?.append(this.tagUL)
  }

  setTagVisible(force = false): void {
    this.tagUL?.classList.toggle('show', force || this.#focus || this.#isAlwaysShow)
  }

  #positionTagList(): void {
    if (this.tagUL) setBoxProperties(this.tagUL, this.outline[1], this.outline[0], this.width, this.height)
  }

  // Relations

  getParentAnnotationElement(): AnnotationElement | null {
    const { parentId, inReplyTo } = this.parameters.data
    const id = parentId || inReplyTo
    return id ? this.annotationService.getAnnotationById(id) : null
  }

  getPopupAnnotationElement(): PopupElement | null {
    const { popupId } = this.parameters.data
    const element = popupId ? this.annotationService.getAnnotationById(popupId) : null
    return isPopupElement(element) ? element : null
  }

  /** A popup that is shared with other parts of the annotation stays beside the part it is aligned with. */
  syncWithPopupAnnotationView(): void {
    const popup = this.getPopupAnnotationElement()
    if (popup && (popup.alignAnnotInfo?.id ?? this.id) === this.id) popup.setAlignAnnotInfo(this)
  }

  #updatePopup(): void {
    const popup = this.getPopupAnnotationElement()
    popup?.update(popup.data)
  }

  async getAvatar(): Promise<string | undefined> {
    const { authorID } = this.parameters.data
    return authorID ? this.annotationService.getAvatar(authorID) : undefined
  }

  /** Hands the author's avatar to `use` when it arrives. Without one the annotation is merely shown plain. */
  protected loadAvatar(use: (avatar?: string) => void): void {
    this.getAvatar().then(use, (error) => console.warn('The avatar of an annotation could not be loaded', error))
  }

  async getText(): Promise<string> {
    return this.widget?.getText() ?? ''
  }
}
