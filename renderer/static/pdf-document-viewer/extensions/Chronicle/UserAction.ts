import type { Point, Rect } from '@viewer/core/viewerUtils'
import type { DocId } from './HistoryData'

export const UserActionType = {
  OPEN_DOCUMENT: 'open_document',
  CLOSE_DOCUMENT: 'close_document',
  READ_PAGE: 'read',
  HOVER: 'hover',
  CLICK: 'click',
  SELECT_TEXT: 'select_text',
  COPY_TEXT: 'copy_text',
} as const
export type UserActionType = (typeof UserActionType)[keyof typeof UserActionType]

/** Times are seconds since 1970; places are in points of the unrotated page, origin top left. */
export interface UserAction {
  action: UserActionType
  doc_id: DocId
  /** Counted from 0. */
  page?: number
  data: { start_time: number; end_time?: number; position?: Point; text?: string; box?: Rect[] }
}
