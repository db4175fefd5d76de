import { ref, watch } from 'vue'
import { env } from '@/base/env'
import { keepTrying } from '@/base/timing/keepTrying'
import { isEdition } from '@/session/edition'
import { isDesktop } from '@/session/isDesktop'
import { featurePerimeter } from '@/session/perimeters'
import { fetchLoginUrl, getCrmLoginUrl } from '@/session/signIn/api'
import { store } from '@/store/store'

const API_PREFIX = 'api/v1/'

/** The CRM service doesn't know this user, as one who came with an access token alone. Asking again changes nothing. */
class SignOnRefused extends Error {}

async function signOn(signal: AbortSignal): Promise<void> {
  if (!store.state.isLogin) throw new SignOnRefused('授权过期，请重新登录')
  const { url } = (await getCrmLoginUrl()).data
  signal.throwIfAborted()
  const start = url.indexOf(API_PREFIX)
  if (start < 0) throw new Error('客服系统的登录地址无效')
  const { ok, status } = await fetchLoginUrl(url.slice(start + API_PREFIX.length), signal)
  signal.throwIfAborted()
  const message = `客服系统登录失败（${status}）`
  if (status === 401 || status === 403) throw new SignOnRefused(message)
  if (!ok) throw new Error(message)
}

/** Keeps the user signed on at the maker's CRM service, on which the service widgets run. */
export function useCrmLogin() {
  /** Stays while the service gives no answer: only a refusal takes the widgets' windows away. */
  const isCrmLogin = ref(false)
  /** The first sign-on has ended, either way, or none was due. */
  const hasSettled = ref(false)
  /** Ends with the user's session. */
  let lifetime = new AbortController()

  /** Rejects when the sign-on failed, so that a widget doesn't repeat its request in vain. */
  async function crmLogin(): Promise<void> {
    try {
      await signOn(lifetime.signal)
      isCrmLogin.value = true
    } catch (failure) {
      if (failure instanceof SignOnRefused) isCrmLogin.value = false
      throw failure
    }
  }

  async function tryLogin(): Promise<void> {
    try {
      await crmLogin()
    } catch (failure) {
      if (!(failure instanceof SignOnRefused)) throw failure
      console.error('The CRM sign-on was refused:', failure.message)
    } finally {
      hasSettled.value = true
    }
  }

  watch(
    isNeedLoginCrm,
    (isNeeded) => {
      lifetime.abort()
      lifetime = new AbortController()
      isCrmLogin.value = false
      if (isNeeded) keepTrying(tryLogin, lifetime.signal)
      else hasSettled.value = true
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
