import { DIFF_CONTROL_BAR_TYPE } from '@/session/api/resultPageModes'
import type { CompareId, DiffId } from '@/session/protocol/DiffRecord'
import { SUB_DIFF_KEYS } from '@/session/protocol/MultiDiffRecord'
import { DIFF_TYPE, getDiffTypeDetail, REPEAT_CHECK_TYPE } from '@/store/differenceTypes'
import type { MultiDiffItem, Place } from '@/store/formatDiff'
import { isSimilarityMode } from '../isSimilarityMode'
import type { CompareMode } from '../PdfCompareProps'
import type { DiffControlItem, PageNumbers, StripDiff } from './DiffControlItem'
import { stackTops } from './stackTops'

/** From one icon's top to the next one's, in CSS pixels. Below this their hover areas touch. */
export const ICON_GAP = 24
/** The room that the navigator takes at the top of the strip. */
export const FIRST_ICON_TOP = 82

export interface IconLayout {
  mode: CompareMode
  compareId: CompareId
  /** Where a box of a PDF document stands, in CSS pixels from the top of the strip's content. */
  topOfBox: (box: Place) => number
  /** The top of a difference that is shown as an element of the page, if that is found. */
  topOfElement: (id: DiffId) => number | undefined
}

interface FirstBoxes {
  leftFirstBox?: Place | null
  rightFirstBox?: Place | null
}

/** What an icon has beyond its difference's id and index. */
type IconDetails = Omit<DiffControlItem, 'id' | 'index' | 'markTop'>

/** The icons of a list of differences, from top to bottom. */
export function layOutIcons(diffList: readonly StripDiff[], layout: IconLayout): DiffControlItem[] {
  const icons = diffList.flatMap((diff, index) => {
    const details = describeIcon(diff, layout)
    return details ? [{ id: diff.id, index, ...details }] : []
  })
  const tops = stackTops(
    icons.map(({ top }) => top),
    ICON_GAP,
    FIRST_ICON_TOP,
  )
  return icons.map((icon, position) => ({ ...icon, top: tops[position], markTop: icon.top }))
}

function describeIcon(diff: StripDiff, layout: IconLayout): IconDetails | undefined {
  switch (layout.mode) {
    case DIFF_CONTROL_BAR_TYPE.PDF:
    case DIFF_CONTROL_BAR_TYPE.PDF_SIMILARITY:
      return describePdfIcon(diff, layout)
    case DIFF_CONTROL_BAR_TYPE.PDF_MULTI:
      return describeOneToManyIcon(diff, layout)
    default:
      return describeElementIcon(diff, layout)
  }
}

function describePdfIcon(diff: StripDiff, { mode, compareId, topOfBox }: IconLayout): IconDetails | undefined {
  const boxes = firstBoxesOf(diff)
  const box = boxes.leftFirstBox ?? boxes.rightFirstBox
  if (!box) return undefined

  // the id of the comparison may come from the address, as text
  const isOfOtherResult = 'cmp_id' in diff && diff.cmp_id && String(diff.cmp_id) !== String(compareId)
  return {
    top: topOfBox(box),
    diffType: isSimilarityMode(mode) ? repeatTypeOf(diff.diffType.type) : diff.diffType,
    classList: isOfOtherResult ? ['other-compare-result'] : [],
    ratio: ((('ratio' in diff && diff.ratio) || 0) * 100).toFixed(2),
    words_count: 'words_count' in diff ? diff.words_count : undefined,
    ...pageNumbersOf(boxes),
  }
}

function describeElementIcon(diff: StripDiff, { mode, topOfBox, topOfElement }: IconLayout): IconDetails {
  const boxes = firstBoxesOf(diff)
  // a PDF on the left of an HTML document has boxes but no elements
  const box = mode === DIFF_CONTROL_BAR_TYPE.HTML ? boxes.leftFirstBox : undefined
  const subType = 'sub_diff_type' in diff ? diff.sub_diff_type : undefined
  return {
    top: topOfElement(diff.id) ?? (box ? topOfBox(box) : 0),
    diffType: isSimilarityMode(mode) ? repeatTypeOf(subType) : (diff.diffType ?? getDiffTypeDetail(diff.type)),
    classList: [],
    ...(mode === DIFF_CONTROL_BAR_TYPE.PDF_ONLY_DIFF && pageNumbersOf(boxes)),
  }
}

function describeOneToManyIcon(diff: StripDiff, { topOfBox }: IconLayout): IconDetails {
  const { leftFirstBox } = firstBoxesOf(diff)
  const hasOwnClass = diff.type === DIFF_TYPE.FORMAT_CHECK || diff.type === DIFF_TYPE.FAULTY_WORDING
  return {
    top: leftFirstBox ? topOfBox(leftFirstBox) : 0,
    diffType: diff.diffType,
    classList: hasOwnClass ? ['isMultiMode', diff.type] : ['isMultiMode'],
    rightDiffFiles: subFilesOf(diff),
  }
}

function subFilesOf(diff: Omit<MultiDiffItem, 'leftFirstBox'>): DiffControlItem['rightDiffFiles'] {
  const files: DiffControlItem['rightDiffFiles'] = {}
  SUB_DIFF_KEYS.forEach((key, position) => {
    const part = diff[key]
    if (!part?.leftFirstBox || !part.rightFirstBox) return
    const subFileNum = position + 1
    const { type, text } = getDiffTypeDetail(part.type ?? diff.type)
    files[subFileNum] = { type, text, words_count: part.words_count, subFileNum, ...pageNumbersOf(part) }
  })
  return files
}

function repeatTypeOf(type: string | null | undefined): DiffControlItem['diffType'] {
  return { type: type === REPEAT_CHECK_TYPE.COMPANY_ABBREVIATION ? type : REPEAT_CHECK_TYPE.REPEAT_CHECK }
}

function firstBoxesOf(diff: StripDiff): FirstBoxes {
  return 'leftFirstBox' in diff ? diff : {}
}

function pageNumbersOf({ leftFirstBox, rightFirstBox }: FirstBoxes): PageNumbers {
  return {
    leftPageNumber: leftFirstBox ? leftFirstBox.page + 1 : '-',
    rightPageNumber: rightFirstBox ? rightFirstBox.page + 1 : '-',
  }
}
