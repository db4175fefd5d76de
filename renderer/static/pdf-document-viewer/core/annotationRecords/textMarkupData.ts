import { AnnotationType, DEFAULT_ANNOTATION_COLOR } from '../viewerUtils'
import { AnnotationData, type AnnotationFields, type Quadrilateral, solidBorder } from './AnnotationData'

export const HIGHLIGHT_COLOR: readonly number[] = [250, 205, 90]
const TEXT_LINE_COLOR: readonly number[] = [251, 91, 136]

export interface TextMarkupFields extends AnnotationFields {
  quadPoints?: Quadrilateral[]
}

/** Filled runs of text; with the subject "Rect", a frame around them. */
export class HighlightAnnotationData extends AnnotationData {
  constructor(fields: TextMarkupFields & { subj?: string }) {
    super(fields, AnnotationType.Highlight)
    this.color = [...(fields.subj === 'Rect' ? DEFAULT_ANNOTATION_COLOR : HIGHLIGHT_COLOR)]
    this.quadPoints = fields.quadPoints
    this.subj = fields.subj || 'Highlight'
  }
}

class TextLineAnnotationData extends AnnotationData {
  constructor(fields: TextMarkupFields, annotationType: AnnotationType) {
    super(fields, annotationType)
    this.subj = this.subtype
    this.color = [...TEXT_LINE_COLOR]
    this.borderStyle = solidBorder(1)
    this.quadPoints = fields.quadPoints
  }
}

export class UnderlineAnnotationData extends TextLineAnnotationData {
  constructor(fields: TextMarkupFields) {
    super(fields, AnnotationType.Underline)
  }
}

export class StrikeOutAnnotationData extends TextLineAnnotationData {
  constructor(fields: TextMarkupFields) {
    super(fields, AnnotationType.StrikeOut)
  }
}
