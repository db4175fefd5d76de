/*
 * Builds the record of a new line on top of the shared defaults; without given endings, the line
 * gets an open arrow at its end point and nothing at its start.
 */
import { AnnotationType } from '../viewerUtils'
import { AnnotationData, type AnnotationFields } from './AnnotationData'

export class LineAnnotationData extends AnnotationData {
  constructor(fields: AnnotationFields & Pick<AnnotationData, 'lineCoordinates' | 'lineEndpoints'>) {
    super(fields, AnnotationType.Line)
    this.subj = 'Line'
    this.lineCoordinates = fields.lineCoordinates
    this.lineEndpoints = fields.lineEndpoints ?? ['None', 'OpenArrow']
  }
}
