import type { Token } from '../documents/Token'
import type { CountedText } from './CountedText'
import type { Run } from './findRuns'
import { isLabel } from './isLabel'
import { SEED_LENGTH } from './SeedPlaces'

const isWord = ({ text }: Token) => /[\p{L}\p{N}]/u.test(text)

/**
 * Whether two rows of a form share its labels, but nothing whole that was filled in beside them: “参加工作时间 1998年3月
 * 担任项目经理年限 9年” with another month and other years.
 */
export function sharesOnlyLabels(runs: readonly Run[], { passages, passageAt, tokenAt }: CountedText): boolean {
  const { tokens, cells } = passages[passageAt[runs[0].left.from]]
  if (!cells) return false
  const shared = new Set(runs.flatMap(({ left }) => tokens.slice(tokenAt[left.from], tokenAt[left.to - 1] + 1)))
  const filledIn = cells.flatMap((cell) => (isLabel(cell.tokens) ? [] : [cell.tokens.filter(isWord)]))
  const isWhole = (words: readonly Token[]) => words.length > 0 && words.every((word) => shared.has(word))
  return !filledIn.some(isWhole) && filledIn.flat().filter((word) => shared.has(word)).length < SEED_LENGTH
}
