import type { DiffId, Rect } from './DiffRecord'

/** One entry of a document's outline. The server lists them flat, in document order. */
export interface SyllabusItem {
  index: number
  /** 1 for the top. */
  level: number
  title: string
  /** Not empty when deeper entries that belong to this one follow it. */
  children: unknown[]
  dest: { page_index: number; box: Rect }
  /** The `index` of the matching entry in the other document. */
  counterpart?: number | null
  contains_diff?: boolean
  diffs?: { diff_id: DiffId; type: string }[]
}

const DEEPEST_SHOWN_LEVEL = 3

export function keepShownLevels(syllabus: readonly SyllabusItem[] | null | undefined): SyllabusItem[] {
  return syllabus?.filter(({ level }) => level <= DEEPEST_SHOWN_LEVEL) ?? []
}
