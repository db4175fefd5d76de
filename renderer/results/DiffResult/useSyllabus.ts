/*
 * Moves the two viewers to places named by the left document's outline or by a page number.
 * Outlines are looked up in the store by file id, and a chapter's counterpart in the right outline
 * decides whether both sides can jump at once.
 */
import { computed, type Ref } from 'vue'
import type { SyllabusItem } from '@/session/protocol/SyllabusItem'
import { store } from '@/store/store'
import type SyllabusPair from '../toolbar/SyllabusPair.vue'
import type { ResultParts } from './ResultParts'

/** Left visible above a chapter's heading, in points. */
const MARGIN_ABOVE = 10

const targetOf = ({ dest }: SyllabusItem): [page: number, offset: [number, number]] => [
  dest.page_index,
  [0, dest.box[1] - MARGIN_ABOVE],
]

/** Takes both documents to a chapter of the left one's outline. */
export function useSyllabus(
  { pdfCompare }: ResultParts,
  syllabusPair: Readonly<Ref<InstanceType<typeof SyllabusPair> | null>>,
) {
  const result = store.state.pdfDiffResultModule
  // A missing file id and an outline not in the store both give an empty list, so callers need no
  // check.
  const outlineOf = (fileId?: number) => (fileId === undefined ? [] : (result.syllabus[fileId] ?? []))

  function checkSyllabusItem(item: SyllabusItem) {
    const rightOutline = outlineOf(result.compareDetail.file2_id)
    const partner = rightOutline.find(({ index }) => index === item.counterpart)
    // With a right outline but no counterpart, the pair component takes over and neither viewer
    // jumps here. If the right side has no outline at all, the left one jumps alone.
    if (!partner && rightOutline.length > 0 && syllabusPair.value) return syllabusPair.value.checkSyllabusPair(item)

    pdfCompare.value?.setIsScrollLeftViewer()
    pdfCompare.value?.pdfViewer1?.jumpToPage(...targetOf(item))
    if (partner) pdfCompare.value?.pdfViewer2?.jumpToPage(...targetOf(partner))
  }

  function changeViewerPage({ fileId, page }: { fileId: number; page: number }) {
    pdfCompare.value?.setIsScrollLeftViewer()
    // Two separate checks, so a file compared with itself moves on both sides.
    if (fileId === result.compareDetail.file1_id) pdfCompare.value?.pdfViewer1?.jumpToPage(page)
    if (fileId === result.compareDetail.file2_id) pdfCompare.value?.pdfViewer2?.jumpToPage(page)
  }

  return {
    leftOutline: computed(() => outlineOf(result.compareDetail.file1_id)),
    checkSyllabusItem,
    changeViewerPage,
    handleMouseEnterSyllabus: () => pdfCompare.value?.leftViewerPagination?.blur(),
  }
}
