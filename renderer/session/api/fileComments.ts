import type { FileComment } from '../protocol/FileComment'
import { path } from '../request/path'
import { request } from '../request/request'
import type { ApiEnvelope, Id } from '../request/types'

interface CommentText {
  /** The comparison in which it is written. */
  cmp_id: Id
  text: string
}

export type NewCommentRecord = CommentText & Pick<FileComment, 'boxes'>

interface Thread {
  file_id: Id
  comment_id: Id
}

/** One message of a thread. */
interface Content extends Thread {
  content_id: Id
}

function contentPath({ file_id, comment_id, content_id }: Content): string {
  return path`/pdf/${file_id}/comment/${comment_id}/content/${content_id}`
}

export function createFileComment(fileId: Id, data: NewCommentRecord) {
  return request({ url: path`/pdf/${fileId}/comment`, method: 'POST', data })
}

export function getFileAllComment(fileId: Id) {
  return request<ApiEnvelope<FileComment[]>>({ url: path`/pdf/${fileId}/comment` })
}

export function addToFileComment({ file_id, comment_id, data }: Thread & { data: CommentText }) {
  return request({ url: path`/pdf/${file_id}/comment/${comment_id}`, method: 'POST', data })
}

export function editFileComment(content: Content & { data: CommentText }) {
  return request({ url: contentPath(content), method: 'PUT', data: content.data })
}

export function deleteFileComment(content: Content & { data: { cmp_id: Id } }) {
  return request({ url: contentPath(content), method: 'DELETE', data: content.data })
}
