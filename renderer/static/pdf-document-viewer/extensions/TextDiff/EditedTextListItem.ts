import { AnnotRelatedItem } from '@viewer/annotations/popup/AnnotRelatedItem'
import type { PopupViewProps } from '@viewer/annotations/popup/PopupAnnotationElementUI.vue'

/** The card of an edited paragraph. It shows the new text, and frames the paragraph when it is opened. */
export class EditedTextListItem extends AnnotRelatedItem {
  /** The typing is done under the paragraph, which must not be scrolled away from. */
  override readonly scrollsToCard = false

  override get popupComponentProps(): PopupViewProps {
    const props = super.popupComponentProps
    const { contentsObj, diffTextList } = this.annotData
    const record = {
      ...props.annotationData,
      contentsObj: { dir: 'ltr', ...contentsObj, str: diffTextList?.[1] ?? '' },
    }
    return { ...props, annotationData: record, annotationPopupData: record }
  }

  override togglePopup(open: boolean, scroll = false): void {
    super.togglePopup(open, scroll)
    const { pageNumber, indexes } = this.annotData
    if (open && indexes) void this.app.textDiffExtension?.textDiffUIService.showEditBox(pageNumber, indexes)
  }
}
