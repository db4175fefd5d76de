import { path } from '../request/path'
import { request } from '../request/request'
import type { ApiEnvelope, Id, Paged } from '../request/types'

/** One account, as the user administration lists and writes it. */
export interface ManagedUser {
  id: Id
  /** The name the user signs in with. */
  origin_id: string
  role: number
  /** 1 active, 0 disabled. */
  status: number
  /** Seconds since 1970; absent or 0 for an account that never expires. */
  expire?: number
  company?: string
  /** The first is the user's category. */
  tags?: number[]
  config?: Record<string, unknown>
}

export function getUserList(params: { name?: string; page: number; size: number }) {
  return request<ApiEnvelope<Paged<ManagedUser>>>({ url: '/user_management', params })
}

export function deleteUser(uid: Id) {
  return request({ url: path`/user_management?uid=${uid}`, method: 'DELETE' })
}

export function addUser(data: Partial<ManagedUser>) {
  return request({ url: '/user_management', method: 'POST', data })
}

export function updateUser(data: Partial<ManagedUser> & { uid: Id }) {
  return request({ url: '/user_management', method: 'PUT', data })
}

export function sendResetPasswordEmail(id: Id) {
  return request({ url: path`/user_management/${id}/send-reset-pwd-email`, method: 'POST' })
}
