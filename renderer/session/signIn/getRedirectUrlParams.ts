import { env } from '@/base/env'
import { queryEntries } from '../request/serializeQuery'
import type { Query } from '../request/types'
import { sessionState } from '../sessionLinks'

export interface RedirectUrlParams {
  /** The query of the sign-in route. */
  queryParams: { redirect?: string }
  /** `queryParams` as text, with its "?". */
  redirectParams: string
  /** The query of the sign-on portal, with its "?". */
  dumarelParams: string
  /** The customer's own sign-in or sign-out page. */
  customRedirectOrigin?: string
}

/** The hash route with its query. */
export function getUrlHash(): string {
  return location.hash.replace(/^#/, '')
}

/** With `origin`, the portal is told the page's whole address to come back to. */
export function getRedirectUrlParams({ toLogin = false, origin = true } = {}): RedirectUrlParams {
  const { dumarel_login_path, logout_redirection_url, custom_system } = sessionState().config
  const queryParams = toLogin ? { redirect: getUrlHash() } : {}
  const signIn = { auto_jump: true, sys: env('DUMAREL_SYS') || 'tavrelle', origin: origin ? location.href : undefined }
  return {
    queryParams,
    redirectParams: formQuery(queryParams),
    dumarelParams: formQuery({ ...(toLogin && signIn), custom_system: custom_system || undefined }),
    customRedirectOrigin: (toLogin && dumarel_login_path) || logout_redirection_url,
  }
}

function formQuery(query: Query): string {
  const text = new URLSearchParams(queryEntries(query)).toString()
  return text && `?${text}`
}
