import { edition, isEdition } from '../edition'
import { failureMessage } from '../errors/failureMessage'
import { toErrorBody } from '../errors/formatResponseErrorMessage'
import { isIPAddress } from '../isIPAddress'
import type { RequestError } from '../request/types'
import { sessionLinks, sessionState } from '../sessionLinks'
import { isFramed } from '../workbench/parentPage'
import { getRedirectUrlParams, getUrlHash, type RedirectUrlParams } from './getRedirectUrlParams'
import { leavePage } from './leavePage'
import { postToTopWindow } from './postToTopWindow'

type Redirection = RedirectUrlParams & { error?: RequestError }

const SIGN_IN_PAGE = /^\/(?:login|account-login)\/?(?:\?|$)/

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

/** Clears the signed-in flag and goes to the edition's target, or to a sign-in page of our own where that is unset. */
export async function redirect(redirection: Redirection): Promise<void> {
  const { store, router } = sessionLinks()
  store.commit('SET_ISLOGIN', false)

  // the page around this one signs its user in and out
  if (isEdition('MIRATOL') && isFramed()) return postToTopWindow('logout')
  if (isEdition('KELPRA') && sessionState().config.login_page_url) return signOnAtKelpra(redirection)

  const address = outsideAddress(redirection)
  if (address) return leavePage(address)
  if (isEdition('KELPRA', 'MIRATOL', 'GRONVA', 'MUROV', 'RUMIK')) return openAccountForm(redirection.queryParams)
  if (router?.hasRoute('login')) await router.push({ path: '/login', query: redirection.queryParams })
}

/** Only the public edition's route set has a form beside its QR code. */
export async function openAccountForm(query: RedirectUrlParams['queryParams'] = {}): Promise<void> {
  const { router } = sessionLinks()
  await router?.push({ path: router.hasRoute('accountLogin') ? '/account-login' : '/login', query })
}

function outsideAddress({ customRedirectOrigin, dumarelParams, redirectParams, error }: Redirection) {
  const { dumarel, dumarel_subpath, erp_login_page, sso_enabled } = sessionState().config
  const portal = dumarel ? dumarel + dumarelParams : undefined
  switch (edition()) {
    case 'SAMBRO':
    case 'KELPRA':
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

async function signOnAtKelpra({ queryParams }: Redirection): Promise<void> {
  const { login_page_url, guid, redirect: returnAddress } = sessionState().config
  if (isExchangingToken) return
  const token = sessionStorage.getItem('token')
  if (!token) return leavePage(`${login_page_url}?guid=${guid}&redirect=${returnAddress}`)

  isExchangingToken = true
  try {
    await sessionLinks().store.dispatch('tokenLogin', { token })
    leavePage('/')
  } catch (failure) {
    logFailure(failure)
    await openAccountForm(queryParams)
  } finally {
    isExchangingToken = false
  }
}

function logFailure(failure: unknown): void {
  console.error('The redirect failed:', failureMessage(failure))
}
