import { colorToHex } from '@viewer/core/annotationObjects/colorToHex'
import { type AnnotationData, TextAnnotationData } from '@viewer/core/annotationRecords'
import { mountComponent } from '@viewer/core/mountComponent'
import { POPUP_OFFSET, ViewerEventName } from '@viewer/core/viewerUtils'
import { AnnotationElement } from '../AnnotationElement'
import type { ElementParameters } from '../ElementParameters'
import PopupAnnotationElementUI from './PopupAnnotationElementUI.vue'
import type { PopupAnnotRelatedItem } from './PopupAnnotRelatedItem'
import type { AlignAnnotInfo, PopupElement } from './PopupElement'
import type { PopupPosition } from './PopupPosition'

/** How far the popup's colour lies from its record's toward white. */
const PALENESS = 0.7

/**
 * The comment thread of an annotation, its parent. It draws nothing itself: its card is mounted by `render` when it
 * stands on the page, or by a list beside the pages. It is open while it has the `focus`, which follows the parent's.
 */
export class PopupAnnotationElement extends AnnotationElement<null> implements PopupElement {
  override className = ['popup-annotation']
  override isResizeEnable = false
  /** The parent as last stored. There is nothing else of it while its page has not been drawn. */
  parentData: AnnotationData
  readonly replyData: AnnotationData[]
  replyAvatar: Record<string, string>
  alignAnnotInfo: AlignAnnotInfo | null = null
  listPos: PopupPosition = { top: 0, left: 0 }
  /** Set by whoever made the element, before anything else is asked of it. */
  popupAnnotRelatedItem?: PopupAnnotRelatedItem

  constructor(parameters: ElementParameters) {
    super(parameters)
    const { data, parentData = data, replyData = [] } = parameters
    this.parentData = parentData
    this.replyData = replyData
    this.avatar = parentData.avatar
    this.replyAvatar = Object.fromEntries(replyData.map(({ id, avatar = '' }) => [id, avatar]))
    this.buildView()
    const parent = this.getParentAnnotationElement()
    if (parent) this.setAlignAnnotInfo(parent)
  }

  get color(): string | null {
    return colorToHex(this.data.color, PALENESS)
  }

  createWidget(): null {
    return null
  }

  // Life

  override initialize(data: AnnotationData): void {
    super.initialize(data)
    this.loadAvatar((avatar) => this.setAvatar(avatar))
  }

  override render(): HTMLElement {
    const entry = this.popupAnnotRelatedItem
    if (entry) {
      const props = entry.popupComponentProps
      entry.popupComponent = mountComponent(PopupAnnotationElementUI, { target: this.container, props })
      entry.bindComponentEvents()
    }
    this.announce(ViewerEventName.ANNOT_RENDERED)
    return this.container
  }

  /**
   * The card reads the parent and the replies as they are now, so the popup's own record is of no concern.
   * Gives null while it stands on a page already, where the page layer is to leave it.
   */
  override update(): HTMLElement | null {
    const isInPlace = this.container.isConnected || !this.#isOnPages
    // What it stood beside has gone out of sight with its page. The next part to be drawn takes it.
    if (!isInPlace) this.alignAnnotInfo = null
    this.#refreshAndPlace()
    this.loadAvatar((avatar) => this.setAvatar(avatar))
    return isInPlace ? null : this.container
  }

  refresh(): void {
    this.popupAnnotRelatedItem?.refresh()
  }

  override destroy(): void {
    super.destroy()
    this.popupAnnotRelatedItem?.popupComponent?.destroy()
    this.container.remove()
  }

  // Replies and avatars

  addReply(text: string): void {
    const parent = this.getParentAnnotationElement()?.toJSON() ?? { ...this.parentData }
    const [x, y] = parent.rect
    const reply = new TextAnnotationData({
      rect: [x, y, x + POPUP_OFFSET, y + POPUP_OFFSET],
      pageNumber: parent.pageNumber,
      titleObj: { str: this.author ?? '', dir: 'ltr' },
      contentsObj: { str: text, dir: 'ltr' },
      authorID: this.parameters.authorID(),
      inReplyTo: parent.id,
    })
    parent.replyIds = [...(parent.replyIds ?? []), reply.id]
    this.annotationService.updateAnnotations([parent], { updateModificationDate: false })
    this.annotationService.updateAnnotations([reply])
  }

