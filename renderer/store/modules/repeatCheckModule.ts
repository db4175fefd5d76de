import { markRaw } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { RECHECK_TYPE_INFO } from '@/session/api/recheckTypes'
import {
  deleteSimilarityProject,
  type ElementsIndex,
  editSimilarityProjectName,
  exportSimilarityResult,
  getRecheckData,
  getSimilarityProjects,
} from '@/session/api/similarity'
import type { DiffId } from '@/session/protocol/DiffRecord'
import type { Id, Query } from '@/session/request/types'
import { fieldGetters, fieldSetter } from '../fieldAccess'
import type { DiffItem } from '../formatDiff'
import type { ModuleContext } from '../ModuleContext'
import type { OrEmpty } from '../OrEmpty'
import { type ExpandedRowsState, expandedRowsMutations, listActions } from './compareRowActions'
import { groupRecheckFindings } from './repeatCheck/groupRecheckFindings'
import { type MergedPoint, mergeRepeatPoints } from './repeatCheck/mergeRepeatPoints'
import type { ActiveRecheckData, OnlyLeftPdfAnnotationInfo, RecheckGroup, RecheckItem } from './repeatCheck/RecheckItem'
import { reverseRecheckAnswer } from './repeatCheck/reverseRecheckAnswer'

interface RepeatCheckState extends ExpandedRowsState {
  recheckData: RecheckGroup[]
  activeRecheckData: OrEmpty<ActiveRecheckData>
  /** The position of the active item in the active list. */
  activeRecheckIndex: number | null
  onlyLeftPdfAnnotationInfo: OrEmpty<OnlyLeftPdfAnnotationInfo>
  mergedDiffResult: readonly MergedPoint[]
}

interface MergeRequest {
  diffResult?: readonly DiffItem[] | null
  elemenetsIndex: ElementsIndex
  ignoreDiffIds?: readonly DiffId[]
}

const state = (): RepeatCheckState => ({
  expandRowKeys: [],
  recheckData: [],
  activeRecheckData: {},
  activeRecheckIndex: null,
  onlyLeftPdfAnnotationInfo: {},
  mergedDiffResult: [],
})

const getters = {
  ...fieldGetters(state),
  isShowRecheckExpain: ({ activeRecheckIndex }: RepeatCheckState) =>
    activeRecheckIndex !== null && activeRecheckIndex > -1,
  isRecheckCompanyInfo: ({ activeRecheckData }: RepeatCheckState) =>
    activeRecheckData.type === RECHECK_TYPE_INFO.recheckCompanyInfo.key,
}

const loads = new LoadCounter()

const set = fieldSetter<RepeatCheckState>()

const mutations = {
  ...expandedRowsMutations,
  SET_RECHECK_DATA: set('recheckData'),
  SET_ACTIVE_RECHECK_DATA: set('activeRecheckData'),
  SET_ACTIVE_RECHECK_INDEX: set('activeRecheckIndex'),
  SET_ONLY_LEFT_PDF_ANNOTATION_INFO: set('onlyLeftPdfAnnotationInfo'),
  SET_MERGED_DIFF_RESULT(current: RepeatCheckState, points: readonly MergedPoint[]) {
    // Only ever replaced whole, so its thousands of points need no proxies.
    current.mergedDiffResult = markRaw(points)
  },
  RESET_RECHECK_DATA(current: RepeatCheckState) {
    loads.reset()
    Object.assign(current, state())
  },
  /** Forgets the pair that was shown, and leaves the list of projects as it is. */
  RESET_PAIR_DATA(current: RepeatCheckState) {
    loads.reset()
    Object.assign(current, { ...state(), expandRowKeys: current.expandRowKeys })
  },
}

type Context = ModuleContext<RepeatCheckState, typeof mutations>

function resetActiveRecheckData({ commit }: Context): void {
  commit('SET_ACTIVE_RECHECK_DATA', {})
  commit('SET_ONLY_LEFT_PDF_ANNOTATION_INFO', {})
}

