import type { AnnotationData } from '../annotationRecords'
import { AnnotationType } from '../viewerUtils'

/** A reply is a note that names the annotation which it answers. */
export function isReply({ annotationType, inReplyTo }: AnnotationData): boolean {
  return annotationType === AnnotationType.Text && Boolean(inReplyTo)
}
