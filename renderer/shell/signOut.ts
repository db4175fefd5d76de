import { showFailure } from '@/session/errors/showFailure'
import { redirectLogout } from '@/session/signIn/redirect'
import { store } from '@/store/store'

/** Ends the session and leaves. When the server doesn't confirm it, the user stays and is told so. */
export async function signOut(): Promise<void> {
  try {
    await store.dispatch('logout')
    redirectLogout()
  } catch (failure) {
    showFailure(failure)
  }
}
