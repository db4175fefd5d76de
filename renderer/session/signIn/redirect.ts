import { edition } from '../edition'
import { failureMessage } from '../errors/failureMessage'
import { toErrorBody } from '../errors/formatResponseErrorMessage'
import { isIPAddress } from '../isIPAddress'
import type { RequestError } from '../request/types'
import { sessionLinks, sessionState } from '../sessionLinks'
import { getRedirectUrlParams, getUrlHash, type RedirectUrlParams } from './getRedirectUrlParams'
import { leavePage } from './leavePage'
import { postToTopWindow } from './postToTopWindow'

type Redirection = RedirectUrlParams & { error?: RequestError }

const SIGN_IN_PAGE = /^\/(?:login|account-login)\/?(?:\?|$)/
const TIMEOUT_PAGE = '/LoginTimeout'

/** A refused token exchange is a 401 like any other, and would start the next exchange without end. */
let isExchangingToken = false

/** Sends a user without a session to the edition's sign-in. On a sign-in page that is a wrong password: they stay. */
export function redirectLogin(error?: RequestError, { origin = true } = {}): void {
  if (SIGN_IN_PAGE.test(getUrlHash())) sessionLinks().store.commit('SET_ISLOGIN', false)
  else redirect({ ...getRedirectUrlParams({ toLogin: true, origin }), error }).catch(logFailure)
}

/** Sends a user who has signed out to the edition's page for that. */
export function redirectLogout(): void {
  redirect(getRedirectUrlParams()).catch(logFailure)
}

/** FARNEK's answer to a refused request. */
export function redirectLoginTimeout(): void {
  const from = getUrlHash()
  if (SIGN_IN_PAGE.test(from) || from.startsWith(TIMEOUT_PAGE)) return
  sessionLinks()
    .router?.push({ path: TIMEOUT_PAGE, query: { redirect: from } })
    .catch(logFailure)
}

/** Clears the signed-in flag and goes to the edition's target. Without the address for it, the page stays. */
export async function redirect(redirection: Redirection): Promise<void> {
  const { store, router } = sessionLinks()
  store.commit('SET_ISLOGIN', false)

  const name = edition()
  if (name === 'KELPRA') return signOnAtKelpra()
  if (name === 'MIRATOL') return postToTopWindow('logout')

  const address = outsideAddress(redirection)
  if (address) return leavePage(address)
  if (name === 'GRONVA' || name === 'MUROV' || name === 'RUMIK') return
  if (router?.hasRoute('login')) await router.push({ path: '/login', query: redirection.queryParams })
}

function outsideAddress({ customRedirectOrigin, dumarelParams, redirectParams, error }: Redirection) {
  const { dumarel, dumarel_subpath, erp_login_page, sso_enabled } = sessionState().config
  const portal = dumarel ? dumarel + dumarelParams : undefined
  switch (edition()) {
    case 'SAMBRO':
      return undefined
    case 'GRONVA':
      if (new URLSearchParams(getUrlHash().split('?')[1]).has('from')) {
        return erp_login_page && `${erp_login_page}?redirect=${location.href}`
      }
      return isIPAddress() ? `${location.origin}/brisvane` : portal
    case 'MUROV':
      return customRedirectOrigin
    case 'RUMIK':
      if (customRedirectOrigin) return customRedirectOrigin
      return typeof dumarel_subpath === 'string' ? `${location.origin}/${dumarel_subpath}` : undefined
    default: {
      const signOnAddress = sso_enabled && toErrorBody(error?.response?.data).message
      if (signOnAddress) return signOnAddress
      return customRedirectOrigin ? customRedirectOrigin + (dumarel ? dumarelParams : redirectParams) : portal
    }
  }
}

async function signOnAtKelpra(): Promise<void> {
  const { login_page_url, guid, redirect: returnAddress } = sessionState().config
  if (!login_page_url || isExchangingToken) return
  const token = sessionStorage.getItem('token')
  if (!token) return leavePage(`${login_page_url}?guid=${guid}&redirect=${returnAddress}`)

  isExchangingToken = true
  try {
    await sessionLinks().store.dispatch('tokenLogin', { token })
    leavePage('/')
  } finally {
    isExchangingToken = false
  }
}

function logFailure(failure: unknown): void {
  console.error('The redirect failed:', failureMessage(failure))
}
