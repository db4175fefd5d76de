import type { CompareId } from '@/session/protocol/DiffRecord'
import type { FileComment } from '@/session/protocol/FileComment'
import { stackTops } from '../control-bar/stackTops'
import { type DocSize, documentPosition } from '../documentPosition'

/** From one marker's top to the next one's, in CSS pixels. */
const MARKER_GAP = 14

/** A thread with the entries that are shown of it. */
export interface CommentMarker extends FileComment {
  /** In CSS pixels from the top of the column's content. */
  top: number
}

/**
 * The markers of one document. With `compareId` only the entries written in that comparison count; a thread that is
 * left without any keeps its room, so that no marker moves when the others are shown.
 */
export function layOutMarkers(
  threads: readonly FileComment[],
  docSize: DocSize,
  compareId?: CompareId,
): CommentMarker[] {
  if (!docSize.pagesHeight) return []
  const anchored = threads.filter(({ boxes }) => boxes.length > 0)
  const wanted = anchored.map(({ boxes: [{ page, box }] }) => documentPosition(docSize, page, box[1]))
  const tops = stackTops(wanted, MARKER_GAP, Number.NEGATIVE_INFINITY)
  return anchored.flatMap((thread, index) => {
    const content = thread.content.filter(
      ({ cmp_id }) => compareId === undefined || String(cmp_id) === String(compareId),
    )
    return content.length > 0 ? [{ ...thread, content, top: tops[index] }] : []
  })
}
