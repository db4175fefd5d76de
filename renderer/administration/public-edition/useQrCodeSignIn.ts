import { onScopeDispose, reactive, ref } from 'vue'
import { t } from '@/base/i18n'
import { notification } from '@/base/notices/notification'
import { useLifetime } from '@/base/timing/useLifetime'
import { getSambroLoginCode, getSambroLoginStatus } from '@/session/api/sambroUsers'
import { failureMessage } from '@/session/errors/failureMessage'
import { isDesktop } from '@/session/isDesktop'
import { setUserServiceAgreement } from '@/session/signIn/api'
import { beginSignIn } from '@/session/signIn/beginSignIn'
import { leavePage } from '@/session/signIn/leavePage'
import { store } from '@/store/store'

const CODE_VALID_MS = 60_000
/** From one answer to the next question. */
const CHECK_PAUSE_MS = 2000

/** Shows one QR code after another, and opens the session once a phone has confirmed one. */
export function useQrCodeSignIn(onSignedIn: () => void) {
  const image = ref('')
  const isLoading = ref(false)
  const isExpired = ref(false)
  /** The life of the current code. Its timers end with it. */
  let code = new AbortController()
  const lifetime = useLifetime()

  /** Asks for a new code and waits for its scan. */
  async function checkLogin() {
    code.abort()
    code = new AbortController()
    const { signal } = code
    isLoading.value = true
    isExpired.value = false
    try {
      await beginSignIn()
      const { data } = await getSambroLoginCode({ app: 'tavrelle', state: store.state.config.bondowner_state })
      if (signal.aborted) return
      image.value = data.qrcode
      await checkStatus(data.query_id, signal)
      if (signal.aborted) return
      after(CODE_VALID_MS, signal, showNeedUpdateQRCode)
      isLoading.value = false
    } catch (failure) {
      console.error('No QR code could be fetched:', failureMessage(failure))
      if (!signal.aborted) showNeedUpdateQRCode()
    }
  }

  async function checkStatus(query_id: string, signal: AbortSignal) {
    try {
      const { data } = await getSambroLoginStatus({ query_id })
      // a scan in a code's last moment has opened a session all the same, so `signal` has no say here
      if (lifetime.aborted) return
      if (data?.redirect_url && !isDesktop()) leavePage(data.redirect_url)
      else await handleLoginSuccess()
    } catch (failure) {
      if (signal.aborted) return
      if (failureMessage(failure) !== t('权限访问限制')) {
        return after(CHECK_PAUSE_MS, signal, () => checkStatus(query_id, signal))
      }
      notification.error(t('该账号异常，无法正常登录'))
      showNeedUpdateQRCode()
    }
  }

  async function handleLoginSuccess() {
    isLoading.value = true
    try {
      await store.dispatch('getCsrfToken')
      // the code is shown only to those who have ticked the agreement
      await setUserServiceAgreement()
      await store.dispatch('getUserInfo')
    } finally {
      isLoading.value = false
    }
    code.abort()
    onSignedIn()
  }

  function showNeedUpdateQRCode() {
    code.abort()
    isLoading.value = false
    isExpired.value = true
  }

  onScopeDispose(() => code.abort())
  return reactive({ image, isLoading, isExpired, checkLogin })
}

function after(delay: number, signal: AbortSignal, action: () => void): void {
  const cancel = () => clearTimeout(timer)
  const timer = setTimeout(() => {
    signal.removeEventListener('abort', cancel)
    action()
  }, delay)
  signal.addEventListener('abort', cancel)
}
