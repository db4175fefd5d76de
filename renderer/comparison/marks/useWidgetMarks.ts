import { computed } from 'vue'
import { featurePerimeter } from '@/session/perimeters'
import type { Side } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import type { PdfCompareProps } from '../PdfCompareProps'
import type { CompareView } from '../useCompareView'
import { addExtraMarks } from './addExtraMarks'
import { buildPageAnnotations } from './buildPageAnnotations'
import { useWidgetOperations } from './useWidgetOperations'

/** What the two viewers draw: the marks of each side by page, and the types that they are of. */
export function useWidgetMarks(view: CompareView, props: Readonly<PdfCompareProps>) {
  // Apart from the marks, so that a step to another difference builds nothing while all of them are marked.
  const markedDiffs = computed(() => {
    if (!view.isOnlyShowCurrentDiff) return view.filteredDiffResult
    return view.currentDiffItem ? [view.currentDiffItem] : []
  })

  const diffMarks = computed(() =>
    buildPageAnnotations({
      diffs: markedDiffs.value,
      mode: view.mode,
      subFileNum: view.subFileNum,
      compareId: view.compareId,
      file1Id: view.documents.left.fileId,
      file2Id: view.documents.right.fileId,
      fileIsOCR: store.state.pdfDiffResultModule.fileIsOCR,
      isSupportOcrChars: !store.state.shareModule.shareKey && !store.state.isDemo && !view.isMultiDiffMode,
      isDefaultShowOcrChars: view.enableTextTools && featurePerimeter.enableDefaultShowOCRChars(),
    }),
  )

  const pageAnnotations = computed(() => {
    const marksOn = (side: Side) =>
      addExtraMarks(diffMarks.value[side], side, {
        showCommentInfo: view.enableComment ? props.showCommentInfo : undefined,
        pageCustomAnnotations: props.pageCustomAnnotations,
        miniDiffInfo: props.miniDiffInfo,
        subFileNum: view.subFileNum,
      })
    return { left: marksOn('left'), right: marksOn('right') }
  })

  return { pageAnnotations, annotationTypes: useWidgetOperations(view) }
}
