/*
 * Defines what the store remembers about one multi-document comparison, the mutations that change
 * it and the counter that tracks its loads. The plain setters replace one field whole, while the
 * detail and the outlines also have mutations that merge. `loads` lives outside the state as a
 * single instance shared by the actions, and requests have to pass through it for a reset to drop
 * their answers.
 */
import { LoadCounter } from '@/base/timing/LoadCounter'
import type { DiffContexts } from '@/session/protocol/DiffContext'
import type { DiffId, OcrElement } from '@/session/protocol/DiffRecord'
import type { SyllabusItem } from '@/session/protocol/SyllabusItem'
import { fieldSetter } from '@/store/fieldAccess'
import type { AnalysisItem, MultiDiffItem, SearchedHighlight } from '@/store/formatDiff'
import type { ModuleContext } from '@/store/ModuleContext'
import type { OrEmpty } from '@/store/OrEmpty'
import { type TypeListState, typeListMutations, typeListState } from '../typeList'
import type { UnitDiff } from '../UnitDiff'
import type { OtmCompareDetail, OtmFileInfo } from './otmDetail'

export interface MultiDiffResultState extends TypeListState {
  /** Frozen in depth. */
  diffResult: readonly MultiDiffItem[]
  fileIsOCR: OrEmpty<OcrElement>
  /** By sub-file number, then by file id. */
  syllabus: Record<number, Record<number, SyllabusItem[]>>
  compareDetail: OtmCompareDetail
  filesInfo: OtmFileInfo[]
  extraIncludeType: string[]
  ignoreDiffIds: DiffId[]
  /**
   * In the string form that shown findings carry, such as `analysis-17`, not the server's bare
   * numbers.
   */
  ignoreAnalysisIds: string[]
  /** The sub file shown beside the main file. */
  currentSubFileNum: number
  /** The current finding of the checks. */
  checkDiffData: OrEmpty<AnalysisItem> | MultiDiffItem
  /** The sub files whose differences are shown. */
  displaySubFileNums: number[]
  /** By page; frozen in depth. */
  highlightData: Record<number, SearchedHighlight[]>
  allDiffTypes: string[]
  /**
   * Keyed by difference id. `fetchContexts` adds each batch to what is already here.
   */
  cacheContexts: DiffContexts
  currentMiniDiff: OrEmpty<UnitDiff>
}

/**
 * A factory, so that each store, and each reset, gets objects of its own. An empty `checkDiffData`
 * means that no finding is current; the `currentSubFileNum` getter tests for that.
 */
export const state = (): MultiDiffResultState => ({
  ...typeListState(),
  diffResult: [],
  fileIsOCR: {},
  syllabus: {},
  compareDetail: {},
  filesInfo: [],
  extraIncludeType: [],
  ignoreDiffIds: [],
  ignoreAnalysisIds: [],
  currentSubFileNum: 1,
  checkDiffData: {},
  displaySubFileNums: [],
  highlightData: {},
  allDiffTypes: [],
  cacheContexts: {},
  currentMiniDiff: {},
})

export const loads = new LoadCounter()

const set = fieldSetter<MultiDiffResultState>()

export const mutations = {
  ...typeListMutations,
  SET_DISPLAY_SUB_FILE_NUMS: set('displaySubFileNums'),
  SET_CHECK_DIFF_DATA: set('checkDiffData'),
  SET_COMPARE_DETAIL: set('compareDetail'),
  SET_DIFF_RESULT: set('diffResult'),
  SET_HIGHLIGHT_DATA: set('highlightData'),
  SET_DIFF_FILE_OCR: set('fileIsOCR'),
  SET_All_DIFF_TYPES: set('allDiffTypes'),
  SET_FILES_INFO: set('filesInfo'),
  SET_EXTRA_INCLUDE_TYPE: set('extraIncludeType'),
  SET_IGNORE_DIFF_IDS: set('ignoreDiffIds'),
  SET_IGNORE_ANALYSIS_IDS: set('ignoreAnalysisIds'),
  SET_CURRENT_SUB_FILE_NUM: set('currentSubFileNum'),
  SET_CACHE_CONTEXTS: set('cacheContexts'),
  SET_CURRENT_MINI_DIFF: set('currentMiniDiff'),

  // The merge is shallow: a field present in `changes` replaces the old value whole, and the
  // fields it lacks stay.
  UPDATE_COMPARE_DETAIL(current: MultiDiffResultState, changes: OtmCompareDetail) {
    current.compareDetail = { ...current.compareDetail, ...changes }
  },

  // Merges by sub-file number only, so new outlines for sub file 2 replace everything stored under
  // 2 and leave 1 alone.
  SET_SYLLABUS(current: MultiDiffResultState, bySubFile: MultiDiffResultState['syllabus']) {
    current.syllabus = { ...current.syllabus, ...bySubFile }
  },

  RESET_DIFF_RESULT(current: MultiDiffResultState) {
    // Without this, an answer arriving after the reset would fill the emptied state again.
    loads.reset()
    // Relies on `state()` naming every field, even the empty ones: a field missing there would
    // keep its old value.
    Object.assign(current, state())
  },
}

export type Context = ModuleContext<MultiDiffResultState, typeof mutations>
