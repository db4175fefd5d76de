import { type AnnotationData, solidBorder } from '@viewer/core/annotationRecords'
import { AnnotationType, DEFAULT_ANNOTATION_COLOR, generateAnnotationId, type Rect } from '@viewer/core/viewerUtils'

/** In seconds since 1970. */
interface Dated {
  created_utc: number
  updated_utc: number
}

interface CommentMessage extends Dated {
  uname: string
  text: string
}

/** A comment thread of the comparison service. */
export interface CommentThread extends Dated {
  /** Pages count from 0. Only the first box is used. */
  boxes: readonly { page: number; box: Readonly<Rect> }[]
  /** The comment, then its replies. */
  content: readonly CommentMessage[]
}

/** For each thread a square with its popup, and a note for every reply. */
export function commentsToRecords(threads: readonly CommentThread[]): AnnotationData[] {
  return threads.flatMap((thread) => {
    const [place] = thread.boxes
    const [comment, ...replies] = thread.content
    if (!place || !comment) return []

    const createRecord = (kind: AnnotationType, { uname, text }: CommentMessage, dated: Dated): AnnotationData => ({
      id: generateAnnotationId(kind),
      annotationType: kind,
      subtype: AnnotationType[kind],
      pageNumber: place.page + 1,
      rect: [...place.box],
      titleObj: { str: uname, dir: 'ltr' },
      contentsObj: { str: text, dir: 'ltr' },
      color: [...DEFAULT_ANNOTATION_COLOR],
      borderStyle: solidBorder(1),
      creationDate: Math.round(dated.created_utc * 1000),
      modificationDate: Math.round(dated.updated_utc * 1000),
    })
    const square = createRecord(AnnotationType.Square, comment, thread)
    const popup = createRecord(AnnotationType.Popup, comment, thread)
    const asReply = { subj: 'Text', name: 'Comment', replyType: 'R', inReplyTo: square.id }
    return [
      { ...square, popupId: popup.id },
      { ...popup, parentId: square.id },
      ...replies.map((reply) => ({ ...createRecord(AnnotationType.Text, reply, reply), ...asReply })),
    ]
  })
}
