import { ref, watch } from 'vue'
import { env } from '@/base/env'
import { isEdition } from '@/session/edition'
import { failureMessage } from '@/session/errors/failureMessage'
import { isDesktop } from '@/session/isDesktop'
import { featurePerimeter } from '@/session/perimeters'
import { fetchLoginUrl, getCrmLoginUrl } from '@/session/signIn/api'
import { store } from '@/store/store'

const API_PREFIX = 'api/v1/'

/** Keeps the user signed on at the maker's CRM service, on which the service widgets run. */
export function useCrmLogin() {
  const isCrmLogin = ref(false)
  /** The first sign-on has ended, either way, or none was due. */
  const hasSettled = ref(false)

  /** Rejects when the sign-on failed, so that a widget doesn't repeat its request in vain. */
  async function crmLogin(): Promise<void> {
    try {
      if (!store.state.isLogin) throw new Error('授权过期，请重新登录')
      const { url } = (await getCrmLoginUrl()).data
      const start = url.indexOf(API_PREFIX)
      if (start < 0) throw new Error('客服系统的登录地址无效')
      const answer = await fetchLoginUrl(url.slice(start + API_PREFIX.length))
      if (!answer.ok) throw new Error(`客服系统登录失败（${answer.status}）`)
      isCrmLogin.value = store.state.isLogin
    } catch (failure) {
      isCrmLogin.value = false
      throw failure
    }
  }

  watch(
    isNeedLoginCrm,
    async (isNeeded) => {
      isCrmLogin.value = false
      if (isNeeded)
        await crmLogin().catch((failure) => console.error('The CRM sign-on failed:', failureMessage(failure)))
      hasSettled.value = true
    },
    { immediate: true },
  )
  return { isCrmLogin, hasSettled, crmLogin }
}

function isNeedLoginCrm(): boolean {
  const { isLogin, userInfo } = store.state
  // The visitor of a p-token link counts as signed in but is no user: the 401 would send them to sign-in.
  const isUser = isLogin && Object.keys(userInfo).length > 0
  const hasServer = !isDesktop() || Boolean(env('APP_CLIENT_OFFICIAL_WEBSITE'))
  return isUser && hasServer && (isEdition('SAMBRO', 'ORBEL') || featurePerimeter.enableQuorlet())
}
