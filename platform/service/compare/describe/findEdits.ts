import { centerY, toReadingFrame } from '@platform/pdf-engine/layout/boxes'
import { SMALL } from '@platform/pdf-engine/layout/markLooks'
import { diffArrays } from 'diff'
import { groupBy, intersection, isEqual, without } from 'lodash-es'
import { CHINESE_NUMBER } from '@/base/values/chineseNumber'
import { joinLookAlikes } from '../../documents/joinLookAlikes'
import type { Cell } from '../../documents/Passage'
import { type Span, spanTokens, wholeSpan } from '../../documents/Span'
import { keyOf, type PlacedChar, SOFT_HYPHEN, type Token } from '../../documents/Token'
import { LETTER } from '../../documents/tokenize'

/** Past this many changed tokens, two passages count as replaced as a whole. */
const MOST_EDITS = 1500
/** In em: a word space is at least so much wider than the gaps between the letters beside it. */
const LEAST_WORD_SPACE = 0.1
const WORD = new RegExp(`^${LETTER}`, 'u')
/** Typesetters, and justified lines, may put a gap before a percent sign. */
const PERCENT = /[%‰％]$/
const HYPHEN_IN_WORD = new RegExp(`(?<=\\p{L})[-${SOFT_HYPHEN}]`, 'gu')

/** Behind these a raised number is an exponent: 10², m². */
export const TAKES_EXPONENT = /\d$|^[a-z]{1,2}$/i

export interface Edit {
  left: Span
  right: Span
}

export const editSize = ({ left, right }: Edit) => left.to - left.from + right.to - right.from

/** Between two characters, along the line of the first. */
function gapBetween(end: PlacedChar, start: PlacedChar): number {
  const [own, next] = [end, start].map(({ box }) => toReadingFrame(box, end.line.direction))
  return next[0] - own[2]
}

/** In characters: no column is so narrow that it breaks a shorter line. Two such numbers stand below each other. */
const LEAST_BROKEN = 4

/** Whether white space stands before a token that is no line break: a long number may be broken anywhere. */
function followsGap(before: Token, token: Token): boolean {
  const [end, start] = [before.chars.at(-1), token.chars.at(0)]
  if (!end || !start) return token.spaceBefore || before.node?.id !== token.node?.id
  const isOneLine = end.page === start.page && centerY(start.box) < end.box[3] && centerY(start.box) > end.box[1]
  if (!isOneLine) return /^\d/.test(before.text) && end.line.chars.length < LEAST_BROKEN
  return token.spaceBefore || gapBetween(end, start) > LEAST_WORD_SPACE * end.line.fontSize
}

/** Whether two tokens are words with a space between them, and not parts of a word that is set with wide gaps. */
function areApart(before: Token, token: Token): boolean {
  if (!token.spaceBefore || !WORD.test(before.text) || !WORD.test(token.text)) return false
  if (before.text.length === 1 && token.text.length === 1) return false
  if (before.chars.length === 0) return true
  const places = [before, token].map(({ chars }) => chars.map(({ box, line }) => toReadingFrame(box, line.direction)))
  const gapsIn = (boxes: (typeof places)[0]) => boxes.slice(1).map(([start], index) => start - boxes[index][2])
  const [word, next] = places
  const gap = next[0][0] - word[word.length - 1][2]
  return gap - Math.max(0, ...gapsIn(word), ...gapsIn(next)) > LEAST_WORD_SPACE * before.chars[0].line.fontSize
}

/** What a hyphen may be where its line ends: part of the word, or of one that goes on later, as in "on- and off-site". */
const AT_LINE_END = ['-', '- ']

/** What a hyphen behind a word may be. It is a token where it was read apart, and else part of a number, as in "A-4". */
function readHyphen(token: Token, before: Token | undefined, next: Token | undefined): string[] | undefined {
  if (token.spaceBefore || !/\p{L}$/u.test(before?.text ?? '')) return undefined
  if (/^-\p{Nd}/u.test(token.text)) return ['-']
  if (token.text !== '-' || !next) return undefined
  if (next.chars[0] && next.chars[0].line !== token.chars[0]?.line) return AT_LINE_END
  return next.spaceBefore && /^\p{L}/u.test(next.text) ? ['- '] : undefined
}

/** Whether two words that follow each other stand in two texts: then they are no parts of one word. */
export type AreParted = (before: Token, token: Token) => boolean

