import { notification } from '@/base/notices/notification'
import { isEdition } from '@/session/edition'
import { errorMessageMap, NOT_SIGNED_IN_ERROR_TYPE } from '@/session/errors/errorMessageMap'
import { failureMessage } from '@/session/errors/failureMessage'
import { isRefused } from '@/session/errors/isRefused'
import { showFailure } from '@/session/errors/showFailure'
import { getZoltraWorkspaceToken } from '@/session/workbench/workspaceToken'
import { store } from '@/store/store'
import type { StartAddress } from './readStartAddress'

/** Before asking again, in milliseconds. The hiccup of a gateway is over by then. */
const PAUSES_MS = [500, 1500]
/** Whoever has waited this long for an answer is told, and not made to wait for the next one. */
const PATIENCE_MS = 10_000

/**
 * Fetches the configuration and settles who the user is. Gives the reason when that could not be found out, which does
 * not mean that nobody is signed in. It never rejects and always ends: a page must appear in any case.
 */
export async function establishSession(address: StartAddress, accessToken: string): Promise<string | undefined> {
  try {
    await identify(address, accessToken)
  } catch (failure) {
    const message = failureMessage(failure)
    if (message === errorMessageMap[NOT_SIGNED_IN_ERROR_TYPE]) return undefined
    console.error('The session could not be established:', message)
    if (!isRefused(failure)) return message
    notification.error(message)
  }
  return undefined
}

async function identify(address: StartAddress, accessToken: string): Promise<void> {
  const { shareKey, isDemo, isSignInPage, ptoken, ptokenCompareId } = address
  await insist(() => store.dispatch('getConfig', ptoken ? { p: ptoken, cmp_id: ptokenCompareId } : undefined))
  await store.dispatch('getCsrfToken').catch(logAndShow)

  if (shareKey) {
    store.commit('SET_ISLOGIN', true)
    store.commit('shareModule/SET_SHARE_KEY', shareKey)
  } else if (isDemo) {
    store.commit('SET_ISLOGIN', true)
    store.commit('SET_IS_DEMO', true)
  } else if (ptoken) {
    store.commit('SET_PTOKEN', ptoken)
    store.commit('SET_PTOKEN_COMPARE_ID', ptokenCompareId)
    store.commit('SET_ISLOGIN', true)
  } else if (!isSignInPage) {
    await presentToken(accessToken).catch(logAndShow)
    await insist(() => store.dispatch('getUserInfo'))
    await store.dispatch('getCsrfToken').catch(logAndShow)
  }
}

async function presentToken(accessToken: string): Promise<void> {
  if (accessToken && store.state.config.api_allow_bearer_token) {
    store.commit('SET_ACCESS_TOKEN', accessToken)
  } else if (accessToken) {
    await store.dispatch('loginByJwtToken', accessToken)
    await store.dispatch('getCsrfToken')
  } else if (isEdition('ZOLTRA')) {
    // the workbench around this page may never answer
    const workspaceToken = await Promise.race([getZoltraWorkspaceToken(), pause(PATIENCE_MS)])
    if (workspaceToken) store.commit('ZoltraModule/SET_WORKSPACE_TOKEN', workspaceToken)
  }
}

/** Asks again a few times, unless the answer was a refusal or took too long. */
async function insist(ask: () => Promise<unknown>): Promise<void> {
  const start = performance.now()
  for (const length of PAUSES_MS) {
    try {
      await ask()
      return
    } catch (failure) {
      if (isRefused(failure) || performance.now() - start > PATIENCE_MS) throw failure
    }
    await pause(length)
  }
  await ask()
}

const pause = (length: number) => new Promise<void>((resolve) => setTimeout(resolve, length))

function logAndShow(failure: unknown): void {
  const message = showFailure(failure)
  console.error('A request of the start-up failed:', message)
}
