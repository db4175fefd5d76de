/*
 * Loads the differences of a two-document comparison from the server, a share, the demo data or
 * two merged comparisons, and commits them in the shape that the store shows. Every source ends in
 * `updateDiffState`, which mirrors the sides if asked, then formats, groups and counts. They all
 * load under the key `differences`, so that they count as one load and a later request supersedes
 * an earlier one. Ignored ids have a key of their own and are fetched only when asked for.
 */
import { fetchDiffData } from '@/session/api/compareResults'
import { readDiffAnswer } from '@/session/api/readDiffAnswer'
import { getSharedData } from '@/session/api/shares'
import { type CompareId, type DiffData, isDiffRecord, isOcrElement } from '@/session/protocol/DiffRecord'
import type { ApiEnvelope } from '@/session/request/types'
import { ALL_TYPES, EXTRA_DIFF_TYPE_LIST, foldSubType, HEADER_FOOTER_TYPES } from '@/store/differenceTypes'
import { deepFreeze, formatMixedDiffData, getDiffTypes, reverseDiffCounts, reverseDiffData } from '@/store/formatDiff'
import { fetchDemoData } from '../demoData'
import { type DiffList, readDiffData } from '../readDiffData'
import { fetchIgnoredDiffs, type IgnoringChange, saveIgnoredDiffs } from '../saveIgnoredDiffs'
import { sharePasswordParams } from '../shareModule'
import { commitTypeList, countByType, listTypes, withoutEqual } from '../typeList'
import { mergeTwoResults } from './mergeTwoResults'
import { type Context, loads, type MergedCompare } from './state'

interface ViewOptions {
  /** The two documents trade places. */
  reverse?: boolean
  /** Content found equal is offered as a type too. */
  includesEqual?: boolean
}

/** Formats the records in place. `compareDetail` must hold the same comparison already. */
function updateDiffState(
  { state, commit }: Context,
  { data, totalDiffCount, detailDiffCount, reverse, includesEqual }: DiffList & ViewOptions,
): void {
  // Comes first because it swaps the sides inside the records, which everything below reads. The
  // file ids are not swapped here, so `compareDetail` must already hold them in the reversed
  // order.
  if (reverse) reverseDiffData(data)
  // Counts sent by the server refer to the sides before the swap and have to be mirrored too, or
  // the type list would disagree with the records.
  const counts = reverse && detailDiffCount ? reverseDiffCounts(detailDiffCount) : detailDiffCount
  // The OCR element arrives mixed in with the records, and the last one counts. Without one, both
  // sides are committed as empty objects, which clears what an earlier comparison left.
  const ocr = data.findLast(isOcrElement)
  const records = data.filter(isDiffRecord)

  // Folded before formatting, so that boxes carry the final type; grouped after, so that members carry the final id.
  for (const record of records) foldSubType(record)
  const { file1_id, file2_id, file1_render_mode, file2_render_mode } = state.compareDetail
  const renderModes = { file1RenderMode: file1_render_mode, file2RenderMode: file2_render_mode }
  const items = formatMixedDiffData(records, file1_id, file2_id, renderModes)
  const groups = getDiffTypes(items, counts)

  const totalDiff = countByType(groups)
  // A total sent by the server takes precedence over the one counted from the groups. `??` lets a
  // total of 0 stand.
  totalDiff[ALL_TYPES] = totalDiffCount ?? totalDiff[ALL_TYPES]
  // The second argument names the types that start out unselected.
  const types = listTypes(groups, includesEqual ? HEADER_FOOTER_TYPES : EXTRA_DIFF_TYPE_LIST)

  commit('SET_DIFF_FILE_OCR', { left_ocr: ocr?.left_ocr ?? {}, right_ocr: ocr?.right_ocr ?? {} })
  commitTypeList(commit, {
    diffTypes: includesEqual ? groups : withoutEqual(groups),
    totalDiff,
    diffFilters: { category: 'diff', types },
  })
  // Frozen only at the end, since the steps above still write to the records.
  commit('SET_DIFF_RESULT', deepFreeze(items))
}

async function loadDifferences(
  context: Context,
  request: Promise<ApiEnvelope<DiffData>>,
  options?: ViewOptions,
): Promise<void> {
  await loads.load('differences', request, (answer) =>
    updateDiffState(context, { ...readDiffData(answer), ...options }),
  )
}

async function fetchDisregardData({ commit }: Context, compareId: CompareId): Promise<void> {
  await loads.load('ignored', fetchIgnoredDiffs(compareId), (ids) => commit('SET_IGNORE_DIFF_IDS', ids))
}

/** The differences of the open comparison, and which of them are ignored. */
export const differenceActions = {
  updateDiffState,
  fetchDisregardData,

  getDiffResult(
    context: Context,
    { compareId, getIgnore, ...options }: { compareId: CompareId; getIgnore?: boolean } & ViewOptions,
  ) {
    // Without `getIgnore` the second entry is just a falsy value, which `Promise.all` passes
    // through. With it, the differences wait for the ignored ids, so those are in the store before
    // the items appear.
    const both = Promise.all([fetchDiffData(compareId), getIgnore && fetchDisregardData(context, compareId)])
    const differences = both.then(([answer]) => answer)
    return loadDifferences(context, differences, options)
  },

  getShareDiffResult: (context: Context, shareKey: string) =>
    loadDifferences(context, getSharedData(shareKey, sharePasswordParams(context.rootState.shareModule))),

  // The demo data first goes through `readDiffAnswer`, which gives it the envelope form that the
  // server's answers have.
  getDemoDiffResult: (context: Context) => loadDifferences(context, fetchDemoData().then(readDiffAnswer)),

  /** Shows the differences of two comparisons of the same files together, or only those they disagree on. */
  async compareTwoDiffResult(
    context: Context,
    {
      cmp1,
      cmp2,
      onlyDiff,
      ...options
    }: { cmp1: MergedCompare; cmp2: MergedCompare; onlyDiff?: boolean } & ViewOptions,
  ) {
    const fetchResult = async ({ id }: MergedCompare) => ({ id, elements: readDiffData(await fetchDiffData(id)).data })
    // Both results are needed for merging, so if either request fails nothing is merged or
    // committed.
    await loads.load('differences', Promise.all([fetchResult(cmp1), fetchResult(cmp2)]), ([first, second]) => {
      // Only the merged elements are passed on, not the counts of either answer, so the total is
      // counted from the merged groups.
      updateDiffState(context, { data: mergeTwoResults(first, second, { onlyDiff }), ...options })
      context.commit('SET_TWO_DIFF_RESULT_COMPARE', [cmp1, cmp2])
    })
  },

  // The store takes the ids that `saveIgnoredDiffs` hands back, not the requested change.
  updateIgnoreDiffIds: (context: Context, change: IgnoringChange) =>
    saveIgnoredDiffs(context, change, (saved) => context.commit('SET_IGNORE_DIFF_IDS', saved)),
}
