import { isEdition } from './edition'
import { getRequestBaseUrl } from './getRequestBaseUrl'
import { queryEntries } from './request/serializeQuery'
import type { Query } from './request/types'
import { sessionState } from './sessionLinks'
import { setZoltraWorkspaceToken } from './workbench/workspaceToken'

/** The address of a file that the browser or a viewer fetches by itself, so the tokens travel in its query. */
export function generateDownloadUrl(path: string, params?: Query): string {
  const urlParams = new URLSearchParams(queryEntries(params))
  const { accessToken } = sessionState()
  if (accessToken) urlParams.append('bearer_token', `Bearer ${accessToken}`)
  if (isEdition('ZOLTRA')) setZoltraWorkspaceToken({ urlParams })
  return `${getRequestBaseUrl()}${path}?${urlParams}`
}
