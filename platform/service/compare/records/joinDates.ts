import { WRITTEN_SUM } from '@/base/values/chineseNumber'
import { WRITTEN_DATE } from '@/base/values/writtenDate'
import type { Span } from '../../documents/Span'
import type { Edit } from '../describe/findEdits'

/** Sums in words have parts as dates have, and are told like these. */
const DATE = new RegExp(`${WRITTEN_DATE}|${WRITTEN_SUM}`, 'gu')
/** In tokens: 2026年3月25日, 叁元柒角捌分. */
const LONGEST_DATE = 6

const union = (a: Span, b: Span): Span => ({ ...a, from: Math.min(a.from, b.from), to: Math.max(a.to, b.to) })
const overlap = (a: Span, b: Span) => a.within === b.within && a.from < b.to && b.from < a.to
const meet = (a: Edit, b: Edit) => overlap(a.left, b.left) || overlap(a.right, b.right)
const isReplaced = ({ left, right }: Edit) => left.from < left.to && right.from < right.to

/** The dates of which a span has a part, or in which it stands. */
function findDates({ within, from, to }: Span): Span[] {
  const first = Math.max(0, from - LONGEST_DATE)
  const texts = within.slice(first, to + LONGEST_DATE).map(({ text }) => text)
  // for each character, the token that it belongs to
  const places = texts.flatMap((text, index) => Array.from({ length: text.length }, () => first + index))
  return [...texts.join('').matchAll(DATE)]
    .map(({ 0: date, index }) => ({ within, from: places[index], to: places[index + date.length - 1] + 1 }))
    .filter((date) => overlap(date, { within, from, to }))
}

/**
 * Tells a changed date as a whole: that 3月25日 became 4月2日, nobody would read in "3 → 4" and "25 → 2", nor that 3月5日
 * became 5月3日 in a "3月" that is deleted and a "月3" that is inserted.
 */
export function joinDates(edits: readonly Edit[]): Edit[] {
  const joined: Edit[] = []
  for (const edit of edits) {
    const [left, right] = [findDates(edit.left), findDates(edit.right)]
    const whole = { left: left.reduce(union, edit.left), right: right.reduce(union, edit.right) }
    const areDates = left.length > 0 && right.length > 0
    // what is inserted may be one date more, unless something else has changed in this one
    const isWhole = areDates && (isReplaced(edit) || edits.some((other) => other !== edit && meet(other, whole)))
    const told = isWhole ? whole : edit
    const last = joined.at(-1)
    if (!last || !meet(last, told)) joined.push(told)
    else joined[joined.length - 1] = { left: union(last.left, told.left), right: union(last.right, told.right) }
  }
  return joined
}
