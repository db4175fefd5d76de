import { diffChars } from 'diff'
import { slideChanges, toPart } from './slideChanges'

/** A stretch of one text or, with neither flag, of both. `count` is in code points. */
export interface DiffPart {
  value: string
  count: number
  added?: boolean
  removed?: boolean
}

/**
 * The search for the fewest changes costs the square of their number. A text with more changed characters than this,
 * beyond those by which it has grown or shrunk, was written anew.
 */
const MAX_EDITS = 400

/** What the texts share at both ends is set aside first, so that only the middle counts as written anew. */
export function diffTexts(pageText: string, editedText: string): DiffPart[] {
  const [before, after] = [[...pageText], [...editedText]]
  const shorter = Math.min(before.length, after.length)
  let head = 0
  while (head < shorter && before[head] === after[head]) head++
  let tail = 0
  while (head + tail < shorter && before.at(-1 - tail) === after.at(-1 - tail)) tail++

  const [removed, added] = [before, after].map((chars) => toPart(chars.slice(head, chars.length - tail)))
  const maxEditLength = MAX_EDITS + Math.abs(before.length - after.length)
  const middle = diffChars(removed.value, added.value, { maxEditLength }) ?? [
    { ...removed, removed: true },
    { ...added, added: true },
  ]
  return slideChanges([toPart(before.slice(0, head)), ...middle, toPart(before.slice(before.length - tail))])
}
