import { BlockHighlightColorDefault, LineColors, OtmIconColor, OtmLineColor } from '@/session/api/highlightColors'
import { DIFF_TYPE, EXTRA_DIFF_TYPE } from '@/store/differenceTypes'
import { changeRgbaOpacity } from './changeRgbaOpacity'

interface LineContext {
  isIgnored: boolean
  isSimilarityMode: boolean
  /** Only one-to-many. */
  subFileNum?: number
}

const CHECK_LINE_COLORS: Partial<Record<string, string>> = {
  [DIFF_TYPE.FAULTY_WORDING]: LineColors.faultyWord,
  [DIFF_TYPE.FORMAT_CHECK]: LineColors.formatCheck,
}

export function getLineColor(type: string, { isIgnored, isSimilarityMode, subFileNum }: LineContext): string {
  if (type === EXTRA_DIFF_TYPE.EQUAL && !isSimilarityMode) return LineColors.equal
  if (isIgnored) return LineColors.ignore
  return CHECK_LINE_COLORS[type] ?? (subFileNum ? OtmLineColor[subFileNum] : LineColors.default)
}

/** Where every difference is underlined, the blocks are only there for the pointer to find. */
export function getBlockColor(isUnderlined: boolean, subFileNum?: number): string {
  if (isUnderlined) return changeRgbaOpacity(BlockHighlightColorDefault, 0.001)
  return subFileNum ? changeRgbaOpacity(OtmIconColor[subFileNum], 0.1) : BlockHighlightColorDefault
}
