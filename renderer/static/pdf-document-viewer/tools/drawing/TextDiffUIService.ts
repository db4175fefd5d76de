import type { IndexPair } from '@engine/commands/results'
import type { AnnotationWidget } from '@viewer/annotations/AnnotationWidget'
import type { Point } from '@viewer/core/viewerUtils'

/** What the text-diff extension offers to its drawer. Points are those of the unrotated page. */
export interface TextDiffUIService {
  /** The block that is marked, whether the drawer or the list of edits has asked for it. */
  readonly currentFrame: AnnotationWidget | undefined
  /** Marks a block of text. Gives nothing when it is marked already, or when the range is [-1, -1]. */
  identifyText(pageNumber: number, range: IndexPair): Promise<AnnotationWidget | undefined>
  showEditBox(pageNumber: number, range: IndexPair): Promise<void>
  checkHighlightMark(pageNumber: number, point: Point): void
  cancelHighlightMarks(): void
  handleEditText(block: AnnotationWidget, point?: Point): unknown
  destroyEditingTextAnnot(): void
  hiddenTextInputWidget(): void
}
