import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { MountedComponent } from '@viewer/core/mountComponent'
import { getViewportInfo, type OutlineType, toViewRect, ViewerEventName } from '@viewer/core/viewerUtils'
import type { AnnotationElement } from '../AnnotationElement'
import type { AnnotationService } from '../AnnotationService'
import type { AnnotationUpdatedEvent } from '../annotationEvents'
import type PopupAnnotationElementUI from './PopupAnnotationElementUI.vue'
import type { PopupViewProps } from './PopupAnnotationElementUI.vue'
import type { PopupPosition } from './PopupPosition'

export type PopupView = MountedComponent<typeof PopupAnnotationElementUI>

export interface AnnotRelatedItemOptions {
  annotData: AnnotationData
  app: PdfViewerApp
}

/**
 * Ties an annotation to the card that shows it, on its page or in a list beside the pages, and keeps the card up to
 * date until the annotation is destroyed. The card of a plain annotation is for reading only.
 */
export class AnnotRelatedItem {
  readonly annotId: string
  readonly app: PdfViewerApp
  /** The list scrolls the card into view when it opens. */
  readonly scrollsToCard: boolean = true
  annotData: AnnotationData
  /** A list has adopted the entry and decides where its card stands. */
  pin = false
  listPos: PopupPosition = { top: 0, left: 0 }
  /** Set by whoever mounts the view. */
  popupComponent?: PopupView
  listPopupToggleCallback?: (focus: boolean) => void
  listPopupSetPosCallback?: (entry: AnnotRelatedItem) => void
  listPopupRemoveCallback?: (annotId: string) => void

  constructor({ annotData, app }: AnnotRelatedItemOptions) {
    this.annotId = annotData.id
    this.annotData = annotData
    this.app = app
    this.bindAppEvents()
  }

  get destroyed(): boolean {
    return this.app.destroyed
  }

  get annotationService(): AnnotationService {
    return this.app.annotationService
  }

  /** Null while the annotation's page has not been drawn. */
  get annot(): AnnotationElement | null {
    return this.annotationService.getAnnotationById(this.annotId)
  }

  get avatar(): string {
    return this.annot?.avatar ?? ''
  }

  get focus(): boolean {
    return this.annot?.focus ?? false
  }

  getParentAnnotationElement(): AnnotationElement | null | undefined {
    return this.annot?.getParentAnnotationElement()
  }

  setAnnotData(data: AnnotationData): void {
    if (data.id === this.annotId) this.annotData = data
  }

  setListPos(pos: Partial<PopupPosition>): void {
    this.listPos = { ...this.listPos, ...pos }
    this.refresh()
  }

  refresh(): void {
    this.popupComponent?.setProps(this.popupComponentProps)
  }

  get alignAnnotPageNumber(): number {
    return this.annotData.pageNumber
  }

  /** The annotation's top right corner on its page, which need not be drawn. */
  get pagePos(): PopupPosition {
    const [, top, left] = this.annot?.outline ?? this.outlineOf(this.annotData)
    return { top, left }
  }

  get belowMiddle(): number {
    const pageView = this.app.pages.at(this.alignAnnotPageNumber - 1)
    return this.pagePos.top - (pageView?.viewport.height ?? 0) / 2
  }

  /** Where a record will be drawn. */
  protected outlineOf({ pageNumber, rect }: AnnotationData): Readonly<OutlineType> {
    const pageView = this.app.pages.at(pageNumber - 1)
    return pageView ? toViewRect(getViewportInfo(pageView), rect) : rect
  }

  get customClass(): string[] {
    if (this.pin) return this.focus ? ['focus'] : []
    return this.focus ? [] : ['hidden']
  }

  get popupComponentProps(): PopupViewProps {
    const record = { ...this.annotData, avatar: this.avatar, editable: false }
    return {
      ...this.placement,
      annotationData: record,
      annotationPopupData: record,
      replyAnnotationData: [],
      canReply: false,
    }
  }

  protected get placement(): Pick<PopupViewProps, 'pos' | 'customClass'> {
    return { pos: this.pin ? this.listPos : this.pagePos, customClass: this.customClass }
  }

  togglePopup(focus: boolean, scroll = false): void {
    const { annot, annotationService } = this
    const { pageNumber } = this.annotData
    if (annotationService.getCurrentPageNumber() !== pageNumber) {
      annotationService.scrollToAnnotation(pageNumber, this.annotId, focus, { block: 'center' })
    } else if (annot) {
      annot.focus = focus
      if (scroll) this.app.annotScrollIntoView(annot, { block: 'center' })
    }
  }

  bindComponentEvents(): void {
    this.popupComponent?.on('open-popup', () => this.togglePopup(true))
    this.popupComponent?.on('close-popup', () => this.togglePopup(false))
  }

  bindAppEvents(): void {
    this.app.addEventListener(ViewerEventName.ANNOT_UPDATED, this.#handleAnnotUpdated)
    this.app.addEventListener(ViewerEventName.ANNOT_FOCUS, this.#handleAnnotFocusOrBlur)
    this.app.addEventListener(ViewerEventName.BLUR, this.#handleAnnotFocusOrBlur)
    this.app.addEventListener(ViewerEventName.ANNOT_DESTROYED, this.#handleAnnotDestroyed)
  }

  unbindAppEvents(): void {
    this.app.removeEventListener(ViewerEventName.ANNOT_UPDATED, this.#handleAnnotUpdated)
    this.app.removeEventListener(ViewerEventName.ANNOT_FOCUS, this.#handleAnnotFocusOrBlur)
    this.app.removeEventListener(ViewerEventName.BLUR, this.#handleAnnotFocusOrBlur)
    this.app.removeEventListener(ViewerEventName.ANNOT_DESTROYED, this.#handleAnnotDestroyed)
  }

  /** The view is left to whoever mounted it. */
  destroy(): void {
    this.unbindAppEvents()
    this.listPopupRemoveCallback?.(this.annotId)
  }

  /** Takes a record that has just been stored, and tells whether it is one that the card shows. */
  protected takeRecord(data: AnnotationData): boolean {
    this.setAnnotData(data)
    return data.id === this.annotId
  }

  readonly #handleAnnotUpdated = ({ data }: AnnotationUpdatedEvent): void => {
    if (!this.takeRecord(data)) return
    this.refresh()
    this.listPopupSetPosCallback?.(this)
  }

  readonly #handleAnnotFocusOrBlur = (element: AnnotationElement): void => {
    if (element.id !== this.annotId) return
    this.refresh()
    requestAnimationFrame(() => this.listPopupToggleCallback?.(element.focus))
  }

  readonly #handleAnnotDestroyed = ({ id }: AnnotationElement): void => {
    if (id === this.annotId) this.destroy()
  }
}
