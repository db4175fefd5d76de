import { BINARY_KEY_HEADER, getXBinaryKey } from '../cipher/bodyCipher'
import { isEdition } from '../edition'
import { sessionState } from '../sessionLinks'
import { setZoltraWorkspaceToken } from '../workbench/workspaceToken'

type HeaderTable = Record<string, string>

export const JSON_CONTENT_TYPE = 'application/json;charset=UTF-8'

/** The tokens that the session holds at this moment. */
export function sessionHeaders(): HeaderTable {
  const { accessToken, csrfToken } = sessionState()
  const headers: HeaderTable = {}
  if (accessToken) headers.Authorization = `Bearer ${accessToken}`
  if (isEdition('ZOLTRA')) setZoltraWorkspaceToken({ headers })
  if (csrfToken) headers['X-CSRF-Token'] = csrfToken
  return headers
}

/** The comparison that a p-token link grants; the server wants it named in every request. */
export function ptokenParams(): { cmp_id: string } | undefined {
  const { ptoken, ptokenCompareId } = sessionState()
  return ptoken && ptokenCompareId ? { cmp_id: ptokenCompareId } : undefined
}

/** Whether the server expects the JSON bodies of this path enciphered. */
export function isEncipheredPath(path: string): boolean {
  return Boolean(sessionState().config.binary_json) && !path.includes('login') && !path.includes('crm')
}

export function encipheredBodyHeaders(): HeaderTable {
  return { 'content-type': JSON_CONTENT_TYPE, [BINARY_KEY_HEADER]: getXBinaryKey() }
}

/** `headers` with `overrides` in place of those of the same names, in whatever letter case. */
export function mergeHeaders(headers: HeaderTable | undefined, overrides: HeaderTable): HeaderTable {
  const replaced = Object.keys(overrides).map((name) => name.toLowerCase())
  const kept = Object.entries(headers ?? {}).filter(([name]) => !replaced.includes(name.toLowerCase()))
  return { ...Object.fromEntries(kept), ...overrides }
}
