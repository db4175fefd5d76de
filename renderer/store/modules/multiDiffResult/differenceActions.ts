/*
 * Loads the differences, check findings, search highlights and ignore rules of one multi-document
 * comparison and turns them into the lists that the store shows. The answers are awaited together,
 * each record gets its broad kind, and `updateDiffState` then formats, counts and commits
 * everything in one go. The ids that the user ignores take a separate path: they are committed
 * when their own request answers, and a change to them goes to the server before the store. The
 * comparison's info has to be loaded first, because the boxes are tied to the file ids in it.
 */
import {
  fetchAnalysisData,
  fetchHighlightData,
  fetchOtmDiffData,
  getOtmDisregard,
  updateOtmDisregard,
} from '@/session/api/oneToMany'
import type { AnalysisRecord } from '@/session/protocol/AnalysisRecord'
import type { DiffId } from '@/session/protocol/DiffRecord'
import type { MultiDiffRecord } from '@/session/protocol/MultiDiffRecord'
import type { WordingIgnoreRule } from '@/session/protocol/OtmCompareInfo'
import type { SearchedWord } from '@/session/protocol/SearchedWord'
import type { Id } from '@/session/request/types'
import { ALL_TYPES, MAIN_DOCUMENT_TYPES, MULTI_DIFF_TYPE_CATEGORY } from '@/store/differenceTypes'
import {
  deepFreeze,
  formatHightlightData,
  formatMultiDiffData,
  getAnalysisDiffTypes,
  getMultiDiffTypes,
} from '@/store/formatDiff'
import { requireCompareId } from '../requireCompareId'
import { commitTypeList, countByType, listTypes, withoutEqual } from '../typeList'
import { toAnalysisId, toAnalysisItems, toServerId } from './analysisItems'
import { type Context, loads } from './state'

interface OtmResult {
  diffData: MultiDiffRecord[]
  analysisData?: AnalysisRecord[]
  highlightData?: SearchedWord[]
  disregardData?: WordingIgnoreRule[]
}

const isCheck = ({ type }: { type: string }) => MAIN_DOCUMENT_TYPES.includes(type)

/**
 * Anything that is not an array, such as the `null` that can stand for an analysis without
 * findings, becomes an empty list.
 */
const listOrEmpty = <T>(list: T[] | null | undefined): T[] => (Array.isArray(list) ? list : [])

/**
 * The first category in the table's own order that holds one of the record's fine types wins,
 * whatever the order inside `types`. So `['para_delete', 'cells_change']` gives `change`. A record
 * without `types`, or with none that the table lists, keeps the `type` it came with.
 */
function getKind({ type, types }: MultiDiffRecord): string {
  const kinds = Object.entries(MULTI_DIFF_TYPE_CATEGORY)
  return kinds.find(([, fineKinds]) => types?.some((fineKind) => fineKinds.includes(fineKind)))?.[0] ?? type
}

/** Formats the records in place. `compareDetail` must hold the same comparison already. */
function updateDiffState(
  { state, commit }: Context,
  { diffData, analysisData = [], highlightData = [], disregardData = [] }: OtmResult,
): void {
  const analysisItems = toAnalysisItems(analysisData, disregardData)
  // Grouped before formatting, because grouping settles the findings' types.
  const diffTypes = [...withoutEqual(getMultiDiffTypes(diffData)), ...getAnalysisDiffTypes(analysisItems)]
  const { main_ufid, sub1_ufid, sub2_ufid, sub3_ufid } = state.compareDetail
  const subFileIds = { sub1_diffs: sub1_ufid, sub2_diffs: sub2_ufid, sub3_diffs: sub3_ufid }
  const items = formatMultiDiffData(diffData, analysisItems, main_ufid, subFileIds)

  // The choice goes by the raw records. With at least one, the checks' types are left out of the
  // selection; with none, everything found is selected, so a lone `date_check` finding gives `{
  // category: 'all', types: ['date_check'] }`.
  const diffFilters =
    diffData.length > 0
      ? { category: 'diff', types: listTypes(diffTypes, MAIN_DOCUMENT_TYPES) }
      : { category: 'all', types: listTypes(diffTypes) }
  commitTypeList(commit, { diffTypes, totalDiff: countByType(diffTypes), diffFilters })
  // Kept beside `diffTypes`, which `updateFilterDiffState` narrows later, whereas this list stays
  // as loaded.
  commit('SET_All_DIFF_TYPES', listTypes(diffTypes))
  commit('SET_HIGHLIGHT_DATA', deepFreeze(formatHightlightData(highlightData)))
  commit('SET_DIFF_RESULT', deepFreeze(items))
}

