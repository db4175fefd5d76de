import type { CompareConfig } from '../protocol/CompareConfig'
import type { CompareInfo } from '../protocol/CompareInfo'
import type { DiffContexts } from '../protocol/DiffContext'
import type { DiffId } from '../protocol/DiffRecord'
import type { SyllabusItem } from '../protocol/SyllabusItem'
import { path } from '../request/path'
import { request } from '../request/request'
import type { ApiEnvelope, Id, Paged } from '../request/types'
import { aboutShownResult } from './aboutShownResult'
import type { SearchConditions, SearchHit } from './compareResults'
import { type DiffAnswer, readDiffAnswer } from './readDiffAnswer'

export interface ShareSettings {
  enable_password: boolean
  password: string
  /** Days, or -1 for no limit. */
  expire: number
}

/** A comparison's share link as its owner sees it. */
export interface ShareRecord extends ShareSettings {
  share_key: string
  expires_at: number | null
  expired: boolean
}

/** A user whom a comparison can be shared with. */
export interface ShareUser {
  id: number
  origin_id: string
  nickname: string
  /** What `updateCompareShare` takes back. */
  shared_user: Id
}

/** What a visitor may know of a share before giving its password. */
export interface SharedStatus {
  enable_password: boolean
  expired: boolean
  file1_render_mode?: string
  file2_render_mode?: string
  config?: CompareConfig
}

/** A visitor has no session: every request of theirs carries the password. */
interface Password {
  share_password: string
}

// The owner's side

/** The data is empty while the comparison is not shared. */
export function checkShare(compareId: Id) {
  return request<ApiEnvelope<Partial<ShareRecord> | null>>({ url: path`/share/${compareId}` })
}

export function createShare(compareId: Id) {
  return request<ApiEnvelope<ShareRecord>>({ url: path`/share/${compareId}`, method: 'POST' })
}

export function modifyShareSetting(shareKey: string, data: ShareSettings) {
  return request({ url: path`/share/${shareKey}/status`, method: 'PUT', data })
}

export function getShareUserList(compareId: Id) {
  return request<ApiEnvelope<ShareUser[]>>({ url: path`/user-share/compares/${compareId}` })
}

/** The list replaces the one on the server. */
export function updateCompareShare(compareId: Id, data: { shared_users: Id[] }) {
  return request({ url: path`/user-share/compares/${compareId}`, method: 'PUT', data })
}

export function getShareUsers(params: { page: number; size: number; exclude?: Id; search?: string }) {
  return request<ApiEnvelope<Paged<ShareUser>>>({ url: '/user-share/users', params })
}

// The visitor's side

export function getSharedStatus(shareKey: string) {
  return request<ApiEnvelope<SharedStatus>>({ url: path`/share/${shareKey}/status` })
}

/** Rejects with the type `SHARE_PASSWORD_INVALID` or `SHARE_STATUS_INVALID`. */
export function checkSharedPassword(shareKey: string, share_password: string) {
  return request({ url: path`/share/${shareKey}/status`, method: 'POST', data: { share_password } })
}

export function getSharedInfo(shareKey: string, data: Password) {
  return request<ApiEnvelope<CompareInfo>>({ url: path`/share/${shareKey}`, method: 'POST', data })
}

export function getSharedData(shareKey: string, data: Password) {
  return request<DiffAnswer>({ url: path`/share/${shareKey}/data`, method: 'POST', data }).then(readDiffAnswer)
}

export function getSharedContexts(shareKey: string, data: Password & { diff_ids: readonly DiffId[] }) {
  const url = path`/share/${shareKey}/contexts`
  return aboutShownResult(request<ApiEnvelope<DiffContexts>>({ url, method: 'POST', data }))
}

export function getSharedSyllabus(shareKey: string, fileId: Id, data: Password) {
  const url = path`/share/${shareKey}/files/${fileId}/syllabus`
  return request<ApiEnvelope<{ syllabus: SyllabusItem[] }>>({ url, method: 'POST', data })
}

export function downloadSharedPdf(shareKey: string, fileId: Id, data: Password) {
  return request({
    url: path`/share/${shareKey}/files/${fileId}/pdf`,
    method: 'POST',
    data,
    responseType: 'arraybuffer',
  })
}

/** The bytes of the server-rendered HTML. */
export function downloadShareHTML(shareKey: string, fileId: Id, data: Password) {
  const url = path`/share/${shareKey}/files/${fileId}/html`
  return request({ url, method: 'POST', data, responseType: 'arraybuffer' })
}

export function searchSharedDocument(shareKey: string, fileId: Id, data: Password & SearchConditions) {
  const url = path`/share/${shareKey}/files/${fileId}/search`
  return request<ApiEnvelope<SearchHit[]>>({ url, method: 'POST', data })
}
