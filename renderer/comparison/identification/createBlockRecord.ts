import { type AnnotationType, generateAnnotationId, type Rect } from '@viewer/core/viewerUtils'
import type { AnnotationData } from '@viewer/index'
import type { IdentifiedBlock } from './IdentifiedBlock'

/** The space, in points, between a block's content and the frame that marks it. */
export const BLOCK_MARGIN = 2

/** What the records of all kinds of block have in common. */
export function createBlockRecord(block: IdentifiedBlock, annotationType: AnnotationType, rect: Rect): AnnotationData {
  const id = block.id ?? block.uuid ?? generateAnnotationId(annotationType)
  return { id, annotationType, customType: block.type, pageNumber: block.pageNumber, rect }
}
