import type { ReadDocument } from '../documents/ReadDocument'
import type { Token } from '../documents/Token'
import type { CountedText, Stretch } from './CountedText'
import { ACCOUNT, COMPANY_NAME } from './companyName'
import { findBelowAccount } from './findBelowAccount'
import { gatherRepeats, type Repeat } from './findRepeats'
import type { Run } from './findRuns'
import { PhraseIndex } from './PhraseIndex'
import { toPlainText } from './PlainText'
import type { Vocabulary } from './Vocabulary'

export interface KnownCompany {
  full_name: string
  short_names: string[]
}

/** A company that the baseline lists. */
export interface RelatedParty {
  /** Where its name stands in the baseline. */
  stretch: Stretch
  name: number[]
  shortNames: number[][]
}

/**
 * A company as a baseline lists it: a whole cell or line, but for a number before it and punctuation after it, and not
 * behind 开户银行. A line begins a name only where the one above has ended: a long name is wrapped.
 */
const LISTED_NAME = new RegExp(
  String.raw`(?<=(?:^|\t|[司团所院社心行厂）；;，,：:。]\n)(?:[(（]?\d+[.．、)）] ?)?)(?<!${ACCOUNT}[^\t\n]{0,9}[\t\n])${COMPANY_NAME}(?=[；;。，,]?(?:$|[\t\n]))`,
  'gu',
)
const IS_BANK = /银行|信用|财务/

/** The names of listed parties. A company's bank is none, but below 开户银行 a form may also have the next company. */
function listedNames({ body }: ReadDocument): Token[][] {
  const belowAccount = findBelowAccount(body)
  return body.flatMap((passage) => {
    const { text, tokensIn } = toPlainText(passage)
    return Array.from(text.matchAll(LISTED_NAME)).flatMap(({ 0: name, index }) => {
      const tokens = tokensIn(index, index + name.length)
      return IS_BANK.test(name) && belowAccount.has(tokens[0]) ? [] : [tokens]
    })
  })
}

export function readRelatedParties(
  baseline: ReadDocument,
  text: CountedText,
  known: readonly KnownCompany[],
  vocabulary: Vocabulary,
): RelatedParty[] {
  const positions = new Map<Token, number>()
  for (const [position, passage] of text.passageAt.entries()) {
    positions.set(text.passages[passage].tokens[text.tokenAt[position]], position)
  }
  const companies = known.map((company) => ({ ...company, key: vocabulary.encode(company.full_name).join() }))

  return listedNames(baseline).flatMap((tokens) => {
    const counted = tokens.flatMap((token) => positions.get(token) ?? [])
    if (counted.length === 0) return []
    const key = tokens.flatMap((token) => vocabulary.codeOf(token) ?? []).join()
    const shortNames = companies.filter((company) => company.key === key).flatMap(({ short_names }) => short_names)
    return {
      stretch: { from: counted[0], to: counted[counted.length - 1] + 1 },
      name: counted.map((position) => text.codes[position]),
      shortNames: shortNames.map((name) => vocabulary.encode(name)),
    }
  })
}

/** Where a document names the parties, however short their names. A short name inside the full one is not found again. */
export function findRelatedParties(
  parties: readonly RelatedParty[],
  baseline: CountedText,
  text: CountedText,
): { byName: Repeat[]; byShortName: Repeat[] } {
  const index = new PhraseIndex(text.codes)
  const runsOf = (left: Stretch, phrase: readonly number[]): Run[] =>
    index
      .find(phrase)
      .map((from) => ({ left, right: { from, to: from + phrase.length } }))
      .filter(({ right }) => text.passageAt[right.from] === text.passageAt[right.to - 1])

  const found = parties.map(({ stretch, name, shortNames }) => {
    const full = runsOf(stretch, name)
    const isInFullName = ({ right }: Run) =>
      full.some((run) => run.right.from <= right.from && right.to <= run.right.to)
    return {
      full,
      short: shortNames.flatMap((shortName) => runsOf(stretch, shortName)).filter((run) => !isInFullName(run)),
    }
  })
  // Gathered party by party: a baseline may list several in one paragraph, and each is a finding of its own.
  return {
    byName: found.flatMap(({ full }) => gatherRepeats(full, baseline, text)),
    byShortName: found.flatMap(({ short }) => gatherRepeats(short, baseline, text)),
  }
}
