/*
 * Keeps the result of one repeat check, together with the ids of differences the user has chosen
 * to ignore. Opening a comparison marks its id as active, and later answers are stored only while
 * that id is still the active one. The record has to be loaded before the differences, since the
 * items take their file ids from it. Differences and ignored ids are requested together, then the
 * points are turned into frozen items and grouped by type.
 */
import { fetchCompareInfo, fetchDiffData } from '@/session/api/compareResults'
import { type CompareId, type DiffId, isDiffRecord } from '@/session/protocol/DiffRecord'
import { fieldGetters, fieldSetter } from '../fieldAccess'
import { type DiffItem, deepFreeze, getDiffTypes } from '../formatDiff'
import type { ModuleContext } from '../ModuleContext'
import { formatHybridRepeatCheckData, type HybridPoint } from './formatHybridRepeatCheckData'
import { type HtmlCompareInfoState, htmlCompareInfoMutations, updateCompareInfo } from './htmlCompareInfo'
import { readDiffData } from './readDiffData'
import { fetchIgnoredDiffs, type IgnoringChange, saveIgnoredDiffs } from './saveIgnoredDiffs'
import {
  commitTypeList,
  countByType,
  listTypes,
  type TypeListState,
  typeListMutations,
  typeListState,
  withoutEqual,
} from './typeList'

interface HybridRepeatCheckState extends TypeListState, HtmlCompareInfoState {
  /** Answers for any other comparison are dropped. Compared strictly: 12 is not "12". */
  activeCompareId: CompareId | null
  /** Frozen in depth. */
  diffResult: readonly DiffItem[]
  ignoreDiffIds: DiffId[]
}

const state = (): HybridRepeatCheckState => ({
  ...typeListState(),
  activeCompareId: null,
  diffResult: [],
  compareDetail: {},
  filesInfo: {},
  ignoreDiffIds: [],
})

const set = fieldSetter<HybridRepeatCheckState>()

const mutations = {
  ...typeListMutations,
  ...htmlCompareInfoMutations,
  SET_ACTIVE_COMPARE_ID: set('activeCompareId'),
  SET_DIFF_RESULT: set('diffResult'),
  SET_IGNORE_DIFF_IDS: set('ignoreDiffIds'),
  // Setting the active id back to null is what makes open requests stale, so no counter needs
  // resetting. The files stay until the next record replaces them.
  RESET_DIFF_RESULT(current: HybridRepeatCheckState) {
    Object.assign(current, { ...state(), filesInfo: current.filesInfo })
  },
}

type Context = ModuleContext<HybridRepeatCheckState, typeof mutations>

const isActive = (context: Context, compareId: CompareId | null) => context.state.activeCompareId === compareId

/**
 * Takes over the points it is given: they are turned into items in place and frozen at the end, so
 * a caller must not change them afterwards. The right file's id is read from the stored record at
 * this moment.
 */
function updateDiffState({ state, commit }: Context, points: HybridPoint[]): void {
  // With no points, the previous items, counts and filters all stay as they are.
  if (points.length === 0) return
  const items = formatHybridRepeatCheckData(points, state.compareDetail.file1_id, state.compareDetail.file2_id)
  // Grouping folds sub-types in place, and a point's icon reads its sub-type.
  const groups = getDiffTypes(items.map(({ id, type, sub_diff_type }) => ({ id, type, sub_diff_type })))
  // The filter lists its types from all groups, so equal passages start out enabled even though
  // the type list leaves them out.
  commitTypeList(commit, {
    diffTypes: withoutEqual(groups),
    totalDiff: countByType(groups),
    diffFilters: { category: 'diff', types: listTypes(groups) },
  })
  commit('SET_DIFF_RESULT', deepFreeze(items))
}

async function fetchDisregardData(context: Context, { compareId }: { compareId: CompareId }): Promise<void> {
  const ids = await fetchIgnoredDiffs(compareId)
  // The active comparison may have changed during the wait, so the check belongs after it.
  if (isActive(context, compareId)) context.commit('SET_IGNORE_DIFF_IDS', ids)
}

const actions = {
  updateCompareInfo,
  updateDiffState,
  fetchDisregardData,

  async getCompareInfo(context: Context, { compareId, params }: { compareId: CompareId; params?: object }) {
    // Committed before the request so that answers for the previous comparison are stale at once,
    // and this one's answer is accepted.
    context.commit('SET_ACTIVE_COMPARE_ID', compareId)
    const { data } = await fetchCompareInfo(compareId, params)
    if (isActive(context, compareId)) updateCompareInfo(context, { compareId, data })
    // The record is returned even when it was not stored, so a caller must not take it as a sign
    // that the comparison is still open.
    return data
  },

  async getDiffResult(context: Context, { compareId }: { compareId: CompareId }) {
    // Saves both requests when the comparison is not the active one, for example 12 when "12" was
    // opened.
    if (!isActive(context, compareId)) return
    // The differences wait for both answers, and a failure of either rejects the action before
    // they are stored. The ignored ids are committed by their own action and may already be in
    // place by then.
    const [answer] = await Promise.all([fetchDiffData(compareId), fetchDisregardData(context, { compareId })])
    if (isActive(context, compareId)) updateDiffState(context, readDiffData(answer).data.filter(isDiffRecord))
  },

  updateIgnoreDiffIds: (context: Context, change: IgnoringChange) =>
    saveIgnoredDiffs(context, change, (saved) => context.commit('SET_IGNORE_DIFF_IDS', saved)),
}

/** The result of a repeat check of a workbook against a PDF document. */
export const hybridRepeatCheckModule = { namespaced: true, state, getters: fieldGetters(state), mutations, actions }
