import type { CompareId, OcrElement, Side } from '@/session/protocol/DiffRecord'
import { DIFF_TYPE, EXTRA_DIFF_TYPE } from '@/store/differenceTypes'
import type { DiffBox } from '@/store/formatDiff'
import type { MarkData, PageAnnotation, PageAnnotations } from '../document-viewer/PageAnnotation'
import { formatOutline } from '../identification/outlines'
import type { CompareMode } from '../PdfCompareProps'
import { type ListedDiff, partOf, type ShownDiff } from '../ShownDiff'
import { WidgetOperaionsFixed, WidgetTypes, WidgetTypesAlwaysShowControlBar } from './WidgetTypes'

export interface MarkSource {
  diffs: readonly ListedDiff[]
  mode: CompareMode
  /** One-to-many: the sub-file whose parts are marked. */
  subFileNum?: number
  compareId?: CompareId
  file1Id?: number
  file2Id?: number
  fileIsOCR?: Partial<OcrElement>
  /** Whether blocks can have buttons. */
  isSupportOcrChars?: boolean
  /** Every page counts as a scan. */
  isDefaultShowOcrChars?: boolean
}

/** The marks of the differences on both documents: for each difference its blocks, then its boxes, then its fillings. */
export function buildPageAnnotations(source: MarkSource): Record<Side, PageAnnotations> {
  const { diffs, mode, subFileNum = 0 } = source
  const shown: readonly ShownDiff[] =
    mode === 'PDF_MULTI' ? diffs.flatMap((entry) => partOf(entry, subFileNum) ?? []) : diffs
  const marksOn = (side: Side) => groupByPage(shown.flatMap((diff) => formatAnnotationData(diff, side, source)))
  return { left: marksOn('left'), right: marksOn('right') }
}

export function groupByPage(marks: readonly PageAnnotation[]): PageAnnotations {
  const byPage: Record<number, PageAnnotation[]> = {}
  for (const mark of marks) {
    const page = mark.pageNumber - 1
    byPage[page] ??= []
    byPage[page].push(mark)
  }
  return byPage
}

/** An insertion point has no width or no height; its mark is given some. */
export function toBoxMark({ id, page, outline }: DiffBox, type: string, data?: MarkData): PageAnnotation {
  return { id, type, pageNumber: page + 1, outline: formatOutline(outline), data }
}

function formatAnnotationData(diff: ShownDiff, side: Side, source: MarkSource): PageAnnotation[] {
  const blocks = diff[`${side}Blocks`]
  const boxes = diff[`${side}Boxes`]
  if (!blocks) return []
  const origin = { compareId: diff.cmp_id ?? source.compareId, diffId: diff.id }
  const fileId = side === 'left' ? source.file1Id : source.file2Id
  const diffBox = boxes?.map(({ outline }) => outline)

  const marks = blocks.map((block, index): PageAnnotation => {
    const type = getBlockWidgetType(diff, side, block, blocks.at(index + 1), source)
    const data = {
      ...block,
      ...origin,
      side,
      fileId,
      diffBox,
      isAlwaysShowControlBar: WidgetTypesAlwaysShowControlBar.includes(type),
      operaionsFixed: WidgetOperaionsFixed,
    }
    return { id: block.id, type, pageNumber: block.page + 1, outline: block.outline, data }
  })
  if (!boxes) return marks

  for (const box of boxes) {
    const blocksRelated = blocks.filter(({ page }) => page === box.page).map(({ id }) => id)
    marks.push(toBoxMark(box, getDiffBoxWidgetType(box), { ...box, ...origin, blocksRelated }))
  }
  for (const filling of diff[`${side}FillingBoxes`] ?? []) marks.push(toBoxMark(filling, filling.type))
  return marks
}

function getDiffBoxWidgetType({ type }: DiffBox): string {
  return type.startsWith(DIFF_TYPE.SIMILAR) ? WidgetTypes.diffBoxSimilar : WidgetTypes.diffBox
}

function getBlockWidgetType(
  diff: ShownDiff,
  side: Side,
  block: DiffBox,
  next: DiffBox | undefined,
  source: MarkSource,
) {
  if (diff.type === EXTRA_DIFF_TYPE.EQUAL && source.mode !== 'PDF_SIMILARITY') return WidgetTypes.equalBlock
  if (diff.type === DIFF_TYPE.FAULTY_WORDING) return WidgetTypes.faultyWording
  if (diff.type === DIFF_TYPE.FORMAT_CHECK) return WidgetTypes.formatCheck
  if (!source.isSupportOcrChars) return WidgetTypes.diffBlock

  const isScan = source.isDefaultShowOcrChars || source.fileIsOCR?.[`${side}_ocr`]?.[block.page]
  if (next && next.page !== block.page)
    return isScan ? WidgetTypes.diffBlockOCRCrossPage : WidgetTypes.diffBlockCrossPage
  return isScan ? WidgetTypes.diffBlockOCR : WidgetTypes.diffBlock
}
