import type { DIFF_CONTROL_BAR_TYPE, SHOW_FILE_NAME_MODE } from '@/session/api/resultPageModes'
import type { FileInfo } from '@/session/protocol/CompareInfo'
import type { CompareId, DiffId, Side } from '@/session/protocol/DiffRecord'
import type { DiffItem, SearchedHighlight } from '@/store/formatDiff'
import type { CompareDetail, ShowCommentInfo } from '@/store/modules/pdfDiffResult/state'
import type { OnlyLeftPdfAnnotationInfo } from '@/store/modules/repeatCheck/RecheckItem'
import type { UnitDiff } from '@/store/modules/UnitDiff'
import type { OrEmpty } from '@/store/OrEmpty'
import type { ListedDiff, ShownDiff } from './ShownDiff'

export type CompareMode = keyof typeof DIFF_CONTROL_BAR_TYPE
export type FileNameMode = (typeof SHOW_FILE_NAME_MODE)[keyof typeof SHOW_FILE_NAME_MODE]

export interface CompareData {
  compareId?: CompareId
  /** In the order of the strip. Every index that enters or leaves the view is one of this list. */
  filteredDiffResult?: readonly ListedDiff[]
  /** The total that the navigator shows. */
  diffCount?: number
  filesInfo?: Readonly<Record<number, FileInfo>> | readonly FileInfo[]
  compareDetail?: OrEmpty<CompareDetail>
  /** A side has a PDF viewer only while it has an address. */
  documentUrl?: Partial<Record<Side, string>>
  fileId?: { file1Id?: number; file2Id?: number }
}

export interface DisplayOptions {
  /** Default true; false marks every difference. */
  isOnlyShowCurrentDiff?: boolean
  isOnlyShowDiffs?: boolean
  enableSwitchOnlyShowDiffs?: boolean
  showFileNameMode?: FileNameMode
  navigatorTip?: string
  /** The strip's icons show no tooltips. */
  disabledIconFeature?: boolean
}

export interface FeatureFlags {
  enableComment?: boolean
  enableCreateComment?: boolean
  /** Stepping skips ignored differences. */
  enableJumpIgnore?: boolean
  /**
   * Default true. The server reads a document's text by comparison, so one that belongs to none cannot be searched or
   * copied from, and has no recognised blocks.
   */
  enableTextTools?: boolean
}

export interface ViewerConfig {
  leftViewerType?: 'pdf' | 'html'
  leftHtmlContent?: string
  rightViewerType?: 'pdf' | 'html'
  rightHtmlContent?: string
}

/** Boxes that stand on both documents whichever difference is current. */
type ReviewItem = Pick<DiffItem, 'type' | 'leftBoxes' | 'rightBoxes'>

/** By page, counted from 0. */
export type PageHighlights = Readonly<Record<number, readonly SearchedHighlight[]>>

/** What every kind of result page gives the view. */
export interface CommonCompareProps {
  compareData?: CompareData | null
  displayOptions?: DisplayOptions | null
  featureFlags?: FeatureFlags | null
  loading: boolean
  ignoreIds?: readonly DiffId[]
}

export interface PdfCompareProps extends CommonCompareProps {
  viewerConfig?: ViewerConfig | null
  mode?: CompareMode
  showCommentInfo?: OrEmpty<ShowCommentInfo>
  miniDiffInfo?: OrEmpty<UnitDiff>
  pageCustomAnnotations?: readonly ReviewItem[]
  onlyLeftPdfAnnotationInfo?: OrEmpty<OnlyLeftPdfAnnotationInfo>
  highlightData?: Partial<Record<Side, PageHighlights>>
  /** One-to-many: the sub-file on the right (1 to 3), and those that the user chose to see. */
  currentSubFileNum?: number
  displaySubFileNums?: readonly number[]
  /** The viewers neither offer nor draw the blocks that the server recognised. */
  hidePredictElement?: boolean
  /** The element beside which a difference's icon stands, where the strip is laid out by elements. */
  getDiffDomFn?: (id: DiffId) => HTMLElement | null | undefined
}

export interface PdfCompareEvents {
  /** No id and -1 when a change of sheet leaves nothing to show. */
  'change-current-diff': [id: DiffId | undefined, index: number]
  'change-current-diff-index': [index: number]
  'document-ready': []
  /** The pictures of the only-differences mode are on screen. */
  'only-diff-dom-ready': []
  'only-load-right-file': []
  'update-check-diff-data': [check: OrEmpty<ShownDiff>]
  'change-right-diff-document': [subFileNum: number]
  'diff-icon-click': []
  'ignore-diff-id': [id: DiffId]
  /** Counted from 1. */
  'page-changed': [pageNumber: number]
  'change-excel-table': [sheet: string, side: Side]
}

export type ToolbarPlace = 'before-search' | 'after-page' | 'middle' | 'right' | 'position-absolute'

export type PdfCompareSlots = {
  [Name in 'left-viewer-top' | `${Side}-toolbar-${ToolbarPlace}` | 'compare-container-right']?: () => unknown
}
