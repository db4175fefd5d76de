import { AnnotationType } from '../viewerUtils'
import { AnnotationData, type AnnotationFields } from './AnnotationData'

/** An edit of a block of text, shown as proofreading marks. */
export class TextDiffAnnotationData extends AnnotationData {
  constructor(fields: AnnotationFields) {
    super(fields, AnnotationType.TextDiff)
    this.subj = 'TextDiff'
    this.diffTextList = ['', '']
  }
}
