import { centerX, centerY } from '@platform/pdf-engine/layout/boxes'
import type { LayoutChar, LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { lineText } from '@platform/pdf-engine/layout/whiteSpace'
import { inRange, memoize, sortBy } from 'lodash-es'
import { NUMBER, quantityOf } from '../../documents/pdf/pageNumbers'
import type { NamedParagraph, PageField } from '../../documents/WordSection'
import { wordingOf, wordingOfChar } from './wordingOf'

/** The highest number that a page may have in place of each field. */
export type HighestNumbers = Record<PageField, number>

/** Stands for the number in a field. No wording has a blank of its own. */
const NUMBER_SIGN = ' '

/** What a paragraph says, and for each sign of that the field that writes it. */
interface Spelling {
  wording: string
  fields: (PageField | undefined)[]
}

function spell({ pieces }: NamedParagraph): Spelling {
  const spelled = pieces.map(({ text, field }) => {
    // a field may write signs around the number: "- 1 -"
    const wording = field ? text.split(NUMBER).map(wordingOf).join(NUMBER_SIGN) : wordingOf(text)
    return { wording, fields: Array<PageField | undefined>(wording.length).fill(field) }
  })
  return { wording: spelled.map((own) => own.wording).join(''), fields: spelled.flatMap((own) => own.fields) }
}

const NUMBER_OR_CHAR = new RegExp(`(?<number>${NUMBER.source})|.`, 'gsu')

/** The numbers of a line, and its other characters one by one. Kept with the line, since many texts are looked for in it. */
const partsOf = memoize((line: LayoutLine) => {
  let reached = 0
  return [...lineText(line).matchAll(NUMBER_OR_CHAR)].map(({ 0: text, groups }) => {
    const start = reached
    reached += [...text].length
    const chars = line.chars.slice(start, reached)
    const quantity = groups?.number ? quantityOf(groups.number) : Number.NaN
    return { chars, wording: chars.map(wordingOfChar).join(''), quantity }
  })
})
partsOf.cache = new WeakMap()

/** A line that says a part of a paragraph. */
interface ReadLine {
  line: LayoutLine
  /** With blanks in place of the page's own numbers. */
  blanked: LayoutLine
  /** How far it goes in the paragraph's wording. */
  to: number
}

function readLine(line: LayoutLine, from: number, { wording, fields }: Spelling, highest: HighestNumbers): ReadLine[] {
  const chars: LayoutChar[] = []
  let to = from
  for (const part of partsOf(line)) {
    const field = fields[to]
    const isPageNumber = field && wording[to] === NUMBER_SIGN && inRange(part.quantity, 1, highest[field] + 1)
    if (!isPageNumber && !wording.startsWith(part.wording, to)) return []
    to += isPageNumber ? 1 : part.wording.length
    chars.push(...(field ? part.chars.map((char) => ({ ...char, text: ' ' })) : part.chars))
  }
  return to > from ? [{ line, blanked: { ...line, chars }, to }] : []
}

/** Whether a line may be read after another: it stands on the right of that, or below. */
const comesBehind = ({ box }: LayoutLine, last: LayoutLine) => centerX(box) > last.box[2] || centerY(box) > last.box[3]

const distanceBetween = ({ box }: LayoutLine, last: LayoutLine) =>
  Math.hypot(box[0] - last.box[0], box[1] - last.box[3])

/**
 * Finds the lines that say just this paragraph, one after the other, behind the line `last`. Where several say the next
 * words, the nearest goes on.
 */
export function readParagraph(
  paragraph: NamedParagraph,
  lines: readonly LayoutLine[],
  highest: HighestNumbers,
  last?: LayoutLine,
): ReadLine[] | undefined {
  const spelling = spell(paragraph)
  /** How far each line has been read to. From there the rest is looked for only once, or equal lines would take ages. */
  const tried = new Map(lines.map((line) => [line, new Set<number>()]))

  function readRest(from: number, free: readonly LayoutLine[], before?: LayoutLine): ReadLine[] | undefined {
    if (from === spelling.wording.length) return []
    const behind = before ? free.filter((line) => comesBehind(line, before)) : free
    const next = behind.flatMap((line) => readLine(line, from, spelling, highest))
    for (const read of before ? sortBy(next, ({ line }) => distanceBetween(line, before)) : next) {
      const ends = tried.get(read.line)
      if (ends?.has(read.to)) continue
      ends?.add(read.to)
      const others = free.filter((line) => line !== read.line)
      const rest = readRest(read.to, others, read.line)
      if (rest) return [read, ...rest]
    }
  }

  return readRest(0, lines, last)
}
