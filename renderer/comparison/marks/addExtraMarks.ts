import type { Side } from '@/session/protocol/DiffRecord'
import type { PageAnnotation, PageAnnotations } from '../document-viewer/PageAnnotation'
import type { PdfCompareProps } from '../PdfCompareProps'
import { groupByPage, toBoxMark } from './buildPageAnnotations'

export interface ExtraMarks
  extends Pick<PdfCompareProps, 'showCommentInfo' | 'pageCustomAnnotations' | 'miniDiffInfo'> {
  /** One-to-many: the sub-file on the right. */
  subFileNum?: number
}

/**
 * Adds the open comment's box, the review boxes and the part picked in the difference list. The other pages keep
 * their lists, so a viewer sees at a glance that thousands of marks have not changed.
 */
export function addExtraMarks(pages: PageAnnotations, side: Side, extras: ExtraMarks): PageAnnotations {
  const { showCommentInfo: comment, pageCustomAnnotations: reviewItems = [], miniDiffInfo: unit } = extras
  const marked = append(pages, [
    ...(comment?.seat === side ? [comment.data] : []),
    ...reviewItems.flatMap((item) => item[`${side}Boxes`].map((box) => toBoxMark(box, item.type, box))),
  ])

  if (unit?.subFileNum && unit.subFileNum !== extras.subFileNum) return marked
  const unitBoxes = unit?.[`${side}Annot`]?.filter(({ page }) => marked[page]) ?? []
  return append(
    marked,
    unitBoxes.map(({ id, type, page, outline }) => ({ id, type, pageNumber: page + 1, outline })),
  )
}

function append(pages: PageAnnotations, marks: readonly PageAnnotation[]): PageAnnotations {
  if (marks.length === 0) return pages
  const result = { ...pages }
  for (const [key, added = []] of Object.entries(groupByPage(marks))) {
    const page = Number(key)
    result[page] = [...(pages[page] ?? []), ...added]
  }
  return result
}
