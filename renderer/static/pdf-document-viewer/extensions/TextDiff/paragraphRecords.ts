import type { IndexPair } from '@engine/commands/results'
import { AnnotationDataFactory } from '@viewer/annotations/factories/AnnotationDataFactory'
import type { PdfViewerApp } from '@viewer/application/PdfViewerApp'
import { type ElementBlockInfo, getRectCenter, type Rect } from '@viewer/core/viewerUtils'

/** A paragraph that is being edited. */
export interface EditContext {
  pageNumber: number
  indexes: IndexPair
  rect: Rect
  /** The text as the page has it. */
  originalText: string
  markedId: string
}

/** What tells the record of a paragraph from the others: the id that a host gave its block, or else its place. */
export function getParagraphKey(pageNumber: number, rect: Rect, blocks: readonly ElementBlockInfo[]): string {
  const [x, y] = getRectCenter(rect)
  const block = blocks.find(({ outline: [x1, y1, x2, y2] }) => x1 < x && x < x2 && y1 < y && y < y2)
  return block?.uuid || [pageNumber - 1, ...rect.map(Math.floor)].join('-')
}

export function findRecord({ annotationManager }: PdfViewerApp, { pageNumber, markedId }: EditContext) {
  return annotationManager.getByPage(pageNumber).find(({ data }) => data.markedId === markedId)
}

/** Old records have two spaces where a line of the page ends between words. The page's own text has one. */
export function withSingleSpaces([before, after]: readonly [string, string], pageText: string): [string, string] {
  const isOld = before !== pageText && joinSpaces(before) === pageText
  return isOld ? [pageText, joinSpaces(after)] : [before, after]
}

const joinSpaces = (text: string) => text.replaceAll('  ', ' ')

/** Replaces the paragraph's record. A paragraph that has none gets one only if its text has changed. */
export function saveEdit(app: PdfViewerApp, context: EditContext, editedText: string): void {
  const { pageNumber, rect, indexes, originalText, markedId } = context
  const id = findRecord(app, context)?.data.id
  if (!id && editedText === originalText) return
  // Not by the page's layer, which a page that was scrolled away from may have lost.
  const factory = new AnnotationDataFactory({ pageNumber })
  const fresh = factory.create('TextDiff', undefined, [...rect], app.annotationService.getAuthorInfo())
  if (!fresh) return
  const [element] = app.insertAnnotation([
    { ...fresh, id: id ?? fresh.id, diffTextList: [originalText, editedText], indexes: [...indexes], markedId },
  ])
  if (element) element.focus = true
}
