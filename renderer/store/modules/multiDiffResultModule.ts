/*
 * Assembles the store module of a multi-document comparison and adds the actions that fetch its
 * info, outlines and difference contexts. Each of these fetches goes through `loads` and commits
 * inside the callback, so an answer overtaken by a reset leaves the state alone. `getCompareInfo`
 * has to finish before `getDiffResult`, which needs the file ids it stores; `updateAnalysisStatus`
 * can later refresh the checks' progress by itself.
 */
import { fetchSyllabus } from '@/session/api/compareResults'
import { fetchOtmCompareInfo, fetchOtmDiffContexts } from '@/session/api/oneToMany'
import type { CompareId, DiffId } from '@/session/protocol/DiffRecord'
import type { OtmCompareInfo } from '@/session/protocol/OtmCompareInfo'
import { keepShownLevels } from '@/session/protocol/SyllabusItem'
import type { Id, Query } from '@/session/request/types'
import { fieldGetters } from '../fieldAccess'
import { differenceActions } from './multiDiffResult/differenceActions'
import { getAnalysisStatus, getOtmCompareDetail, listOtmFiles } from './multiDiffResult/otmDetail'
import { type Context, loads, mutations, type MultiDiffResultState as State, state } from './multiDiffResult/state'

const INFO_QUERY = { range_info: 1, disregard: 1 }

interface SyllabusRequest {
  /** The pair comparison of the main file with the sub file. */
  compareId: CompareId
  fileIds: readonly number[]
  params?: Query
  currentSubFileNum: number
}

/**
 * The explicit `currentSubFileNum` must stand after the spread, because it replaces the plain
 * getter of the same name.
 */
const getters = {
  ...fieldGetters(state),
  /** A finding belongs to the main file alone and is shown with the first sub file. */
  currentSubFileNum: ({ checkDiffData, currentSubFileNum }: State) =>
    Object.keys(checkDiffData).length > 0 ? 1 : currentSubFileNum,
}

function updateCompareInfo({ commit }: Context, { compareId, data }: { compareId: CompareId; data: OtmCompareInfo }) {
  const files = listOtmFiles(data)
  // The main file has no number and yields an empty array, which `flatMap` drops: the main file
  // and sub file 2 give `[2]`. All listed sub files are thus displayed anew after each info load,
  // whatever selection was made before.
  const subFileNums = files.flatMap(({ subFileNum }) => subFileNum ?? [])
  commit('SET_COMPARE_DETAIL', getOtmCompareDetail(compareId, data))
  commit('SET_FILES_INFO', files)
  commit('SET_DISPLAY_SUB_FILE_NUMS', subFileNums)
}

const actions = {
  ...differenceActions,
  updateCompareInfo,

  /** Resolves with nothing when the page has moved on meanwhile. */
  async getCompareInfo(context: Context, { compareId }: { compareId: CompareId }) {
    const request = fetchOtmCompareInfo(compareId, INFO_QUERY)
    const answer = await loads.load('info', request, ({ data }) => updateCompareInfo(context, { compareId, data }))
    return answer?.data
  },

  async updateAnalysisStatus({ commit }: Context, { compareId }: { compareId: CompareId }) {
    // The whole info is requested, but only the checks' fields are merged, so the file ids and
    // names on display stay.
    await loads.load('analysis status', fetchOtmCompareInfo(compareId, INFO_QUERY), ({ data }) =>
      commit('UPDATE_COMPARE_DETAIL', getAnalysisStatus(data)),
    )
  },

  async getSyllabus({ commit }: Context, { compareId, fileIds, params, currentSubFileNum }: SyllabusRequest) {
    // One failed outline rejects the batch, and none of its outlines is stored.
    const answers = Promise.all(fileIds.map((fileId) => fetchSyllabus(compareId, fileId, params)))
    // The number in the key keeps the loads of different sub files from displacing each other.
    await loads.load(`syllabus ${currentSubFileNum}`, answers, (outlines) => {
      // Answers are matched to file ids by position, which holds because `Promise.all` keeps the
      // order of its input.
      const byFile = fileIds.map((fileId, index) => [fileId, keepShownLevels(outlines[index]?.data.syllabus)])
      commit('SET_SYLLABUS', { [currentSubFileNum]: Object.fromEntries(byFile) })
    })
  },

  async fetchContexts({ state, commit }: Context, { containerId, diff_ids }: { containerId: Id; diff_ids: DiffId[] }) {
    // No key is given, since batches complement each other and a later one must not displace an
    // earlier one. The cache is read when the answer arrives, not when the request starts, so
    // overlapping batches are both kept.
    await loads.load(null, fetchOtmDiffContexts(containerId, { diff_ids }), ({ data }) =>
      commit('SET_CACHE_CONTEXTS', { ...state.cacheContexts, ...data }),
    )
  },

  // Commits a new array and leaves the stored one unchanged; a type that is not in the list
  // changes nothing.
  removeExtraIncludeType({ state, commit }: Context, type: string) {
    const others = state.extraIncludeType.filter((each) => each !== type)
    commit('SET_EXTRA_INCLUDE_TYPE', others)
  },

  setExtraIncludeType: ({ commit }: Context, types: string[]) => commit('SET_EXTRA_INCLUDE_TYPE', types),
  updateDisplaySubFileNums: ({ commit }: Context, nums: number[]) => commit('SET_DISPLAY_SUB_FILE_NUMS', nums),
  setCheckDiffData: ({ commit }: Context, item: State['checkDiffData']) => commit('SET_CHECK_DIFF_DATA', item),
  updateCurrentSubFileNum: ({ commit }: Context, num: number) => commit('SET_CURRENT_SUB_FILE_NUM', num),
  setCurrentMiniDiff: ({ commit }: Context, unit: State['currentMiniDiff']) => commit('SET_CURRENT_MINI_DIFF', unit),
}

/** The result of comparing a main document with up to three others, with the checks of the main document. */
export const multiDiffResultModule = { namespaced: true, state, getters, mutations, actions }
