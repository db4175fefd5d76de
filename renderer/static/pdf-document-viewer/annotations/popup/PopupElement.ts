import type { AnnotationData } from '@viewer/core/annotationRecords'
import type { OutlineType } from '@viewer/core/viewerUtils'
import type { AnnotationElement } from '../AnnotationElement'

export interface AlignAnnotInfo {
  id: string
  pageNumber: number
  outline: OutlineType
}

/** What other annotations ask of the element that shows their comment thread. */
export interface PopupElement extends AnnotationElement {
  /** The annotation it stands beside; of one that spans pages, the part last focused. */
  alignAnnotInfo: AlignAnnotInfo | null
  setAlignAnnotInfo(element: AnnotationElement, refresh?: boolean): void
  toggleVisible(visible: boolean): void
  focusRelyEditor(): void
  updateReply(reply: AnnotationData): void
  updateReplyAvatar(id: string, avatar: string): void
  removeReply(id: string): void
}

export function isPopupElement(element?: AnnotationElement | null): element is PopupElement {
  return element?.isPopup === true
}