/** Stores the ignored ids and resolves with the rules that hide findings. */
async function fetchDisregardData({ commit }: Context, compareId: Id): Promise<WordingIgnoreRule[]> {
  const request = getOtmDisregard(compareId)
  await loads.load('ignored', request, ({ data }) => {
    // An answer without `disregards` leaves the stored ids alone, while one that has it but lacks
    // a list empties that list.
    if (!data?.disregards) return
    commit('SET_IGNORE_DIFF_IDS', data.disregards.otm_diff_ids ?? [])
    commit('SET_IGNORE_ANALYSIS_IDS', data.disregards.otm_analys_ids?.map(toAnalysisId) ?? [])
  })
  // The rules hold even where the ids came too late, because the user has changed those meanwhile.
  return request.then(
    ({ data }) => data?.ignores ?? [],
    () => [],
  )
}

async function getDiffResult(context: Context, containerId: Id): Promise<void> {
  // One rejected request rejects the whole set, and nothing is formatted. The rules are part of
  // the set because findings are hidden while they are turned into items, not afterwards.
  const answers = Promise.all([
    fetchOtmDiffData(containerId),
    fetchAnalysisData(containerId),
    fetchHighlightData(containerId),
    fetchDisregardData(context, containerId),
  ])
  await loads.load('differences', answers, ([diffData, analysis, highlights, disregardData]) => {
    // Done before the update, whose counts and filters go by `type`. Code that dispatches
    // `updateDiffState` directly has to settle the kinds itself.
    for (const record of diffData) record.type = getKind(record)
    const highlightData = listOrEmpty(highlights?.searched)
    updateDiffState(context, { diffData, analysisData: listOrEmpty(analysis), highlightData, disregardData })
  })
}

/** The server keeps both lists as one record, so both are sent and, once accepted, both stored. */
async function saveIgnored({ state, commit }: Context, diffIds: DiffId[], analysisIds: string[]): Promise<void> {
  const body = { otm_diff_ids: diffIds, otm_analys_ids: analysisIds.map(toServerId) }
  // Saving under the same key as the fetch makes the ids of an earlier, slower fetch count as
  // outdated, so they cannot overwrite the user's change.
  await loads.save('ignored', updateOtmDisregard(requireCompareId(state.compareDetail), body), () => {
    commit('SET_IGNORE_DIFF_IDS', diffIds)
    commit('SET_IGNORE_ANALYSIS_IDS', analysisIds)
  })
}

/** The differences and findings of the open comparison, and which of them are ignored. */
export const differenceActions = {
  getDiffResult,
  updateDiffResult: getDiffResult,
  updateDiffState,
  fetchDisregardData,

  /** Recounts the differences among items that the caller has filtered. The checks' counts stay as loaded. */
  updateFilterDiffState({ state, commit }: Context, items: readonly MultiDiffRecord[]) {
    // Taken from the stored type list and not from `items`, so the checks keep their counts even
    // when the filter lets no finding through.
    const checks = state.diffTypes.filter(isCheck)
    const differences = withoutEqual(getMultiDiffTypes(items.filter((item) => !isCheck(item))))
    const diffTypes = [...differences, ...checks]
    const totalDiff = countByType(diffTypes)
    // The total covers differences only. When none is left it is falsy, and the selection moves to
    // all the checks' types, including those whose findings are not among `items`.
    const diffFilters = totalDiff[ALL_TYPES]
      ? { category: 'diff', types: listTypes(differences) }
      : { category: 'check', types: listTypes(checks) }
    commit('SET_DIFF_TYPES', diffTypes)
    commit('SET_TOTAL_DIFF', totalDiff)
    commit('SET_DIFF_FILTERS', diffFilters)
  },

  // `ids` is the complete new list, not an addition. The other list is read from the state at the
  // time of the call.
  updateIgnoreDiffIds: (context: Context, ids: DiffId[]) => saveIgnored(context, ids, context.state.ignoreAnalysisIds),
  updateIgnoreAnalysisIds: (context: Context, ids: string[]) => saveIgnored(context, context.state.ignoreDiffIds, ids),
}
