import { randomUuid } from '@/base/values/randomUuid'
import { callHost, isCefSharp } from './desktopHost'
import { isFramed, parentAnswer, postToParent } from './parentPage'
import { addressToken, isWorkspacePage } from './workspaceAddress'

export interface HostLoginInfo {
  /** The password as the workbench enciphered it. */
  encryptPassword: string
  encryptKey: string
  orvik2022Token: string
  orvikToken: string
  userCode: string
  userName: string
  version: string
  clientId: string
  /** When the user signed in. */
  date: string | number
}

/** The local-storage key for each field of the parent's "setLoginInfo". The workbench's own pages read them too. */
const STORED_ANSWER = {
  'User-Token': 'ws-user-token',
  'Orvik-Token': 'ws-orvik-token',
  USER_CODE: 'ws-user-code',
  USER_NAME: 'ws-user-name',
  encryptPassword: 'ws-password',
}

const SIGN_IN_KEYS = ['loginInfo', 'orvikToken', 'userCode', 'encryptKey', 'clientId', 'loginDate', 'orvik2022Token']
const USER_TOKEN_KEYS = ['userCode', 'token', 'encryptKey', 'clientId', 'version', 'loginDate']

/** Callers that wait for the parent's sign-in record, by the key of their request. */
const pending = new Map<unknown, (info: HostLoginInfo) => void>()
let hasParentAnswered = false

const stored = (key: string) => localStorage.getItem(key) ?? ''

function storedLoginInfo(): HostLoginInfo {
  return {
    encryptPassword: stored('ws-password'),
    encryptKey: stored('encryptKey'),
    orvik2022Token: addressToken() || stored('orvik2022Token'),
    orvikToken: stored('orvikToken'),
    userCode: stored('userCode'),
    userName: stored('userName'),
    version: stored('version') || 'V2-UnSafe',
    clientId: stored('clientId') || 'vurovod-3065314',
    date: stored('loginDate') || Date.now(),
  }
}

function answeredLoginInfo(): HostLoginInfo {
  return {
    ...storedLoginInfo(),
    orvik2022Token: stored('ws-user-token'),
    orvikToken: stored('ws-orvik-token'),
    userCode: stored('ws-user-code'),
    userName: stored('ws-user-name'),
  }
}

export function resetHostLogin(): void {
  pending.clear()
  hasParentAnswered = false
}

/** Who is signed in to the workbench. A workspace page asks its parent once. */
export async function getLoginInfo(): Promise<HostLoginInfo> {
  if (isCefSharp()) return callHost<HostLoginInfo>('getLoginInfo')
  // A workspace address opened in a tab of its own has no parent to wait for.
  if (!isWorkspacePage() || !isFramed()) return storedLoginInfo()
  if (hasParentAnswered) return answeredLoginInfo()
  const paddingKey = randomUuid()
  postToParent('getLoginInfo', '获取token', { paddingKey })
  return new Promise((resolve) => pending.set(paddingKey, resolve))
}

/** Takes the parent's "setLoginInfo". */
export function receiveLoginInfo(answer: Record<string, unknown>): void {
  for (const [field, key] of Object.entries(STORED_ANSWER)) localStorage.setItem(key, String(answer[field] ?? ''))
  const resolve = pending.get(answer.paddingKey)
  if (!resolve) return
  pending.delete(answer.paddingKey)
  hasParentAnswered = true
  resolve(answeredLoginInfo())
}

/** Whether the workbench is its tessmoor variant. */
export async function isTessmoor(): Promise<boolean> {
  return (await getLoginInfo()).clientId?.split('-')[0] === 'orvik'
}

/** Forgets the workbench's sign-in and has it ask for a new one. */
export async function showLogin(place: Pick<Location, 'replace'> = location, address?: string): Promise<unknown> {
  if (isCefSharp()) return callHost('lockScreen')
  if (address) place.replace(address)
  for (const key of SIGN_IN_KEYS) localStorage.removeItem(key)
  if (!isFramed()) return
  localStorage.removeItem('ws-user-token')
  window.parent.postMessage({ 'ws-token-expired': true }, '*')
}

export async function getCurrentUserToken(): Promise<unknown> {
  if (isCefSharp()) return callHost('getCurrentUserToken')
  if (!isFramed()) return stored('token') && stored('userCode') ? USER_TOKEN_KEYS.map(stored) : []
  postToParent('getCurrentUserToken')
  return parentAnswer('getCurrentUserToken')
}
