import { sessionLinks } from '../sessionLinks'

/** Comes before every sign-in, by form or by QR code. */
export async function beginSignIn(): Promise<void> {
  const { store } = sessionLinks()
  // the next user's requests must not carry the token that an earlier address brought
  store.commit('SET_ACCESS_TOKEN', '')
  // A page that was refused its configuration doesn't know of CSRF tokens or the cipher, and would be refused for ever.
  if (Object.keys(store.state.config).length === 0) await store.dispatch('getConfig')
}
