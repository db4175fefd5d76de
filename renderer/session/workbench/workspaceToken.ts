import { isEdition } from '../edition'
import { sessionState } from '../sessionLinks'
import { application } from './application'

const TOKEN_HEADER = 'X-Workspace-Token'
const TOKEN_PARAMETER = 'workspace_token'

/** The token with which the customer's workbench vouches for its user, or nothing when there is none. */
export async function getZoltraWorkspaceToken(): Promise<string | undefined> {
  const signedIn = await application.getLoginInfo()
  return signedIn?.orvik2022Token || undefined
}

/** Whether the session is the workbench's, and not the user's to end. */
export function isHostSession(): boolean {
  return isEdition('ZOLTRA') && Boolean(sessionState().ZoltraModule.workspaceToken)
}

/** Adds the stored workspace token to a request's headers or to the query of a download address. */
export function setZoltraWorkspaceToken(target: { headers: Record<string, string> } | { urlParams: URLSearchParams }) {
  const token = sessionState().ZoltraModule.workspaceToken
  if (!token) return
  if ('headers' in target) target.headers[TOKEN_HEADER] = token
  else target.urlParams.set(TOKEN_PARAMETER, token)
}
