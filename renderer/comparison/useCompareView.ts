import { computed, type EmitFn, proxyRefs, type Ref, shallowReactive, shallowRef } from 'vue'
import { t } from '@/base/i18n'
import { LineColors } from '@/session/api/highlightColors'
import type { FileInfo } from '@/session/protocol/CompareInfo'
import type { Side } from '@/session/protocol/DiffRecord'
import type { RecheckItem } from '@/store/modules/repeatCheck/RecheckItem'
import type { OrEmpty } from '@/store/OrEmpty'
import { store } from '@/store/store'
import { getBlockColor, getLineColor } from './compareColors'
import type DiffControlBar from './control-bar/DiffControlBar.vue'
import type DocumentViewer from './document-viewer/DocumentViewer.vue'
import type { DocSize } from './documentPosition'
import type HtmlDocumentViewer from './html-viewer/HtmlDocumentViewer.vue'
import { isSimilarityMode } from './isSimilarityMode'
import type { CompareMode, PdfCompareEvents, PdfCompareProps } from './PdfCompareProps'
import { isMainDocumentCheck, type ListedDiff, partOf, type ShownDiff } from './ShownDiff'

export type PdfViewerHandle = InstanceType<typeof DocumentViewer>
export type HtmlViewerHandle = InstanceType<typeof HtmlDocumentViewer>
export type StripHandle = InstanceType<typeof DiffControlBar>

/** The inputs, the state and the children of one comparison view. Each of its concerns is a composable over this. */
export type CompareView = ReturnType<typeof useCompareView>

/** One list for every absent input, so that an absent input never looks like a changed one. */
const NONE: readonly never[] = []

const bySide = <Value>(value: Value) => shallowReactive<Record<Side, Value>>({ left: value, right: value })

