import { memoize } from 'lodash-es'
import { WRITTEN_VALUE } from '@/base/values/writtenValue'
import { spanTokens } from '../../documents/Span'
import { keyOf, type Token, textOf } from '../../documents/Token'
import type { Edit } from '../describe/findEdits'

const VALUE = new RegExp(WRITTEN_VALUE, 'gu')
const SIDES = ['left', 'right'] as const

/** Whether a gap stands before a token. Lines break behind a hyphen: one that begins a line is a minus sign. */
const isApart = ({ text, spaceBefore, chars }: Token, before?: Token) =>
  before && (spaceBefore || (/^[-−－]/.test(text) && chars[0]?.line !== before.chars.at(-1)?.line))

/** The places between two tokens of one value. */
function findInsides(tokens: readonly Token[]): Set<number> {
  const texts = tokens.map((token, index) => (isApart(token, tokens[index - 1]) ? ` ${token.text}` : token.text))
  // for each character, the token that it belongs to
  const places = texts.flatMap((text, index) => Array.from({ length: text.length }, () => index))
  const insides = new Set<number>()
  for (const { 0: value, index } of texts.join('').matchAll(VALUE)) {
    // 万千 is one token, of which 5万千瓦时 has only the 万 in its value
    const end = places[index + value.length] ?? tokens.length
    for (let place = places[index] + 1; place < end; place++) insides.add(place)
  }
  return insides
}

/** One long passage may have thousands of changes. */
const insidesOf = memoize(findInsides)
insidesOf.cache = new WeakMap()

const cutsValue = (edit: Edit, end: 'from' | 'to') =>
  SIDES.some((side) => insidesOf(edit[side].within).has(edit[side][end]))

/** Whether nothing stands between two edits of the same passages. */
const meet = (a: Edit, b: Edit) =>
  SIDES.every((side) => a[side].within === b[side].within) &&
  SIDES.some((side) => a[side].to >= b[side].from && b[side].to >= a[side].from)

/** Beside an edit both documents have the same, but for a number or word that is only set in another way. */
function isSameBeside(edit: Edit, end: 'from' | 'to'): boolean {
  const [own, other] = SIDES.map((side) => edit[side].within[end === 'to' ? edit[side].to : edit[side].from - 1])
  return own !== undefined && other !== undefined && keyOf(own) === keyOf(other)
}

/** Whether only what multiplies a number differs, whatever follows it: 30 万套, 30 套. */
const isMultiplier = ({ left, right }: Edit) =>
  /\p{Nd}$/u.test(left.within[left.from - 1]?.text) &&
  /^[百千万亿萬億]+$/.test([left, right].map((span) => textOf(spanTokens(span))).join(''))

function widen(edit: Edit, end: 'from' | 'to', neighbour?: Edit): void {
  if (end === 'from' && isMultiplier(edit) && isSameBeside(edit, end)) for (const side of SIDES) edit[side].from--
  while (cutsValue(edit, end) && !(neighbour && meet(edit, neighbour)) && isSameBeside(edit, end)) {
    for (const side of SIDES) edit[side][end] += end === 'to' ? 1 : -1
  }
}

/**
 * Tells each date, amount and other value whole, whatever part of it has changed: that 3月25日 became 4月2日, nobody would
 * read in "3 → 4" and "25 → 2", nor a loss that became a gain in two brackets.
 */
export function joinValues(edits: readonly Edit[]): Edit[] {
  const joined: Edit[] = []
  for (const [index, { left, right }] of edits.entries()) {
    const edit = { left: { ...left }, right: { ...right } }
    const last = joined.at(-1)
    widen(edit, 'from', last)
    widen(edit, 'to', edits[index + 1])
    if (last && meet(last, edit) && cutsValue(edit, 'from')) for (const side of SIDES) last[side].to = edit[side].to
    else joined.push(edit)
  }
  return joined
}
