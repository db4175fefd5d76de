import { WRITTEN_DATE } from '@/base/values/writtenDate'
import type { Span } from '../../documents/Span'
import type { Edit } from '../describe/findEdits'

const DATE = new RegExp(WRITTEN_DATE, 'gu')
/** In tokens: 2026年3月25日. */
const LONGEST_DATE = 6

const union = (a: Span, b: Span): Span => ({ ...a, from: Math.min(a.from, b.from), to: Math.max(a.to, b.to) })
const overlap = (a: Span, b: Span) => a.within === b.within && a.from < b.to && b.from < a.to

/** The dates of which a span has a part. */
function findDates({ within, from, to }: Span): Span[] {
  if (from === to) return []
  const first = Math.max(0, from - LONGEST_DATE)
  const texts = within.slice(first, to + LONGEST_DATE).map(({ text }) => text)
  // for each character, the token that it belongs to
  const places = texts.flatMap((text, index) => Array.from({ length: text.length }, () => first + index))
  return [...texts.join('').matchAll(DATE)]
    .map(({ 0: date, index }) => ({ within, from: places[index], to: places[index + date.length - 1] + 1 }))
    .filter((date) => overlap(date, { within, from, to }))
}

/** Tells a changed date as a whole: that 3月25日 became 4月2日, nobody would read in "3 → 4" and "25 → 2". */
export function joinDates(edits: readonly Edit[]): Edit[] {
  const joined: Edit[] = []
  for (const edit of edits) {
    const [left, right] = [findDates(edit.left), findDates(edit.right)]
    const areDates = left.length > 0 && right.length > 0
    const whole = areDates ? { left: left.reduce(union, edit.left), right: right.reduce(union, edit.right) } : edit
    const last = joined.at(-1)
    if (!last || !(overlap(last.left, whole.left) || overlap(last.right, whole.right))) joined.push(whole)
    else joined[joined.length - 1] = { left: union(last.left, whole.left), right: union(last.right, whole.right) }
  }
  return joined
}
