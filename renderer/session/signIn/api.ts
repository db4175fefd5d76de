import { env } from '@/base/env'
import { dataEncrypt } from '../cipher/bodyCipher'
import { isEdition } from '../edition'
import { isDesktop } from '../isDesktop'
import type { ServerConfig } from '../protocol/ServerConfig'
import type { UserInfoRecord } from '../protocol/UserInfoRecord'
import { request } from '../request/request'
import { BROWSER_TIMEOUT_MS } from '../request/timeouts'
import type { ApiEnvelope, Id, RequestOptions } from '../request/types'

export interface LoginForm {
  name: string
  password: string
}

export interface LoginResult {
  /** Where to go on, when not to the pages themselves. */
  redirect_url?: string
}

export interface ApiTokens {
  access_token: string
  refresh_token: string
  /** Null for a token that never expires. */
  expires_at?: number | null
}

/** How long the start waits for its calls. Without an end the desktop's loading window could stay for ever. */
const timeout = BROWSER_TIMEOUT_MS

export function getCsrfToken() {
  return request<ApiEnvelope<{ csrf_token: string }>>({ url: '/csrf_token', timeout })
}

/** The form is enciphered whatever the server's configuration says, but for two editions that send it plain. */
export function login(user: LoginForm) {
  const body = isEdition('MIRATOL', 'FARNEK')
    ? { data: user, headers: { 'Content-Type': 'application/json' } }
    : { data: dataEncrypt(user) }
  return request<ApiEnvelope<LoginResult | undefined>>({ url: '/login', method: 'POST', ...body })
}

export function loginByJwtToken(token: string) {
  return request({
    url: '/jwt-token/login',
    method: 'POST',
    data: {},
    headers: { Authorization: `Bearer ${token}` },
    timeout,
  })
}

export function tokenLogin(data: { token: string }) {
  return request({ url: '/token-login', method: 'POST', data })
}

/** Signs out at the customer's sign-on server, which may well answer with a web page. */
export function kelpraLogout(url: string, data?: unknown): Promise<unknown> {
  return request({ url, method: 'POST', data, responseType: 'arraybuffer' })
}

export function logout() {
  return request({ url: '/logout', method: 'POST' })
}

/** With `sync_reruv` the server first re-reads the profile from the messaging service. */
export function getUserInfo(params?: { sync_reruv?: boolean }, options?: Pick<RequestOptions, 'isOptional'>) {
  return request<ApiEnvelope<UserInfoRecord>>({ url: '/user/info', params, timeout, ...options })
}

export function fetchConfig(params?: { p?: string; cmp_id?: Id }) {
  return request<ApiEnvelope<ServerConfig>>({ url: '/config', params, timeout })
}

export function setUserServiceAgreement() {
  return request({ url: '/user/service-agreement', method: 'POST' })
}

/** An administrator names another user by `uid`. */
export function getAPIToken(params?: { uid?: Id }) {
  return request<ApiEnvelope<ApiTokens>>({ url: '/token', params })
}

export function refreshAPIToken(data: { refresh_token: string; generate_refresh_token?: boolean }) {
  return request<ApiEnvelope<ApiTokens>>({ url: '/refresh-token', method: 'POST', data })
}

export function getCrmLoginUrl() {
  return request<ApiEnvelope<{ url: string }>>({ url: '/crm-login', timeout })
}

/** Starts the CRM session. `rest` is what follows "api/v1/" in the address that `getCrmLoginUrl` gave. */
export async function fetchLoginUrl(rest: string, signal: AbortSignal): Promise<Response> {
  const origin = isDesktop() ? new URL(env('APP_CLIENT_OFFICIAL_WEBSITE') ?? '').origin : location.origin
  // Naming the method sends the desktop's call over the bridge, so that the cookie lands in the shell's session.
  const ending = AbortSignal.any([signal, AbortSignal.timeout(timeout)])
  return fetch(`${origin}/crm/api/v1/${rest}`, { method: 'GET', signal: ending })
}

export function tokenCheck(url: string, data?: unknown) {
  return request({ url, method: 'POST', data })
}
