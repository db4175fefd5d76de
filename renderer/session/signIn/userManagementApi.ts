import type { ManagedUser, WrittenUser } from '../protocol/ManagedUser'
import { path } from '../request/path'
import { request } from '../request/request'
import type { ApiEnvelope, Id, Paged } from '../request/types'

export function getUserList(params: { name?: string; page: number; size: number }) {
  return request<ApiEnvelope<Paged<ManagedUser>>>({ url: '/user_management', params })
}

export function deleteUser(uid: Id) {
  return request({ url: path`/user_management?uid=${uid}`, method: 'DELETE' })
}

export function addUser(data: WrittenUser) {
  return request({ url: '/user_management', method: 'POST', data })
}

export function updateUser(data: WrittenUser) {
  return request({ url: '/user_management', method: 'PUT', data })
}

export function sendResetPasswordEmail(id: Id) {
  return request({ url: path`/user_management/${id}/send-reset-pwd-email`, method: 'POST' })
}
