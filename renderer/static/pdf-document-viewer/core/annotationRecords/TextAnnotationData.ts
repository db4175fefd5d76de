import { AnnotationType } from '../viewerUtils'
import { AnnotationData, type AnnotationFields } from './AnnotationData'

/** A note pinned to the page or, with `inReplyTo`, a reply to another annotation. */
export class TextAnnotationData extends AnnotationData {
  constructor(fields: AnnotationFields & { inReplyTo?: string }) {
    super(fields, AnnotationType.Text)
    this.state = null
    this.stateModel = null
    this.name = 'Comment'
    this.subj = 'Text'
    if (fields.inReplyTo) {
      this.inReplyTo = fields.inReplyTo
      this.replyType = 'R'
    }
  }
}
