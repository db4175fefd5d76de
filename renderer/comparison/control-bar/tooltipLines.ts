/*
 * Words the tooltip from the fields that the layout filled in for the icon's mode. Similarity
 * modes report repetition; the others give the difference's name and its pages.
 */
import { t } from '@/base/i18n'
import { platformPerimeter } from '@/session/perimeters'
import { REPEAT_CHECK_TYPE } from '@/store/differenceTypes'
import { isSimilarityMode } from '../isSimilarityMode'
import type { CompareMode } from '../PdfCompareProps'
import { isMainDocumentCheck } from '../ShownDiff'
import type { DiffControlItem, PageNumbers } from './DiffControlItem'

/** What the tooltip of an icon says, line by line. No lines, no tooltip. */
export function tooltipLines(icon: DiffControlItem, mode: CompareMode, subFileNum: number | null): string[] {
  if (isSimilarityMode(mode)) return repeatLines(icon)

  const { diffType, rightDiffFiles } = icon
  const name = diffType.text ? [diffType.text] : []
  if (!rightDiffFiles) return [...name, ...pageLines(icon)]
  if (isMainDocumentCheck(diffType)) return name
  // Sub-files count from 1, so 0 finds nothing and the lowest-numbered entry is used. Without
  // entries, `pageLines` falls back to its empty default.
  return [...name, ...pageLines(rightDiffFiles[subFileNum ?? 0] ?? Object.values(rightDiffFiles)[0])]
}

function repeatLines({ diffType, words_count, ratio }: DiffControlItem): string[] {
  // A ratio of zero arrives as '0.00' and passes; only an icon without a ratio stops here.
  if (!ratio) return []
  if (diffType.type === REPEAT_CHECK_TYPE.COMPANY_ABBREVIATION) return [t('公司简称')]
  if (!words_count) return []
  const [words, share] = platformPerimeter.isRumikVe() ? ['相同字数：', '相似度：'] : [t('重复字数：'), t('重复率：')]
  return [`${words}${words_count}`, `${share}${ratio}%`]
}

function pageLines({ leftPageNumber, rightPageNumber }: Partial<PageNumbers> = {}): string[] {
  // The dash of a missing side is truthy and gets its line.
  return [leftPageNumber, rightPageNumber].flatMap((num) => (num ? [t('第{num}页', { num })] : []))
}
