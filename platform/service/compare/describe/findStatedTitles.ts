import { NAMED_NUMBERINGS, numberingRank } from '../../documents/classifyPassage'
import type { Passage } from '../../documents/Passage'
import { textOf } from '../../documents/Token'

/** Words of titles in which the signs below mean nothing. */
const IDIOMS = /不可抗力|不动产|可行性|可转[换债]|无形|须知|一般|统一|第三[方人者]/g
/** Of an amount or a period; of a permission, a duty or a ban; and the same in English. */
const SIGNS = [
  '[零一二两三四五六七八九十百千万亿半壹贰叁肆伍陆柒捌玖拾佰仟每]|按[年季月周日]',
  '[不无可须]|应[当该]|[方人]应|(?<![行作])为|允许|禁止|有权|同意|承担|负责|免费|含税',
  String.raw`\b(half|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|\w+teen|(twen|thir|for|fif|six|seven|eigh|nine)ty|hundred|thousand|million|monthly|yearly)\b`,
  String.raw`\b(no|not|never|without|may|must|shall|will|can|cannot|is|are|has|have|pays?|applies|apply)\b`,
]
const STATES = new RegExp(SIGNS.join('|'), 'i')

function rankOf({ tokens }: Passage): number | undefined {
  const rank = numberingRank(textOf(tokens))
  return rank >= 0 && rank < NAMED_NUMBERINGS ? rank : undefined
}

/** Whether a title has a text, a table or further titles below it. */
function headsText(title: Passage, next: Passage | undefined): boolean {
  if (!next) return false
  const [own, below] = [rankOf(title), rankOf(next)]
  if (own !== undefined && below !== undefined) return own < below
  return next.kind !== 'title' || (title.level ?? Infinity) < (next.level ?? Infinity)
}

/**
 * The titles that state a term, an amount or a duty, by their words ("第九条 不可以转租") or because they are all that their
 * clause says. Titles can be left out of a comparison, but not these.
 */
export const findStatedTitles = (passages: readonly Passage[]) =>
  passages.filter((passage, index) => {
    if (passage.kind !== 'title') return false
    const words = textOf(passage.tokens.slice(passage.numbering)).replace(IDIOMS, '')
    return STATES.test(words) || !headsText(passage, passages[index + 1])
  })
