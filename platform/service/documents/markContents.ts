import type { Passage } from './Passage'
import { LEADER, textOf } from './Token'

const DOTS_AND_NUMBER = new RegExp(String.raw`${LEADER} ?(\d+)$`)
/** Passages without dots between two entries: the name of a part, the first line of a long title. */
const MOST_BETWEEN = 2

/** The contents begin before this share of a document's passages, and a price list seldom does. */
const LATEST_START = 1 / 3

/**
 * Finds the lines of a table of contents: several in a row that lead with dots to numbers that rise and can be pages.
 * The contents can be left out of a comparison, so a price list, which looks much the same, must not pass for them.
 */
export function markContents(body: readonly Passage[], pageCount: number): void {
  const lists: { passage: Passage; index: number; page: number }[][] = []
  for (const [index, passage] of body.entries()) {
    const number = passage.kind === 'paragraph' && DOTS_AND_NUMBER.exec(textOf(passage.tokens.slice(-2)))?.[1]
    if (!number) continue
    const last = lists.at(-1)?.at(-1)
    if (!last || index - last.index > MOST_BETWEEN + 1) lists.push([])
    lists.at(-1)?.push({ passage, index, page: Number(number) })
  }
  for (const list of lists) {
    const canBePages = list.every(({ page }, at) => page >= (list[at - 1]?.page ?? 1) && page <= pageCount)
    if (list.length < 2 || !canBePages || list[0].index > body.length * LATEST_START) continue
    for (const { passage } of list) Object.assign(passage, { kind: 'contents', numbering: 0 })
  }
}
