import { markRaw } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import type { CompareConfig } from '@/session/protocol/CompareConfig'
import type { CompareInfo } from '@/session/protocol/CompareInfo'
import type { DiffContexts } from '@/session/protocol/DiffContext'
import type { CompareId, DiffId, OcrElement, Rect, Side } from '@/session/protocol/DiffRecord'
import type { FileComment } from '@/session/protocol/FileComment'
import type { SyllabusItem } from '@/session/protocol/SyllabusItem'
import { fieldSetter } from '@/store/fieldAccess'
import type { DiffItem } from '@/store/formatDiff'
import type { ModuleContext } from '@/store/ModuleContext'
import type { OrEmpty } from '@/store/OrEmpty'
import type { FilesInfo } from '../getFilesInfo'
import type { OtmCompare } from '../getOneToManyCompares'
import { type TypeListState, typeListMutations, typeListState } from '../typeList'
import type { UnitDiff } from '../UnitDiff'

export const COMPARE_DETAIL_FIELDS = [
  'file1_id',
  'file2_id',
  'file1_render_mode',
  'file2_render_mode',
  'uid',
  'status',
  'container_id',
  'similarity',
  'show_similarity_ratio',
] as const

export interface CompareDetail extends Pick<CompareInfo, (typeof COMPARE_DETAIL_FIELDS)[number]> {
  id: CompareId
}

/** The commented area that is outlined while a comment marker is open. */
export interface ShowCommentInfo {
  /** Counted from 0, where `data.pageNumber` counts from 1. */
  page: number
  seat: Side
  data: { id: string; type: 'comment'; pageNumber: number; outline: Rect }
}

/** A block picked for comparing two parts of the documents. */
export interface PredictBlockSelection {
  fileId: number
  annotationId: string
  /** The block's index on the server. */
  index: number
  outline: Rect
  /** Counted from 1. */
  pageNumber: number
  type: 'Square' | 'Table'
}

/** One of two comparisons of the same files whose results are shown together. */
export interface MergedCompare {
  id: CompareId
  file1_id?: number
  file2_id?: number
  total_diff?: number
  similarity?: number | null
  config?: CompareConfig
}

export interface PdfDiffResultState extends TypeListState {
  /** Frozen in depth. */
  diffResult: readonly DiffItem[]
  fileIsOCR: OrEmpty<OcrElement>
  /** By file id. */
  syllabus: Record<number, SyllabusItem[]>
  compareDetail: OrEmpty<CompareDetail>
  compareConfig: CompareConfig
  enableSelectPredictBlock: boolean
  predictBlockSelected: PredictBlockSelection[]
  filesInfo: FilesInfo
  filesComments: Partial<Record<Side, FileComment[]>>
  showCommentInfo: OrEmpty<ShowCommentInfo>
  /** Comments written on the same file in other comparisons are shown too. */
  showHistoryComments: boolean
  cacheContexts: DiffContexts
  searchPanelVisible: boolean
  currentMiniDiff: OrEmpty<UnitDiff>
  /** The comparisons of the one-to-many container, and which of them is on screen. */
  otmCompareInfo: OtmCompare[]
  currentOtmIndex: number
  ignoreDiffIds: DiffId[]
  enableWheelJumpDiff: boolean
  twoDiffResultCompare: MergedCompare[]
}

export const state = (): PdfDiffResultState => ({
  ...typeListState(),
  diffResult: [],
  fileIsOCR: {},
  syllabus: {},
  compareDetail: {},
  compareConfig: {},
  enableSelectPredictBlock: false,
  predictBlockSelected: [],
  filesInfo: {},
  filesComments: {},
  showCommentInfo: {},
  showHistoryComments: false,
  cacheContexts: {},
  searchPanelVisible: false,
  currentMiniDiff: {},
  otmCompareInfo: [],
  currentOtmIndex: 0,
  ignoreDiffIds: [],
  enableWheelJumpDiff: false,
  twoDiffResultCompare: [],
})

export const loads = new LoadCounter()

const set = fieldSetter<PdfDiffResultState>()

export const mutations = {
  ...typeListMutations,
  SET_OTM_COMPARE_INFO: set('otmCompareInfo'),
  SET_CURRENT_OTEM_INDEX: set('currentOtmIndex'),
  SET_CURRENT_MINI_DIFF: set('currentMiniDiff'),
  SET_COMPARE_DETAIL: set('compareDetail'),
  SET_COMPARE_CONFIG: set('compareConfig'),
  SET_DIFF_RESULT: set('diffResult'),
  SET_DIFF_FILE_OCR: set('fileIsOCR'),
  SET_ENABLE_SELECT_PREDICT_BLOCK: set('enableSelectPredictBlock'),
  SET_PREDICTBLOCKSELECTED: set('predictBlockSelected'),
  SET_FILES_INFO: set('filesInfo'),
  SET_FILES_COMMENTS: set('filesComments'),
  SET_SHOW_COMMENT_INFO: set('showCommentInfo'),
  SET_SHOW_HISTORY_COMMENTS: set('showHistoryComments'),
  SET_SEARCH_PANEL_VISIBLE: set('searchPanelVisible'),
  SET_IGNORE_DIFF_IDS: set('ignoreDiffIds'),
  SET_TWO_DIFF_RESULT_COMPARE: set('twoDiffResultCompare'),
  SET_ENABLE_WHEEL_JUMP_DIFF: set('enableWheelJumpDiff'),

  SET_CACHE_CONTEXTS(current: PdfDiffResultState, contexts: DiffContexts) {
    // Only ever replaced whole, so its thousands of texts and rectangles need no proxies.
    current.cacheContexts = markRaw(contexts)
  },

  SET_SYLLABUS(current: PdfDiffResultState, { fileId, data }: { fileId: number; data: SyllabusItem[] }) {
    current.syllabus = { ...current.syllabus, [fileId]: data }
  },

  SET_CURRENT_FILE_COMMENTS(current: PdfDiffResultState, { seat, data }: { seat: Side; data: FileComment[] }) {
    current.filesComments = { ...current.filesComments, [seat]: data }
  },

  /** Keeps the user's wheel setting, and the container's list, from which the next file to compare is chosen. */
  RESET_DIFF_RESULT(current: PdfDiffResultState) {
    loads.reset()
    const { enableWheelJumpDiff, otmCompareInfo } = current
    Object.assign(current, { ...state(), enableWheelJumpDiff, otmCompareInfo })
  },
}

export type Context = ModuleContext<PdfDiffResultState, typeof mutations>