/** A span's text without its gaps and without the hyphens in its words, and the places in that text of what counts. */
function spell(span: Span, areParted: AreParted) {
  const [gaps, wordSpaces, insideNumbers, insideWords] = Array.from({ length: 4 }, () => new Set<number>())
  const hyphens = new Map<number, string[]>()
  let text = ''
  const tokens = spanTokens(span)
  for (const [index, token] of tokens.entries()) {
    const before = span.within[span.from + index - 1]
    const between = readHyphen(token, before, tokens[index + 1])
    if (between) hyphens.set(text.length, between)
    if (between && token.text === '-') continue
    const isParted = index > 0 && areParted(before, token)
    // the gap behind a hyphen belongs to that
    if (isParted || (index > 0 && !hyphens.has(text.length) && followsGap(before, token))) {
      gaps.add(text.length)
      if (isParted || areApart(before, token)) wordSpaces.add(text.length)
    }
    // a ligature counts as its letters
    const word = joinLookAlikes(token.text)
    for (const [count, { 0: hyphen, index }] of [...word.matchAll(HYPHEN_IN_WORD)].entries()) {
      hyphens.set(text.length + index - count, hyphen === SOFT_HYPHEN ? ['', ...AT_LINE_END] : ['-'])
    }
    const key = keyOf({ ...token, text: word.replace(between ? '-' : HYPHEN_IN_WORD, '') })
    const inside = /\p{Nd}/u.test(token.text) ? insideNumbers : insideWords
    // nothing may part a number from the hyphen that it begins with
    for (let at = between ? 0 : 1; at < key.replace(PERCENT, '').length; at++) inside.add(text.length + at)
    text += key
  }
  return { text, gaps, wordSpaces, insideNumbers, insideWords, hyphens }
}

/**
 * A short number, also a small Roman one, that begins a line or paragraph. Raised behind a word it would refer to a note,
 * or be an exponent.
 */
function numbersLine({ within, from, to }: Span): boolean {
  const [before, own, next]: (Token | undefined)[] = [within[from - 1], within[from], within[from + 1]]
  if (to !== from + 1 || !next || !/^(?:\d{1,2}|[ivxl]{1,5})$/.test(own?.text ?? '')) return false
  return !before || before.chars.at(-1)?.line !== own?.chars[0]?.line || before.node?.id !== own?.node?.id
}

/** Smaller type alone on a line behind a word: a narrow column may have put the raised number of a note there. */
function maySignNote(span: Span): boolean {
  const before = span.within[span.from - 1]
  const own = spanTokens(span).flatMap(({ chars }) => chars)
  const [lineBefore, line] = [before?.chars.at(-1)?.line, own.at(0)?.line]
  if (!lineBefore || !line || TAKES_EXPONENT.test(before.text)) return false
  return line.chars.length === own.length && line.fontSize < SMALL * lineBefore.fontSize
}

/** Whether the two are the number of one footnote, of which a print may not tell whether it is raised. */
function areNoteNumbers({ left, right }: Edit): boolean {
  if (![left, right].every(numbersLine) && ![left, right].some(maySignNote)) return false
  const [own, other] = [left, right].map((span) =>
    spanTokens(span).map((token) => keyOf({ ...token, styles: without(token.styles, 'raised') })),
  )
  return isEqual(own, other)
}

/**
 * Whether only gaps, line breaks and the height of a footnote's number differ, and no gap parts one number or one word of
 * the other side.
 */
export function isTypesetting({ left, right }: Edit, areParted: AreParted = () => false): boolean {
  if (areNoteNumbers({ left, right })) return true
  const [a, b] = [spell(left, areParted), spell(right, areParted)]
  const agrees = (own: typeof a, other: typeof a) =>
    ![...own.gaps].some((gap) => other.insideNumbers.has(gap)) &&
    ![...own.wordSpaces].some((space) => other.insideWords.has(space)) &&
    [...own.hyphens].every(([place, hyphens]) => intersection(hyphens, other.hyphens.get(place) ?? ['']).length > 0)
  return a.text === b.text && agrees(a, b) && agrees(b, a)
}

/** In a rewritten phrase single characters agree by chance; a reader sees one change there. */
function joinAcrossChance(edits: Edit[]): Edit[] {
  const joined: Edit[] = []
  for (const edit of edits) {
    const last = joined.at(-1)
    if (last && edit.left.from - last.left.to === 1 && Math.min(editSize(last), editSize(edit)) >= 3) {
      last.left.to = edit.left.to
      last.right.to = edit.right.to
    } else {
      joined.push(edit)
    }
  }
  return joined
}

