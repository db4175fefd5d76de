import type { AnnotationData } from '@viewer/core/annotationRecords'
import { generateAnnotationId, POPUP_OFFSET } from '@viewer/core/viewerUtils'

/**
 * A PDF has no annotations that span pages. So every later part of one becomes an annotation of its own, with the
 * first part's comment and copies of its replies, and without the popup that stands on the first part's page.
 */
export function relinkCommentReplies(records: readonly AnnotationData[]): AnnotationData[] {
  const byId = new Map<string | undefined, AnnotationData>(records.map((record) => [record.id, record]))
  return records.flatMap((record) => {
    const owner = byId.get(byId.get(record.popupId)?.parentId)
    if (!owner || owner === record) return record

    const [x, y] = record.rect
    const replies = (owner.replyIds ?? [])
      .flatMap((id) => byId.get(id) ?? [])
      .map(
        (reply): AnnotationData => ({
          ...reply,
          id: generateAnnotationId(reply.annotationType),
          inReplyTo: record.id,
          rect: [x, y, x + POPUP_OFFSET, y + POPUP_OFFSET],
          pageNumber: record.pageNumber,
        }),
      )
    const replyIds = replies.map(({ id }) => id)
    return [{ ...record, contentsObj: owner.contentsObj, popupId: undefined, replyIds }, ...replies]
  })
}
