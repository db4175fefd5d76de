import { shallowRef, watch } from 'vue'
import { t } from '@/base/i18n'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'
import { failureMessage } from '@/session/errors/failureMessage'
import { reportOutcome } from '@/session/errors/reportOutcome'
import { type ApiTokens, getAPIToken, refreshAPIToken } from '@/session/signIn/api'

/** The API tokens of the user that `getUser` gives. One user's late answer is never shown as another's. */
export function useTokenPair(getUser: () => { id: number } | undefined) {
  const tokens = shallowRef<ApiTokens>()
  const isRefreshing = shallowRef(false)
  const loads = new LoadCounter(useLifetime())

  function show(answer: Promise<{ data: ApiTokens }>) {
    return loads.load('tokens', answer, ({ data }) => {
      tokens.value = data
    })
  }

  watch(
    getUser,
    (user) => {
      loads.reset()
      tokens.value = undefined
      if (!user) return
      show(getAPIToken({ uid: user.id })).catch((failure) => console.error('No tokens:', failureMessage(failure)))
    },
    { immediate: true },
  )

  /** One at a time: a second would name a refresh token that the first may have ended. */
  async function refresh(generate_refresh_token: boolean) {
    if (!tokens.value || isRefreshing.value) return
    isRefreshing.value = true
    const answer = refreshAPIToken({ refresh_token: tokens.value.refresh_token, generate_refresh_token })
    // the outcome is told even when the dialog has closed meanwhile
    await reportOutcome(Promise.all([answer, show(answer)]), t('刷新Token成功'))
    isRefreshing.value = false
  }

  return { tokens, refresh }
}
