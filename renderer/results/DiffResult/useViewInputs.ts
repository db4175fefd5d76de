/*
 * Gathers the store's result, the loaded documents and the display switches into the props of the
 * comparison view and the inputs for an export. Small computed groups feed one combined object, so
 * a change in one group leaves the others' identity as it was.
 */
import { computed } from 'vue'
import type { FileNameMode, PdfCompareProps, ViewerConfig } from '@/comparison/PdfCompareProps'
import { SHOW_FILE_NAME_MODE } from '@/session/api/resultPageModes'
import { featurePerimeter, platformPerimeter } from '@/session/perimeters'
import { store } from '@/store/store'
import type { ResultLoad } from './ResultLoad'
import type { CurrentDiff } from './useCurrentDiff'
import type { DisplaySwitches } from './useDisplaySwitches'
import type { OnlyDiffsSwitch } from './useOnlyDiffsSwitch'

function showFileNameMode(): FileNameMode {
  if (platformPerimeter.isZoltra()) return SHOW_FILE_NAME_MODE.ONLY_TOP
  return platformPerimeter.isRumik() ? SHOW_FILE_NAME_MODE.DEFAULT : SHOW_FILE_NAME_MODE.BOTTOM_EXPAND
}

interface Page {
  load: ResultLoad
  display: DisplaySwitches
  current: CurrentDiff
  onlyDiffs: OnlyDiffsSwitch
  isEmbedded: boolean
}

/** What the comparison view is given. Each group is a value of its own, so that it changes only with its content. */
export function useViewInputs({ load: { arrived, source }, display, current, onlyDiffs, isEmbedded }: Page) {
  const result = store.state.pdfDiffResultModule

  // A side without a PDF address gets an empty text, so both keys are present from the start.
  const compareData = computed(() => ({
    compareId: result.compareDetail.id,
    filteredDiffResult: current.filteredDiffResult.value,
    diffCount: current.diffCount.value,
    filesInfo: result.filesInfo,
    compareDetail: result.compareDetail,
    documentUrl: { left: arrived.left?.url ?? '', right: arrived.right?.url ?? '' },
    fileId: { file1Id: result.compareDetail.file1_id, file2Id: result.compareDetail.file2_id },
  }))

  const viewerConfig = computed((): ViewerConfig | undefined => {
    const [left, right] = [arrived.left?.html, arrived.right?.html]
    // Compared with undefined and not by truthiness, so a side whose HTML is an empty text still
    // counts as HTML. Without HTML on either side there is no config.
    if (left === undefined && right === undefined) return undefined
    // With HTML on the left only, this gives `html` with its content on the left and `pdf` with an
    // empty text on the right.
    return {
      leftViewerType: left === undefined ? 'pdf' : 'html',
      leftHtmlContent: left ?? '',
      rightViewerType: right === undefined ? 'pdf' : 'html',
      rightHtmlContent: right ?? '',
    }
  })

  const displayOptions = computed(() => ({
    isOnlyShowCurrentDiff: display.isOnlyShowCurrentDiff.value,
    isOnlyShowDiffs: onlyDiffs.isOn,
    enableSwitchOnlyShowDiffs: featurePerimeter.enableSwitchOnlyShowDiffs(),
    showFileNameMode: showFileNameMode(),
  }))

  // Read once at setup, from the load passed in; another load needs another call. Comments are
  // enabled only for an own result, and an embedded page can show them but not create any.
  const enableComment = featurePerimeter.enableCommentFile() && source.kind === 'own'
  const featureFlags = { enableComment, enableCreateComment: enableComment && !isEmbedded, enableJumpIgnore: true }

  const viewInputs = computed(
    () =>
      ({
        compareData: compareData.value,
        viewerConfig: viewerConfig.value,
        displayOptions: displayOptions.value,
        featureFlags,
        showCommentInfo: result.showCommentInfo,
        miniDiffInfo: result.currentMiniDiff,
        ignoreIds: result.ignoreDiffIds,
      }) satisfies Omit<PdfCompareProps, 'loading'>,
  )

  // A single HTML side is enough to set `hasHtmlRenderMode`.
  const exportInputs = computed(() => ({
    enableCreateComment: featureFlags.enableCreateComment,
    hasHtmlRenderMode: viewerConfig.value !== undefined,
  }))

  return { viewInputs, exportInputs }
}
