/*
 * Keeps the result of one comparison: its record, its files, its differences and the type list
 * used to count and filter them. An answer passes through the load counter, is reduced to valid
 * difference records, and is then turned into frozen items and type groups. Shared results take
 * the same path but send the share's password parameters and keep the order they arrive in.
 * Resetting the result also cancels the effect of loads still under way.
 */
import { LoadCounter } from '@/base/timing/LoadCounter'
import { compareNumbers } from '@/base/values/compareNumbers'
import { fetchCompareInfo, fetchDiffData } from '@/session/api/compareResults'
import { getSharedData, getSharedInfo } from '@/session/api/shares'
import { type CompareId, type DiffRecord, type HtmlDiffNode, isDiffRecord } from '@/session/protocol/DiffRecord'
import { HEADER_FOOTER_TYPES } from '../differenceTypes'
import { fieldGetters, fieldSetter } from '../fieldAccess'
import { deepFreeze, formatHtmlDiffData, getDiffTypes, type HtmlDiffItem } from '../formatDiff'
import type { ModuleContext } from '../ModuleContext'
import { type HtmlCompareInfoState, htmlCompareInfoMutations, updateCompareInfo } from './htmlCompareInfo'
import { readDiffData } from './readDiffData'
import { sharePasswordParams } from './shareModule'
import {
  commitTypeList,
  countByType,
  listTypes,
  type TypeListState,
  typeListMutations,
  typeListState,
  withoutEqual,
} from './typeList'

interface HtmlDiffResultState extends TypeListState, HtmlCompareInfoState {
  /** Frozen in depth. */
  diffResult: readonly HtmlDiffItem[]
}

const state = (): HtmlDiffResultState => ({ ...typeListState(), diffResult: [], compareDetail: {}, filesInfo: {} })

/**
 * Counts the record ("info") and the differences under separate keys. It lives outside the state,
 * so replacing the state does not touch it; the reset mutation has to reset it explicitly.
 */
const loads = new LoadCounter()

const mutations = {
  ...typeListMutations,
  ...htmlCompareInfoMutations,
  SET_DIFF_RESULT: fieldSetter<HtmlDiffResultState>()('diffResult'),
  RESET_DIFF_RESULT(current: HtmlDiffResultState) {
    // Without this, an answer to an earlier request could fill the state that has just been
    // emptied.
    loads.reset()
    // The files come after the spread so that they override the empty default. Assigning into the
    // existing object keeps references to the module's state valid.
    Object.assign(current, { ...state(), filesInfo: current.filesInfo })
  },
}

type Context = ModuleContext<HtmlDiffResultState, typeof mutations>

/**
 * An inserted passage has an empty left list, so its right node is used. With no node on either
 * side the result is undefined, which also makes this usable as a filter.
 */
function firstNode({ left, right }: DiffRecord): HtmlDiffNode | undefined {
  return left?.at(0) ?? right?.at(0)
}

/** Node ids rise in document order. */
function sortByNode(records: DiffRecord[]): DiffRecord[] {
  // Ids are converted because text order would put "10" before "9". Records without a node get
  // Infinity and go last; subtracting two such keys would give NaN, so the comparison goes through
  // compareNumbers.
  const key = (record: DiffRecord) => Number(firstNode(record)?.node_id ?? Number.POSITIVE_INFINITY)
  return records.sort((a, b) => compareNumbers(key(a), key(b)))
}

/**
 * Counts cover all records given, but items are made only from those with a node. A deletion with
 * two empty sides therefore raises its count without appearing in the result.
 */
function updateDiffState({ commit }: Context, records: DiffRecord[]): void {
  // The items are copied first: counting folds the sub-types of the records it is given.
  const items = formatHtmlDiffData(records.filter(firstNode))
  const groups = getDiffTypes(records)
  // The totals below use the unreduced groups, so equal passages are still counted there while the
  // type list omits them. Header and footer types are left out of the initial filter only.
  const diffTypes = withoutEqual(groups)
  commitTypeList(commit, {
    diffTypes,
    totalDiff: countByType(groups),
    diffFilters: { category: 'diff', types: listTypes(diffTypes, HEADER_FOOTER_TYPES) },
  })
  commit('SET_DIFF_RESULT', deepFreeze(items))
}

// The two loads of the comparison's record resolve with nothing when the page has moved on meanwhile.
const actions = {
  updateCompareInfo,
  updateDiffState,

  async getCompareInfo(context: Context, { compareId, params }: { compareId: CompareId; params?: object }) {
    const request = fetchCompareInfo(compareId, params)
    const answer = await loads.load('info', request, ({ data }) => updateCompareInfo(context, { compareId, data }))
    return answer?.data
  },

  // A share key is not a comparison id, so the fallback id is taken from the answer's cmp_id.
  async getShareCompareInfo(context: Context, shareKey: string) {
    const request = getSharedInfo(shareKey, sharePasswordParams(context.rootState.shareModule))
    const answer = await loads.load('info', request, ({ data }) =>
      updateCompareInfo(context, { compareId: data.cmp_id, data }),
    )
    return answer?.data
  },

  // The filter returns a new array, so the in-place sort does not reorder the answer itself.
  async getDiffResult(context: Context, compareId: CompareId) {
    await loads.load('differences', fetchDiffData(compareId), (answer) =>
      updateDiffState(context, sortByNode(readDiffData(answer).data.filter(isDiffRecord))),
    )
  },

  async getShareDiffResult(context: Context, shareKey: string) {
    const request = getSharedData(shareKey, sharePasswordParams(context.rootState.shareModule))
    await loads.load('differences', request, (answer) =>
      updateDiffState(context, readDiffData(answer).data.filter(isDiffRecord)),
    )
  },
}

/** The result of a comparison whose documents the server rendered as HTML. */
export const htmlDiffResultModule = { namespaced: true, state, getters: fieldGetters(state), mutations, actions }