  updateReply(reply: AnnotationData): void {
    const index = this.replyData.findIndex(({ id }) => id === reply.id)
    if (index < 0) this.replyData.splice(this.#findPlace(reply), 0, reply)
    else this.replyData[index] = { ...this.replyData[index], ...reply }
    this.#refreshAndPlace()
  }

  removeReply(id: string): void {
    const index = this.replyData.findIndex((reply) => reply.id === id)
    if (index >= 0) this.replyData.splice(index, 1)
    this.#refreshAndPlace()
  }

  setAvatar(avatar?: string): void {
    this.avatar = avatar
    this.refresh()
  }

  updateReplyAvatar(id: string, avatar: string): void {
    this.replyAvatar = { ...this.replyAvatar, [id]: avatar }
    this.refresh()
  }

  // Opening and closing

  /** What the parent calls when it gains or loses the focus. */
  toggleVisible(open: boolean): void {
    this.focus = open
    if (open) requestAnimationFrame(() => this.focusRelyEditor())
  }

  /** What the user's click on the card or in the list calls: it opens the thread by focusing the parent. */
  togglePopup(focus: boolean, scroll = false): void {
    const { annotationService } = this
    const { id, pageNumber, popupId } = this.parentData
    // A click on an open card must not lead away from the part beside it, which may be on a later page.
    const isBesidePart = this.focus && this.#isOnPages
    if (annotationService.getCurrentPageNumber() !== this.data.pageNumber && !isBesidePart) {
      if (focus) annotationService.scrollToAnnotation(pageNumber, id, true, { block: 'center' })
    } else if (scroll) this.getParentAnnotationElement()?.container.scrollIntoView()

    const parts = popupId ? annotationService.getAnnotations((element) => element.data.popupId === popupId) : []
    for (const part of parts) part.focus = focus
    // A parent that had the focus before this popup existed has no change to pass on.
    if (parts.length && this.focus !== focus) this.toggleVisible(focus)
  }

  focusRelyEditor(): void {
    requestAnimationFrame(() => this.popupAnnotRelatedItem?.popupComponent?.focusEditor())
  }

  // Place

  setAlignAnnotInfo(element: AnnotationElement, refresh = false): void {
    const { id, pageNumber, outline } = element
    this.alignAnnotInfo = { id, pageNumber, outline }
    this.#standOnPageOf(element)
    if (refresh) this.refresh()
    this.listPopupSetPosCallback()
  }

  setListPos(pos: Partial<PopupPosition>): void {
    this.listPos = { ...this.listPos, ...pos }
    this.refresh()
  }

  /** Has the list, if the card stands in one, find its place again. */
  listPopupSetPosCallback(): void {
    const entry = this.popupAnnotRelatedItem
    entry?.listPopupSetPosCallback?.(entry)
  }

  /** A host may give the replies back in any order; the parent lists them in that of the thread. */
  #findPlace({ id }: AnnotationData): number {
    const { replyIds = [] } = this.parentData
    const laterIds = replyIds.includes(id) ? replyIds.slice(replyIds.indexOf(id) + 1) : []
    const next = this.replyData.findIndex((reply) => laterIds.includes(reply.id))
    return next < 0 ? this.replyData.length : next
  }

  #refreshAndPlace(): void {
    this.refresh()
    this.listPopupSetPosCallback()
  }

  /** Not in a list beside them. */
  get #isOnPages(): boolean {
    return this.popupAnnotRelatedItem?.pin === false
  }

  /** The card's position counts from the page of the part beside it. The page of the first part need not be drawn. */
  #standOnPageOf({ layer }: AnnotationElement): void {
    if (!this.#isOnPages || !layer || layer.contains(this.container)) return
    layer.querySelector(':scope > .popup-container')?.append(this.container)
  }
}
