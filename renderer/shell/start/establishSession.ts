import { notification } from '@/base/notices/notification'
import { isEdition } from '@/session/edition'
import { errorMessageMap, NOT_SIGNED_IN_ERROR_TYPE } from '@/session/errors/errorMessageMap'
import { failureMessage } from '@/session/errors/failureMessage'
import { showFailure } from '@/session/errors/showFailure'
import { getZoltraWorkspaceToken } from '@/session/workbench/workspaceToken'
import { store } from '@/store/store'
import type { StartAddress } from './readStartAddress'

/** Fetches the configuration and settles who the user is. It never rejects: the page must appear in any case. */
export async function establishSession(address: StartAddress, accessToken: string): Promise<void> {
  const { shareKey, isDemo, isSignInPage, ptoken, ptokenCompareId } = address
  try {
    await store.dispatch('getConfig', ptoken ? { p: ptoken, cmp_id: ptokenCompareId } : undefined)
  } catch (failure) {
    console.error('The configuration could not be fetched:', failureMessage(failure))
    showFailure(failure)
    return
  }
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
    await fetchUser()
  }
}

async function presentToken(accessToken: string): Promise<void> {
  if (accessToken && store.state.config.api_allow_bearer_token) {
    store.commit('SET_ACCESS_TOKEN', accessToken)
  } else if (accessToken) {
    await store.dispatch('loginByJwtToken', accessToken)
    await store.dispatch('getCsrfToken')
  } else if (isEdition('ZOLTRA')) {
    const workspaceToken = await getZoltraWorkspaceToken()
    if (workspaceToken) store.commit('ZoltraModule/SET_WORKSPACE_TOKEN', workspaceToken)
  }
}

async function fetchUser(): Promise<void> {
  try {
    await store.dispatch('getUserInfo')
    await store.dispatch('getCsrfToken')
  } catch (failure) {
    const message = failureMessage(failure)
    if (message !== errorMessageMap[NOT_SIGNED_IN_ERROR_TYPE]) notification.error(message)
  }
}

function logAndShow(failure: unknown): void {
  const message = showFailure(failure)
  console.error('A request of the start-up failed:', message)
}