/** Takes a finding that the server has deleted out of every list that has it. */
function refreshRecheckDataByDeleteInfo(
  { state, commit }: Context,
  { customType, index, seat }: Pick<RecheckItem, 'customType' | 'index' | 'seat'>,
): void {
  const stays = (item: RecheckItem) => item.customType !== customType || item.index !== index || item.seat !== seat
  const withoutDeleted = ({ data, ...group }: RecheckGroup) => ({
    ...group,
    data: { consistent: data.consistent.filter(stays), inconsistent: data.inconsistent.filter(stays) },
  })
  commit('SET_RECHECK_DATA', state.recheckData.map(withoutDeleted))

  // The user may have gone on to another list, or ended the review, while the server was asked.
  const { activeRecheckData: list, activeRecheckIndex: position } = state
  if (!list.data) return
  const after = list.data.filter(stays)
  // The active item stays active; when it was the deleted one, the next takes its place.
  const active = list.data.slice(position ?? list.data.length).find(stays)
  commit('SET_ACTIVE_RECHECK_DATA', { ...list, data: after, count: after.length })
  commit('SET_ACTIVE_RECHECK_INDEX', active ? after.indexOf(active) : null)
}

/** Opens the review at one item of a group's consistent or inconsistent list. */
function openRecheckList(
  context: Context,
  { group, isConsistent, position = 0 }: { group: RecheckGroup; isConsistent: boolean; position?: number },
): void {
  const data = group.data[isConsistent ? 'consistent' : 'inconsistent']
  resetActiveRecheckData(context)
  context.commit('SET_ACTIVE_RECHECK_DATA', { ...group, data, isConsistent, count: data.length })
  context.commit('SET_ACTIVE_RECHECK_INDEX', position)
}

const projectActions = {
  ...listActions,
  getFileList: async (_: Context, params?: Query) => (await getSimilarityProjects(params)).data,
  removeCompareItem: (_: Context, id: Id) => deleteSimilarityProject(id),
  exportSimilarityResult: (_: Context, id: Id) => exportSimilarityResult(id),
  editSimilarityProjectName: (_: Context, { id, data }: { id: Id; data: { name: string } }) =>
    editSimilarityProjectName(id, data),
}

const actions = {
  ...projectActions,
  refreshRecheckDataByDeleteInfo,
  resetActiveRecheckData,
  openRecheckList,

  /** The two-document module must hold the same comparison already. */
  async getCompareRecheckData(
    { commit, rootState }: Context,
    { compareId, reverse }: { compareId: Id; reverse?: boolean },
  ) {
    const { file1_id, file2_id } = rootState.pdfDiffResultModule.compareDetail
    await loads.load('review', getRecheckData(compareId), (answer) =>
      commit(
        'SET_RECHECK_DATA',
        groupRecheckFindings(reverse ? reverseRecheckAnswer(answer) : answer, file1_id, file2_id),
      ),
    )
  },

  mergeDiffResultByIndexes({ commit }: Context, { diffResult, elemenetsIndex, ignoreDiffIds = [] }: MergeRequest) {
    const merged = diffResult?.length ? mergeRepeatPoints(diffResult, elemenetsIndex, ignoreDiffIds) : []
    commit('SET_MERGED_DIFF_RESULT', merged)
    return merged
  },

  resetRecheckData(context: Context) {
    resetActiveRecheckData(context)
    context.commit('SET_ACTIVE_RECHECK_INDEX', null)
  },

  updateActiveRecheckData: ({ commit }: Context, list: OrEmpty<ActiveRecheckData>) =>
    commit('SET_ACTIVE_RECHECK_DATA', list),
  updateActiveRecheckIndex: ({ commit }: Context, index: number | null) => commit('SET_ACTIVE_RECHECK_INDEX', index),
  updateOnlyLeftPdfAnnotationInfo: ({ commit }: Context, info: OrEmpty<OnlyLeftPdfAnnotationInfo>) =>
    commit('SET_ONLY_LEFT_PDF_ANNOTATION_INFO', info),
}

/** The repeat check: its list of projects, the review of key elements, and the merged view of a result. */
export const repeatCheckModule = { namespaced: true, state, getters, mutations, actions }
