/*
 * Joins the state, the mutations and three groups of actions into one namespaced Vuex module and
 * adds small actions that only pass a value to a mutation. Loading happens in the imported groups.
 * They are spread into one object, so a name used twice would silently replace the earlier action.
 */
import { checkDifference } from '@/session/api/compareResults'
import type { Query } from '@/session/request/types'
import { fieldGetters } from '../fieldAccess'
import { differenceActions } from './pdfDiffResult/differenceActions'
import { infoActions } from './pdfDiffResult/infoActions'
import { panelActions } from './pdfDiffResult/panelActions'
import { type Context, mutations, type PdfDiffResultState as State, state } from './pdfDiffResult/state'

/** The result of a comparison of two documents that is open on screen. */
export const pdfDiffResultModule = {
  namespaced: true,
  state,
  getters: {
    ...fieldGetters(state),
    // The list is empty at first and after a reset, so this turns false again by itself.
    isTwoDiffResultCompare: ({ twoDiffResultCompare }: State) => twoDiffResultCompare.length === 2,
  },
  mutations,
  actions: {
    ...infoActions,
    ...differenceActions,
    ...panelActions,
    // Hands the answer straight to the caller and leaves the state alone.
    checkDifference: (_: Context, params: Query) => checkDifference(params),
    setEnableSelectPredictBlock: ({ commit }: Context, isOn: boolean) =>
      commit('SET_ENABLE_SELECT_PREDICT_BLOCK', isOn),
    setPredictBlockSelected: ({ commit }: Context, blocks: State['predictBlockSelected']) =>
      commit('SET_PREDICTBLOCKSELECTED', blocks),
    updateShowCommentInfo: ({ commit }: Context, info: State['showCommentInfo']) =>
      commit('SET_SHOW_COMMENT_INFO', info),
    updateShowHistoryComments: ({ commit }: Context, isOn: boolean) => commit('SET_SHOW_HISTORY_COMMENTS', isOn),
    setCurrentMiniDiff: ({ commit }: Context, unit: State['currentMiniDiff']) => commit('SET_CURRENT_MINI_DIFF', unit),
    // A reset sets the index back to 0 although it keeps the container's list.
    updateCurrentOtmIndex: ({ commit }: Context, index: number) => commit('SET_CURRENT_OTEM_INDEX', index),
  },
}
