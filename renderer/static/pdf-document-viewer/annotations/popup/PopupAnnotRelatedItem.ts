import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { AnnotationElement } from '../AnnotationElement'
import { AnnotRelatedItem, type AnnotRelatedItemOptions } from './AnnotRelatedItem'
import { PopupAnnotationElement } from './PopupAnnotationElement'
import type { PopupViewProps } from './PopupAnnotationElementUI.vue'
import type { AlignAnnotInfo } from './PopupElement'
import type { PopupPosition } from './PopupPosition'

/** The entry of a comment thread: its card shows the annotation with the replies, and what is written there is stored. */
export class PopupAnnotRelatedItem extends AnnotRelatedItem {
  #annot: PopupAnnotationElement

  constructor({ annot, ...options }: AnnotRelatedItemOptions & { annot: PopupAnnotationElement }) {
    super(options)
    this.#annot = annot
  }

  setAnnot(element: PopupAnnotationElement): void {
    this.#annot = element
  }

  /** The viewer knows an element only once it has been rendered. */
  override get annot(): PopupAnnotationElement {
    const registered = super.annot
    return registered instanceof PopupAnnotationElement ? registered : this.#annot
  }

  get alignAnnotInfo(): AlignAnnotInfo | null {
    return this.annot.alignAnnotInfo
  }

  setAlignAnnotInfo(element: AnnotationElement, refresh = false): void {
    this.annot.setAlignAnnotInfo(element, refresh)
  }

  override get pagePos(): PopupPosition {
    const [, top, left] = this.alignAnnotInfo?.outline ?? this.outlineOf(this.annot.parentData)
    return { top, left }
  }

  override get alignAnnotPageNumber(): number {
    return this.alignAnnotInfo?.pageNumber ?? Number(this.annotData.pageNumber)
  }

  override get popupComponentProps(): PopupViewProps {
    const { annot } = this
    const toEntry = (record: AnnotationData, avatar?: string): AnnotationData => ({
      ...record,
      avatar,
      editable: annot.checkEditable(record.authorID),
    })
    return {
      ...this.placement,
      annotationData: toEntry(this.getParentAnnotationElement()?.toJSON() ?? annot.parentData, this.avatar),
      annotationPopupData: annot.data,
      replyAnnotationData: annot.replyData.map((reply) => toEntry(reply, annot.replyAvatar[reply.id])),
    }
  }

  override togglePopup(focus: boolean, scroll = false): void {
    this.annot.togglePopup(focus, scroll)
  }

  override bindComponentEvents(): void {
    super.bindComponentEvents()
    const view = this.popupComponent
    view?.on<string>('add-reply', ({ detail }) => this.annot.addReply(detail))
    view?.on<AnnotationData>('update-annotation-data', ({ detail }) =>
      this.annotationService.updateAnnotations([detail]),
    )
    view?.on<string>('remove-annotation-data', ({ detail }) => this.annotationService.removeAnnotation(detail))
  }

  /**
   * A comment is stored with the whole record that the card holds of its annotation. So the card must also learn of
   * changes that draw nothing, such as a table's new line, or the next comment would undo them.
   */
  protected override takeRecord(data: AnnotationData): boolean {
    if (data.id !== this.annotData.parentId) return super.takeRecord(data)
    this.annot.parentData = data
    return true
  }
}
