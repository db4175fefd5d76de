import { fieldGetters, fieldSetter } from '../fieldAccess'

interface ZoltraState {
  /** The token of the host workbench that embeds the page. */
  workspaceToken: string | null
}

const state = (): ZoltraState => ({ workspaceToken: null })

export const ZoltraModule = {
  namespaced: true,
  state,
  getters: fieldGetters(state),
  mutations: { SET_WORKSPACE_TOKEN: fieldSetter<ZoltraState>()('workspaceToken') },
}