/**
 * Leaves out what is only set in another way. Of parts that come twice, as in 2021-05-05, another one may have been matched:
 * then two changes are one.
 */
function withoutTypesetting(edits: readonly Edit[]): Edit[] {
  const changed: Edit[] = []
  for (const edit of edits) {
    const last = changed.at(-1)
    if (isTypesetting(edit)) continue
    const both = last && {
      left: { ...last.left, to: edit.left.to },
      right: { ...last.right, to: edit.right.to },
    }
    if (both && isTypesetting(both)) changed.pop()
    else changed.push(edit)
  }
  return changed
}

const IS_IN_WORDS = new RegExp(`^${CHINESE_NUMBER}$`)

/**
 * What tokens are compared by. Those of one number in words differ together: where 千分之三 became 万分之三, "千" and "万"
 * alone would read as a rise.
 */
export function keysOf(tokens: readonly Token[]): string[] {
  const keys = tokens.map(keyOf)
  // a character for each token, and the same for each number
  const signs = keys.map((key) => (IS_IN_WORDS.test(key) ? '一' : key.charAt(0) || ' ')).join('')
  for (const { 0: found, index } of signs.matchAll(/一分(?:之|の(?=一))一?(?:点一)?|一点一/g)) {
    const end = index + found.length
    keys.fill(keys.slice(index, end).join(''), index, end)
  }
  return keys
}

/** A box, a circle or a tick, also by its code in a symbol font. */
const TICK_BOX = /^[□☐☑☒■○●√✓✔\uf020-\uf0ff]$/

/**
 * Makes one key of a box and the option behind it, where both sides have that, but with other boxes: when the tick went from 有
 * to 无, the empty box of the one would pass for that of the other, and 有 for deleted and inserted again.
 */
function joinTicked(sides: string[][]): void {
  const options = sides.flatMap((keys) =>
    keys.flatMap((box, index) => {
      const [before, option] = [keys[index - 1], keys[index + 1]]
      // somebody may tick beside the box: "□√有"
      const isAlone = TICK_BOX.test(box) && !TICK_BOX.test(before) && !TICK_BOX.test(option)
      return isAlone && option ? [{ keys, index, box, option }] : []
    }),
  )
  for (const places of Object.values(groupBy(options, 'option'))) {
    const [own, other] = sides.map((keys) => places.flatMap((place) => (place.keys === keys ? place.box : [])))
    if (own.length !== other.length || isEqual(own, other)) continue
    for (const { keys, index, box, option } of places) keys[index] = box + option
  }
}

export function findEdits(left: readonly Token[], right: readonly Token[]): Edit[] {
  const keys = [keysOf(left), keysOf(right)]
  joinTicked(keys)
  const changes = diffArrays(keys[0], keys[1], { maxEditLength: MOST_EDITS })
  if (!changes) return [{ left: wholeSpan(left), right: wholeSpan(right) }]
  const edits: Edit[] = []
  let [i, j] = [0, 0]
  let open: Edit | undefined
  for (const { added, removed, count } of changes) {
    if (!added && !removed) {
      open = undefined
    } else if (!open) {
      open = { left: { within: left, from: i, to: i }, right: { within: right, from: j, to: j } }
      edits.push(open)
    }
    if (!added) i += count
    if (!removed) j += count
    if (open) [open.left.to, open.right.to] = [i, j]
  }
  return joinAcrossChance(withoutTypesetting(edits))
}

/** The words of a cell up to the first table inside it, from there to the next one, and so on. */
const partAtTables = ({ tokens, tables = [] }: Cell) =>
  // nodes are numbered in the order of the document
  [0, ...tables].map((from, part) => tokens.filter(({ node }) => node && node.id > from && !(node.id > tables[part])))

/** Text that goes to the other side of a table inside its cell has changed, although the words keep their order. */
export function findEditsInCells(left: Cell, right: Cell): Edit[] {
  if (!left.tables?.length || left.tables.length !== right.tables?.length) return findEdits(left.tokens, right.tokens)
  const parts = partAtTables(right)
  return partAtTables(left).flatMap((tokens, part) => findEdits(tokens, parts[part]))
}
