/*
 * Holds the key and the password of a share, which are set separately. The password leaves through
 * a getter already shaped as request parameters, so callers need not know the server's field name.
 */
import { fieldSetter } from '../fieldAccess'
import type { ModuleContext } from '../ModuleContext'

export interface ShareState {
  sharePassword: string
  shareKey: string
}

/** The body that every request of a share's visitor carries. */
export const sharePasswordParams = ({ sharePassword }: ShareState) => ({ share_password: sharePassword })

const set = fieldSetter<ShareState>()

const mutations = {
  SET_SHARE_PASSWORD: set('sharePassword'),
  SET_SHARE_KEY: set('shareKey'),
  // Clears the key alone; the password stays and still goes into sharePasswordParams.
  RESET_SHARE_STATE(state: ShareState) {
    state.shareKey = ''
  },
}

type Context = ModuleContext<ShareState, typeof mutations>

export const shareModule = {
  namespaced: true,
  state: (): ShareState => ({ sharePassword: '', shareKey: '' }),
  getters: { sharePasswordParams, shareKey: ({ shareKey }: ShareState) => shareKey },
  mutations,
  actions: {
    setSharePassword: ({ commit }: Context, password: string) => commit('SET_SHARE_PASSWORD', password),
  },
}
