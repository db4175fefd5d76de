/*
 * Loads the info of the open two-document comparison, from the server, a share or the demo data,
 * and the list of comparisons in its container. The three sources meet in `loadCompareInfo`, which
 * commits the detail, the configuration and the files together. That detail supplies the file ids
 * and render modes for formatting the differences, so it has to be stored before they are.
 * Container loads have a key of their own and leave the open comparison's detail alone.
 */
import { pickPresent } from '@/base/values/pickPresent'
import { isFinishedStatus } from '@/session/api/comparePredicates'
import { fetchCompareInfo } from '@/session/api/compareResults'
import { getSharedInfo } from '@/session/api/shares'
import type { CompareInfo } from '@/session/protocol/CompareInfo'
import type { CompareId } from '@/session/protocol/DiffRecord'
import type { ApiEnvelope, Id } from '@/session/request/types'
import { reverseCompareFiles } from '@/store/formatDiff'
import { fetchDemoInfo } from '../demoData'
import { getFilesInfo } from '../getFilesInfo'
import { getOneToManyCompares } from '../getOneToManyCompares'
import { sharePasswordParams } from '../shareModule'
import { COMPARE_DETAIL_FIELDS, type Context, loads } from './state'

interface CompareInfoUpdate {
  compareId: CompareId
  data: CompareInfo
  reverse?: boolean
}

function updateCompareInfo({ commit, rootState }: Context, { compareId, data, reverse }: CompareInfoUpdate): void {
  // Swaps the files inside `data` before anything is read from it, so the detail and the file list
  // agree. As the answer itself is changed, `loadCompareInfo` resolves with the swapped files too.
  if (reverse) reverseCompareFiles(data)
  // Where addresses carry the uuid, the other requests still need the number.
  const id = rootState.config.show_real_cmp_id === false ? data.cmp_id : compareId
  // The id is the answer's `cmp_id` only where `show_real_cmp_id` is exactly `false`; an unset
  // option keeps the id that was asked for.
  commit('SET_COMPARE_DETAIL', { id, ...pickPresent(data, COMPARE_DETAIL_FIELDS) })
  // The empty object clears the configuration of the comparison shown before.
  commit('SET_COMPARE_CONFIG', data.config ?? {})
  commit('SET_FILES_INFO', getFilesInfo(data))
}

/** Resolves with nothing when the page has moved on meanwhile; the caller must then load no further. */
async function loadCompareInfo(
  context: Context,
  request: Promise<ApiEnvelope<CompareInfo>>,
  { compareId, reverse }: Partial<Omit<CompareInfoUpdate, 'data'>> = {},
): Promise<CompareInfo | undefined> {
  // Shares and the demo pass no `compareId`, as it is known only from the answer; `cmp_id` then
  // takes its place.
  const answer = await loads.load('info', request, ({ data }) =>
    updateCompareInfo(context, { compareId: compareId ?? data.cmp_id, data, reverse }),
  )
  return answer?.data
}

/**
 * `selectFinished` separates opening a container from refreshing it: a refresh renews the list but
 * must not move the user to another comparison.
 */
function loadOtmCompares({ commit }: Context, containerId: Id, { selectFinished }: { selectFinished: boolean }) {
  return loads.load('container', getOneToManyCompares(containerId), ({ data }) => {
    commit('SET_OTM_COMPARE_INFO', data)
    const finished = data.findIndex(isFinishedStatus)
    // The first finished comparison is chosen. Index 0 is a valid hit, hence the test against -1;
    // when none is finished, the current index stays as it is.
    if (selectFinished && finished !== -1) commit('SET_CURRENT_OTEM_INDEX', finished)
  })
}

/** Which comparison is open, and which others belong to its container. */
export const infoActions = {
  updateCompareInfo,

  getCompareInfo: (context: Context, { compareId, params }: { compareId: CompareId; params?: { reverse?: boolean } }) =>
    loadCompareInfo(context, fetchCompareInfo(compareId, params), { compareId, reverse: params?.reverse }),

  getShareCompareInfo: (context: Context, shareKey: string) =>
    loadCompareInfo(context, getSharedInfo(shareKey, sharePasswordParams(context.rootState.shareModule))),

  getDemoCompareInfo: (context: Context) => loadCompareInfo(context, fetchDemoInfo()),

  async getOtmCompareInfo(context: Context, containerId: Id) {
    await loadOtmCompares(context, containerId, { selectFinished: true })
  },

  async refreshOtmCompareInfo(context: Context, containerId: Id) {
    await loadOtmCompares(context, containerId, { selectFinished: false })
  },
}
