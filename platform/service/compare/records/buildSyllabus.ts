import type { DiffId, Side } from '@/session/protocol/DiffRecord'
import type { SyllabusItem } from '@/session/protocol/SyllabusItem'
import type { Passage } from '../../documents/Passage'
import { outlineMap } from '../../documents/rectMaps'
import { textOf } from '../../documents/Token'
import type { Counterparts } from '../align/Counterparts'
import type { Headings } from './findHeadings'

export interface ComparedPair extends Counterparts {
  diffs: { diff_id: DiffId; type: string }[]
}

/** Headings by their text, if no other has the same. */
function findUnique(headings: Iterable<Passage>): Map<string, Passage | undefined> {
  const unique = new Map<string, Passage | undefined>()
  for (const heading of headings) {
    const title = textOf(heading.tokens)
    unique.set(title, unique.has(title) ? undefined : heading)
  }
  return unique
}

/** One PDF's outline. An entry lists the differences of its chapter, the chapters below it included. */
export function buildSyllabus(
  pairs: readonly ComparedPair[],
  side: Side,
  headings: Record<Side, Headings>,
): SyllabusItem[] {
  const other = side === 'left' ? 'right' : 'left'
  const otherIndex = new Map<Passage | undefined, number>(
    [...headings[other].keys()].map((heading, index) => [heading, index]),
  )
  // a chapter that has moved is paired with nothing
  const uniqueTitles = findUnique(headings[other].keys())
  const items: SyllabusItem[] = []
  /** The entries that the reading is inside of, from the top down, and those that the next one may be set in below. */
  const [open, outer]: SyllabusItem[][] = [[], []]

  for (const pair of pairs) {
    const counterparts = pair[other].filter((passage) => headings[other].has(passage))
    for (const [place, heading] of pair[side].filter((passage) => headings[side].has(passage)).entries()) {
      const { tokens } = heading
      const { depth, level } = headings[side].get(heading) ?? { depth: 1, level: 1 }
      const title = textOf(tokens)
      const page_index = tokens[0].chars[0].page
      const item: SyllabusItem = {
        index: items.length,
        level,
        title,
        children: [],
        dest: { page_index, box: outlineMap(tokens)[`page${page_index}`][0] },
        counterpart: otherIndex.get(counterparts[place] ?? uniqueTitles.get(title)) ?? null,
        contains_diff: false,
        diffs: [],
      }
      outer.length = level - 1
      outer.at(-1)?.children.push(item.index)
      outer.push(item)
      open.length = depth - 1
      open.push(item)
      items.push(item)
    }
    for (const item of open) {
      item.diffs?.push(...pair.diffs)
      item.contains_diff ||= pair.diffs.length > 0
    }
  }
  return items
}
