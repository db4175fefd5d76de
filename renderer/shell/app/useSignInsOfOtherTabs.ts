import { onScopeDispose, watch } from 'vue'
import { store } from '@/store/store'

/** Some browsers refuse it to a page in a foreign frame, along with the cookie that its tabs would share. */
function openChannel(): BroadcastChannel | undefined {
  try {
    return new BroadcastChannel('tavrelle-signed-in-user')
  } catch {
    return undefined
  }
}

/**
 * Tells the browser's other tabs who is signed in here. All of them send the cookie of the last sign-in: one that still
 * shows another user's name would show this one's documents under it.
 */
export function useSignInsOfOtherTabs(): void {
  const tabs = openChannel()
  if (!tabs) return
  onScopeDispose(() => tabs.close())

  tabs.addEventListener('message', ({ data: userId }) => {
    const { isLogin, userInfo } = store.state
    // The answer has the page load anew, unless it came with an access token of its own and is still the same user's.
    if (isLogin && userInfo.id !== undefined && userInfo.id !== userId)
      store.dispatch('getUserInfo').catch(console.error)
  })
  watch(
    () => store.state.userInfo.id,
    (userId) => userId !== undefined && tabs.postMessage(userId),
    { immediate: true },
  )
}
