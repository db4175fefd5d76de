import { max, min } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import type { RunningZone } from '../../documents/ReadDocument'
import type { NamedText, WordSection } from '../../documents/WordSection'
import type { ChangedPair } from '../comparePassages'
import { sharedTokens } from './pairPages'

/** A section with the pages of the print on which its text begins and ends. */
interface PlacedSection {
  section: WordSection
  first: number
  last: number
  /** How much higher the number of a page is than its index. */
  ahead: number
}

const sideOf = (number: number) => (number % 2 ? 'odd' : 'even')

function placeSections(sections: readonly WordSection[], body: readonly ChangedPair[], print: Side): PlacedSection[] {
  /** By the node of a passage: the pages on which it begins and ends. */
  const pages = new Map<number | undefined, number[]>()
  for (const pair of body) {
    const [left, right] = sharedTokens(pair)
    const printed = print === 'left' ? left : right
    const ends = [printed.at(0), printed.at(-1)].flatMap((token) => token?.chars[0]?.page ?? [])
    for (const { node } of print === 'left' ? pair.right : pair.left) pages.set(node, ends)
  }
  const placed: PlacedSection[] = []
  for (const section of sections) {
    const own = section.nodes.flatMap((node) => pages.get(node) ?? [])
    const [first, last] = [min(own), max(own)]
    if (first === undefined || last === undefined) continue
    const { from, startsOn } = section.counting
    const ahead = from === undefined ? (placed.at(-1)?.ahead ?? 1 - first) : from - first
    const isMissed = startsOn && startsOn !== sideOf(first + ahead)
    placed.push({ section, first, last, ahead: isMissed ? ahead + 1 : ahead })
  }
  return placed
}

/**
 * Gives the function that tells which headers or footers a page of the print may have: those of the sections whose text
 * stands on it. Only the first page of a section has the one that is meant for that. A page without such text may have
 * any, or none.
 */
export function expectTexts(sections: readonly WordSection[], body: readonly ChangedPair[], print: Side) {
  const placed = placeSections(sections, body, print)

  return (page: number, zone: RunningZone): NamedText[] => {
    const onPage = placed.filter(({ first, last }) => first <= page && page <= last)
    if (onPage.length === 0) {
      return [...sections.flatMap(({ [zone]: { first = [], odd, even } }) => [odd, even, first]), []]
    }
    return onPage.map(({ section: { [zone]: texts }, first, ahead }) =>
      page === first && texts.first ? texts.first : texts[sideOf(page + ahead)],
    )
  }
}
