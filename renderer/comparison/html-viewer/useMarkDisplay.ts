import { type Ref, watch } from 'vue'
import type { MarkedDiff } from './formatDiffNode'
import { clearHighlightClassName, highlightDiffBlock, highlightDiffBox, highlightDiffList } from './highlightMarks'
import type { MarkedDocument } from './MarkedDocument'
import { showAllNodes, showOnlyDiffNodes } from './showOnlyDiffNodes'

interface MarkDisplayInputs {
  readonly diffList: readonly MarkedDiff[]
  readonly selectDiffItem?: MarkedDiff | null
  readonly currentDiffIndex: number
  readonly isOnlyShowCurrentDiff: boolean
  readonly isOnlyShowDiffs: boolean
}

/** Keeps the look of a document's marks, and what is hidden of it, in step with the inputs. */
export function useMarkDisplay(
  inputs: MarkDisplayInputs,
  shown: Readonly<Ref<MarkedDocument | undefined>>,
  markNew: (diffs: readonly MarkedDiff[]) => void,
  focus: (element: Element) => void,
) {
  function highlightCurrent(marked: MarkedDocument) {
    const id = inputs.selectDiffItem?.id
    if (id === undefined) return
    highlightDiffBox(marked, id)
    if (inputs.isOnlyShowCurrentDiff) highlightDiffBlock(marked, id)
  }

  function hideNodes(marked: MarkedDocument) {
    const { diffList, currentDiffIndex, isOnlyShowCurrentDiff, isOnlyShowDiffs } = inputs
    if (!isOnlyShowDiffs) return showAllNodes(marked)
    showOnlyDiffNodes(marked, isOnlyShowCurrentDiff ? diffList.filter((_, at) => at === currentDiffIndex) : diffList)
  }

  /** Shows a new selection from its beginning, until the parent has set it level with its icon. */
  function focusCurrent(marked: MarkedDocument) {
    const id = inputs.selectDiffItem?.id
    if (id === undefined) return
    const [firstMark] = marked.marksOf(id)
    if (firstMark) focus(marked.anchorOf(id) ?? firstMark)
    else console.warn('No elements found for diff item:', id)
  }

  /** Sets every class anew, as is needed after marking. */
  function refresh() {
    if (!shown.value) return
    clearHighlightClassName(shown.value)
    if (!inputs.isOnlyShowCurrentDiff) highlightDiffList(shown.value, inputs.diffList)
    highlightCurrent(shown.value)
    hideNodes(shown.value)
  }

  function refreshAndFocus() {
    refresh()
    const id = inputs.selectDiffItem?.id
    const place = id === undefined ? undefined : shown.value?.focusOf(id)
    if (place) focus(place)
  }

  // All after the render: an element on a sheet that is only just being shown has no place before it.
  const afterRender = { flush: 'post' } as const
  watch(
    () => inputs.currentDiffIndex,
    () => shown.value && inputs.isOnlyShowDiffs && inputs.isOnlyShowCurrentDiff && hideNodes(shown.value),
    afterRender,
  )
  watch(
    () => inputs.selectDiffItem?.id,
    () => {
      if (!shown.value) return
      clearHighlightClassName(shown.value, inputs.isOnlyShowCurrentDiff)
      highlightCurrent(shown.value)
      focusCurrent(shown.value)
    },
    afterRender,
  )
  watch([() => inputs.isOnlyShowCurrentDiff, () => inputs.isOnlyShowDiffs], refreshAndFocus, afterRender)
  watch(
    () => inputs.diffList,
    (diffList) => {
      // the list may well arrive after the document
      markNew(diffList)
      if (inputs.isOnlyShowCurrentDiff) refresh()
      else refreshAndFocus()
    },
    afterRender,
  )

  return { refresh }
}
