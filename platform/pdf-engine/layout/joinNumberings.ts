import { AFTER_NUMBER, BULLETS, CHINESE_ORDINAL, NAMED_CLAUSE } from '../text/clauseSigns'
import { boxAfter, centerY, heightOf } from './boxes'
import { toLine } from './buildLines'
import type { LayoutChar } from './PageLayout'
import { type Placed, place, textOf } from './whiteSpace'

/** In em: the widest hanging indent, less its number. */
const MAX_GAP = 6
const LONGEST_NUMBERING = 12

const ORDINAL = String.raw`(\d{1,3}|${CHINESE_ORDINAL}|[a-zA-Z]|[ivx]+|[IVX]+)`
const NUMBER = String.raw`(${NAMED_CLAUSE}|(Article|Section) \d+\.?|[(（]?${ORDINAL}${AFTER_NUMBER}|\d{1,3}(\.\d{1,2})*\.?|[${BULLETS}◦▪\uf000-\uf0ff])`
const NUMBERING = new RegExp(`^${NUMBER}$`)
/** A number of two decimals may as well be an amount in a table, and a whole one a count. */
const DECIMAL = /^\d+\.\d\d$/
const INTEGER = /^\d+$/
const NUMBER_AND_WORD = new RegExp(String.raw`^(?!\d+(\.\d\d)? )${NUMBER} (?=\S*\p{L})`, 'u')

export const isNumbering = (item: Placed) =>
  !item.table && item.line.chars.length <= LONGEST_NUMBERING && NUMBERING.test(textOf(item))

/** Where the text of a line begins: behind its number, if that stands close before it and can't be a count or an amount. */
export const textStart = (item: Placed) => NUMBER_AND_WORD.exec(textOf(item))?.[0].length ?? 0

/** Joins a number that hangs before a paragraph to its first line. Left alone, the numbers would form a column. */
export function joinNumberings(items: readonly Placed[]): Placed[] {
  const remaining = new Set(items)
  for (const item of items) {
    if (!isNumbering(item) || !remaining.has(item)) continue
    const text = textOf(item)
    const row = [...remaining]
      .filter(({ box }) => Math.abs(centerY(box) - centerY(item.box)) < heightOf(item.box) / 3)
      .sort((a, b) => a.box[0] - b.box[0])
    const next = row[row.indexOf(item) + 1]
    if (!next || next.table || !/\p{L}/u.test(textOf(next))) continue
    const gap = next.box[0] - item.box[2]
    const isDoubtful = (DECIMAL.test(text) && row[0] !== item) || (INTEGER.test(text) && row.length > 2)
    if (gap < 0 || gap > MAX_GAP * next.line.fontSize || isDoubtful) continue

    const { box, fontSize, direction } = item.line.chars[item.line.chars.length - 1]
    const space: LayoutChar = { text: ' ', box: boxAfter(box, direction, 0, gap), fontSize, direction, source: -1 }
    remaining.delete(item)
    remaining.delete(next)
    remaining.add(place(toLine([...item.line.chars, space, ...next.line.chars])))
  }
  return [...remaining]
}
