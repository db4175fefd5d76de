import type { AnnotationData } from '@viewer/core/annotationRecords'

/** In CSS pixels. */
export interface PopupPosition {
  top: number
  left: number
}

/** What the view of a comment thread shows. Each record carries its author's `avatar` and whether it is `editable`. */
export interface PopupViewProps {
  customClass: string[]
  /** The annotation, whose own comment is the first entry. */
  annotationData: AnnotationData
  annotationPopupData: Pick<AnnotationData, 'id'>
  replyAnnotationData: AnnotationData[]
  pos?: PopupPosition
  canReply?: boolean
}
