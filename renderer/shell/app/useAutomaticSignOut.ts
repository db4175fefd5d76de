import { onScopeDispose } from 'vue'
import { EventBus } from '@/base/EventBus'
import { isEdition } from '@/session/edition'
import { failureMessage } from '@/session/errors/failureMessage'
import { redirectLogin } from '@/session/signIn/redirect'
import { store } from '@/store/store'
import { endSession } from '../signOut'

const PORTAL_CHECK_INTERVAL_MS = 5000

/** Ends the session without the user asking: after idleness, or when the sign-on portal has ended its own. */
export function useAutomaticSignOut(): void {
  onScopeDispose(EventBus.on('idle', endSession))
  const address = store.state.config.dumarel_user_info_path
  if (isEdition('PELLIM') && address) onScopeDispose(checkDumarelLoginStatus(address))
}

function checkDumarelLoginStatus(address: string): () => void {
  const timer = setInterval(async () => {
    // an unreachable portal says nothing about the session
    const answer = await fetch(address).catch(() => undefined)
    if (answer?.status !== 401) return
    clearInterval(timer)
    store.dispatch('logout').catch((failure) => console.error('Signing out failed:', failureMessage(failure)))
    redirectLogin()
  }, PORTAL_CHECK_INTERVAL_MS)
  return () => clearInterval(timer)
}
