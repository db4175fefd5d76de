import type { Rect } from './DiffRecord'

export interface CommentContent {
  id: number
  /** The file. */
  ufid: number
  /** The thread. */
  comment_id: number
  /** The comparison in which it was written. */
  cmp_id: number
  uid: number
  uname: string
  text: string
  created_utc: number
  updated_utc?: number
}

/** One comment thread of a file. */
export interface FileComment {
  id: number
  /** Where the thread is anchored; pages count from 0. */
  boxes: { page: number; box: Rect }[]
  content: CommentContent[]
}
