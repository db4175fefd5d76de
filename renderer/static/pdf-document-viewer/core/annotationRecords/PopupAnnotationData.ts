import { AnnotationType } from '../viewerUtils'
import { AnnotationData, type AnnotationFields } from './AnnotationData'

/** The comment thread of the annotation `parentId`. */
export class PopupAnnotationData extends AnnotationData {
  constructor(fields: AnnotationFields & Pick<AnnotationData, 'parentId' | 'parentRect' | 'parentType'>) {
    super(fields, AnnotationType.Popup)
    this.parentId = fields.parentId
    this.parentRect = fields.parentRect
    this.parentType = fields.parentType
  }
}

export function genPopupData(data: AnnotationData): PopupAnnotationData {
  const { id, subtype, rect, pageNumber, titleObj, contentsObj, authorID } = data
  const copied = structuredClone({ rect, pageNumber, titleObj, contentsObj, authorID })
  return new PopupAnnotationData({ ...copied, parentId: id, parentRect: rect, parentType: subtype })
}