export function useCompareView(
  props: Readonly<PdfCompareProps>,
  emit: EmitFn<PdfCompareEvents>,
  root: Readonly<Ref<HTMLElement | null>>,
  strip: Readonly<Ref<StripHandle | null>>,
  onlyDiffStrip: Readonly<Ref<StripHandle | null>>,
) {
  const mode = computed(() => props.mode ?? 'PDF')
  const isMultiDiffMode = computed(() => mode.value === 'PDF_MULTI')
  const subFileNum = computed(() => (isMultiDiffMode.value ? (props.currentSubFileNum ?? 0) : undefined))
  const filteredDiffResult = computed<readonly ListedDiff[]>(() => props.compareData?.filteredDiffResult ?? NONE)
  const ignoreIds = computed(() => props.ignoreIds ?? NONE)
  const isOnlyShowCurrentDiff = computed(() => props.displayOptions?.isOnlyShowCurrentDiff ?? true)
  const showAlldiffUnderline = computed(() => mode.value === 'PDF_SIMILARITY' && !isOnlyShowCurrentDiff.value)
  const documents = { left: describeDocument(props, 'left'), right: describeDocument(props, 'right') }
  const enableSwitchOnlyShowDiffs = computed(
    () => Boolean(props.displayOptions?.enableSwitchOnlyShowDiffs) && !documents.left.isHtml && !documents.right.isHtml,
  )
  const isOnlyShowDiffs = computed(
    () => enableSwitchOnlyShowDiffs.value && Boolean(props.displayOptions?.isOnlyShowDiffs),
  )

  const currentDiffIndex = shallowRef(-1)
  const currentDiffItem = computed<ListedDiff | undefined>(() => filteredDiffResult.value[currentDiffIndex.value])
  const currentDiff = computed<ShownDiff | undefined>(() => {
    const entry = currentDiffItem.value
    return entry && subFileNum.value !== undefined ? partOf(entry, subFileNum.value) : entry
  })

  const isReviewOpen = computed(
    () => mode.value === 'PDF_SIMILARITY' && store.getters['repeatCheckModule/isShowRecheckExpain'],
  )
  const loneDocument = computed(() => {
    const info = props.onlyLeftPdfAnnotationInfo
    return isReviewOpen.value && info?.pdfSeat ? info : undefined
  })
  const showCustomAnnotions = shallowRef<RecheckItem>()

  return proxyRefs({
    emit,

    // Inputs, with their defaults
    mode,
    isMultiDiffMode,
    isSimilarityMode: computed(() => isSimilarityMode(mode.value)),
    /** The sub-file on the right; undefined unless one-to-many. */
    subFileNum,
    displaySubFileNums: computed(() => props.displaySubFileNums ?? NONE),
    compareId: computed(() => props.compareData?.compareId),
    filteredDiffResult,
    diffCount: computed(() => props.compareData?.diffCount ?? 0),
    ignoreIds,
    documents,
    isOnlyShowCurrentDiff,
    showAlldiffUnderline,
    isOnlyShowDiffs,
    hidePredictElement: computed(() => props.hidePredictElement),
    showFileNameMode: computed(() => props.displayOptions?.showFileNameMode ?? 'default'),
    navigatorTip: computed(() => props.displayOptions?.navigatorTip ?? t('点击切换差异')),
    enableComment: computed(() => props.featureFlags?.enableComment ?? false),
    enableCreateComment: computed(() => props.featureFlags?.enableCreateComment ?? false),
    enableTextTools: computed(() => props.featureFlags?.enableTextTools ?? true),
    enableJumpIgnore: computed(() => props.featureFlags?.enableJumpIgnore ?? false),
    effectiveDiffControlBarMode: computed(() =>
      getStripMode(mode.value, documents.left.isHtml, documents.right.isHtml),
    ),

    // Children and their elements
    root,
    /** The strip that is shown. */
    diffControlBarRef: computed(() => (isOnlyShowDiffs.value ? onlyDiffStrip : strip).value),
    /** The scrolling elements of the pages' strip and of the pictures'. */
    diffControlsBar: computed<HTMLElement | null>(() => strip.value?.$el ?? null),
    onlyDiffControlsBar: computed<HTMLElement | null>(() => onlyDiffStrip.value?.$el ?? null),
    pdfViewers: bySide<PdfViewerHandle | null>(null),
    htmlViewers: bySide<HtmlViewerHandle | null>(null),
    /** The element in which a side's document scrolls, from the moment that document is ready. */
    scrollContainers: bySide<HTMLElement | null>(null),
    documentReady: bySide(false),
    documentFailed: bySide(false),
    docSizes: bySide<OrEmpty<DocSize>>({}),
    /** The user is at the left document, which then leads the strip. */
    isScrollLeftViewer: shallowRef(false),

    // The review of key elements
    isReviewOpen,
    /** Which document the left column shows alone, and for which finding. */
    loneDocument,
    /** The finding that the review panel wants on both documents. */
    showCustomAnnotions,
    reviewedItem: computed(() => {
      if (!isReviewOpen.value) return undefined
      return loneDocument.value ? loneDocument.value.data : showCustomAnnotions.value
    }),
    documentIn: (column: Side) => documents[(column === 'left' && loneDocument.value?.pdfSeat) || column],

    // The selection
    currentDiffIndex,
    /** Asked for while a document was not ready; -1 for none. */
    temporaryDiffIndex: shallowRef(-1),
    currentDiffItem,
    currentDiff,
    /** The ids of the marks that are shown as active. */
    currentDiffAnnotations: shallowRef<readonly string[]>(NONE),
    /** The sides that have not drawn the page of the new selection yet. Scroll following pauses for them. */
    awaitsPage: bySide(false),
    onlyMainDocument: computed(() => !currentDiff.value || isMainDocumentCheck(currentDiff.value)),
    blockColor: computed(() => getBlockColor(showAlldiffUnderline.value, subFileNum.value)),
    lineColor: computed<string>(() => {
      if (!currentDiff.value) return LineColors.default
      return getLineColor(currentDiff.value.type, {
        isIgnored: ignoreIds.value.includes(currentDiff.value.id),
        isSimilarityMode: isSimilarityMode(mode.value),
        subFileNum: subFileNum.value,
      })
    }),
  })
}

function describeDocument(props: Readonly<PdfCompareProps>, side: Side) {
  const fileId = computed(() => props.compareData?.fileId?.[side === 'left' ? 'file1Id' : 'file2Id'])
  const fileInfo = computed(() => {
    const files: FileInfo[] = Object.values(props.compareData?.filesInfo ?? {})
    return files.find(({ id }) => id === fileId.value)
  })
  return proxyRefs({
    fileId,
    fileInfo,
    fileName: computed(() => fileInfo.value?.name ?? ''),
    url: computed(() => props.compareData?.documentUrl?.[side] ?? ''),
    isHtml: computed(() => props.viewerConfig?.[`${side}ViewerType`] === 'html'),
    htmlContent: computed(() => props.viewerConfig?.[`${side}HtmlContent`] ?? ''),
    highlights: computed(() => props.highlightData?.[side]),
  })
}

function getStripMode(mode: CompareMode, isLeftHtml: boolean, isRightHtml: boolean): CompareMode {
  if (mode === 'PDF_MULTI' || mode === 'PDF_SIMILARITY') return mode
  if (isRightHtml) return 'HTML'
  return isLeftHtml && mode !== 'HTML_PDF_SIMILARITY' ? 'HTML' : mode
}
