/*
 * Turns an identified block into the record that the viewer draws as an annotation. The block's
 * shape decides the kind, and the id, type and page are filled in by `createBlockRecord` for all
 * kinds.
 */
import { AnnotationType, getPointsBoundingRect } from '@viewer/core/viewerUtils'
import type { AnnotationData } from '@viewer/index'
import { blockToTableData } from './blockToTableData'
import { BLOCK_MARGIN, createBlockRecord } from './createBlockRecord'
import type { IdentifiedBlock } from './IdentifiedBlock'
import { expandPoints, widenOutline } from './outlines'

/** A polygon, a table or, for every other block, a square that is `expand` points wider on each side. */
export function blockToAnnotationData(block: IdentifiedBlock, { expand = BLOCK_MARGIN } = {}): AnnotationData {
  const { vertices } = block
  // Vertices win over a grid, and the rect then comes from them, not from `outline`.
  if (vertices) {
    const kind = block.isPolyline ? AnnotationType.PolyLine : AnnotationType.Polygon
    return { ...createBlockRecord(block, kind, getPointsBoundingRect(vertices)), vertices }
  }
  // An empty `merged` list still makes a table; null or none leaves a square.
  if (block.grid && block.merged) return blockToTableData(block)
  return createBlockRecord(block, AnnotationType.Square, widenOutline(block.outline, expand))
}

export function blockToUnderlineData(block: IdentifiedBlock): AnnotationData {
  // Copied, so that the record does not share its rect with the block.
  const record = createBlockRecord(block, AnnotationType.Underline, [...block.outline])
  return { ...record, quadPoints: expandPoints([{ box: block.outline }]) }
}
