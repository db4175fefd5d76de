import type { DiffRecord, HtmlDiffNode, PageRectMap } from '@/session/protocol/DiffRecord'
import { type DiffBox, type DiffItem, formatBox, formatHtmlSideDiffData, formatPdfSideDiffData } from '../formatDiff'
import { formatInPlace } from '../formatDiff/formatDiffData'
import { setSideBoxes } from '../formatDiff/formatSide'

/** A passage that a workbook (left, as HTML) and a PDF document (right) have in common. */
export interface HybridPoint extends DiffRecord {
  /** Where given, its first entry holds the rectangles, in place of the flat fields. */
  right?: (HtmlDiffNode & { boxes?: PageRectMap; outline?: PageRectMap })[]
}

/** Turns the points into items in place. The left side has no rectangles, so its file id is not used. */
export function formatHybridRepeatCheckData(
  points: HybridPoint[],
  _leftFileId: DiffBox['fileId'],
  rightFileId: DiffBox['fileId'],
): DiffItem[] {
  formatInPlace<HybridPoint & Partial<DiffItem>>(points, (point) => {
    formatHtmlSideDiffData(point, 'left')
    const listed = point.right?.[0]
    if (!listed) return formatPdfSideDiffData(point, 'right', rightFileId)
    const [boxes, blocks] = [listed.boxes, listed.outline].map((rects) => formatBox(rects, rightFileId, point.type))
    setSideBoxes(point, 'right', boxes, blocks)
  })
  return points
}
