import { showFailure } from '@/session/errors/showFailure'
import { redirectLogout } from '@/session/signIn/redirect'
import { store } from '@/store/store'
import { giveUpUploads } from '@/upload/giveUpUploads'

/** Signs the user out on their wish. They may stay for what is still being uploaded. */
export async function signOut(): Promise<void> {
  if (await giveUpUploads()) await endSession()
}

/** Ends the session and leaves. When the server doesn't confirm it, the user stays and is told so. */
export async function endSession(): Promise<void> {
  try {
    await store.dispatch('logout')
    redirectLogout()
  } catch (failure) {
    showFailure(failure)
  }
}
