/*
 * Requests for the accounts of the public edition: paged lists of users and of their files, a
 * switch that locks an account, and a login by QR code. The login takes two calls in order:
 * `getSambroLoginCode` yields a `query_id`, which `getSambroLoginStatus` then sends to ask about
 * that code. The functions hand their arguments to `request` unchanged and keep nothing between
 * calls.
 */
import type { CompareRecord } from '../protocol/CompareRecord'
import type { UserConfig } from '../protocol/UserInfoRecord'
import { request } from '../request/request'
import { POLL_TIMEOUT_MS } from '../request/timeouts'
import type { ApiEnvelope, Id, Paged, Query } from '../request/types'

/** One account of the public edition. */
export interface PublicEditionUser {
  id: number
  origin_id: string
  nickname: string
  /** One of `ROLE`. */
  role: number
  /** 1 active, 0 locked. */
  status: number
  config?: UserConfig
  latest_login_utc?: number
  created_utc?: number
  bd_vid?: string
  /** Files uploaded. */
  today_count?: number
  total_count?: number
}

export interface UserLock {
  uid: Id
  /** 0 locks, 1 unlocks. */
  status: number
}

export interface UserFileRecord extends CompareRecord {
  file1_page_count?: number
  file2_page_count?: number
}

export function getSambroUsers(params?: Query) {
  return request<ApiEnvelope<Paged<PublicEditionUser>>>({ url: '/users', params })
}

export function getSambroUserFiles(params?: Query) {
  return request<ApiEnvelope<Paged<UserFileRecord>>>({ url: '/files', params })
}

/**
 * `status` is the state wanted, in the codes of `PublicEditionUser.status`: an account listed with
 * 1 is locked by sending 0.
 */
export function lockSambroUser(data: UserLock) {
  return request({ url: '/user_management', method: 'PUT', data })
}

export function getSambroLoginCode(params?: Query) {
  return request<ApiEnvelope<{ qrcode: string; query_id: string }>>({ url: '/subscribe-login-qrcode', params })
}

/** Rejects for as long as the code has not been scanned. */
export function getSambroLoginStatus(params: { query_id: string }) {
  return request<ApiEnvelope<{ redirect_url?: string } | undefined>>({
    url: '/check-login',
    params,
    timeout: POLL_TIMEOUT_MS,
  })
}
