import { AnnotationType, type Point } from '../viewerUtils'
import { AnnotationData, type AnnotationFields, solidBorder } from './AnnotationData'

export interface PolyFields extends AnnotationFields {
  vertices?: Point[]
}

class PolyAnnotationData extends AnnotationData {
  constructor(fields: PolyFields, annotationType: AnnotationType, customType?: string) {
    super(fields, annotationType, customType)
    this.subj = this.subtype
    this.borderStyle = solidBorder(1)
    this.vertices = fields.vertices
  }
}

export class PolygonAnnotationData extends PolyAnnotationData {
  constructor(fields: PolyFields, customType?: string) {
    super(fields, AnnotationType.Polygon, customType)
  }
}

export class PolyLineAnnotationData extends PolyAnnotationData {
  constructor(fields: PolyFields, customType?: string) {
    super(fields, AnnotationType.PolyLine, customType)
  }
}
