import type { DiffId, Side } from '@/session/protocol/DiffRecord'
import type { SyllabusItem } from '@/session/protocol/SyllabusItem'
import type { Passage } from '../../documents/Passage'
import { outlineMap } from '../../documents/rectMaps'
import { textOf } from '../../documents/Token'
import type { Counterparts } from '../align/Counterparts'

export interface ComparedPair extends Counterparts {
  diffs: { diff_id: DiffId; type: string }[]
}

const titlesOf = (passages: Passage[]) => passages.filter(({ kind }) => kind === 'title')

/** One PDF's outline. An entry lists the differences of its chapter, the chapters below it included. */
export function buildSyllabus(pairs: readonly ComparedPair[], side: Side): SyllabusItem[] {
  const other = side === 'left' ? 'right' : 'left'
  const otherIndex = new Map(titlesOf(pairs.flatMap((pair) => pair[other])).map((title, index) => [title, index]))
  const items: SyllabusItem[] = []
  /** The entries that the reading is inside of, from the top level down. */
  const open: SyllabusItem[] = []

  for (const pair of pairs) {
    for (const [place, { tokens, level = 1 }] of titlesOf(pair[side]).entries()) {
      const page_index = tokens[0].chars[0].page
      const item: SyllabusItem = {
        index: items.length,
        level,
        title: textOf(tokens),
        children: [],
        dest: { page_index, box: outlineMap(tokens)[`page${page_index}`][0] },
        counterpart: otherIndex.get(titlesOf(pair[other])[place]) ?? null,
        contains_diff: false,
        diffs: [],
      }
      // a level above may be missing: on a single page a title can pass for the other document's header
      open.length = Math.min(open.length, level - 1)
      open.at(-1)?.children.push(item.index)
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
