import { centerX, centerY } from '@platform/pdf-engine/layout/boxes'
import type { LayoutChar, LayoutLine } from '@platform/pdf-engine/layout/PageLayout'
import { lineText } from '@platform/pdf-engine/layout/whiteSpace'
import { inRange, memoize, sortBy } from 'lodash-es'
import { NUMBER, quantityOf } from '../../documents/pdf/pageNumbers'
import type { NamedParagraph, PageField } from '../../documents/WordSection'
import { wordingOf, wordingOfChar } from './wordingOf'

/** What a page may have in place of each field: a number up to the highest, or one of the document's texts. */
export interface PageValues extends Record<Exclude<PageField, 'STYLEREF'>, number> {
  STYLEREF: ReadonlySet<string>
}

/** Stands for the number in a field. No wording has a blank of its own. */
const NUMBER_SIGN = ' '
/** Stands for the title in a field, also where several give its number and its text. */
const TITLE_SIGN = '\t'

/** What a paragraph says, and for each sign of that the field that writes it. */
interface Spelling {
  wording: string
  fields: (PageField | undefined)[]
}

function spell({ pieces }: NamedParagraph): Spelling {
  function spellPiece({ text, field }: NamedParagraph['pieces'][number]) {
    if (field === 'STYLEREF') return TITLE_SIGN
    // a field may write signs around the number: "- 1 -"
    return field ? text.split(NUMBER).map(wordingOf).join(NUMBER_SIGN) : wordingOf(text)
  }
  const signs = pieces
    .flatMap((piece) =>
      spellPiece(piece)
        .split('')
        .map((sign) => ({ sign, field: piece.field })),
    )
    .filter(({ sign }, index, all) => sign !== TITLE_SIGN || all[index - 1]?.sign !== TITLE_SIGN)
  return { wording: signs.map(({ sign }) => sign).join(''), fields: signs.map(({ field }) => field) }
}

/** Figures end at each separator, for a page's number may stand behind another one: "HT-2026，1". */
const NUMBER_OR_CHAR = new RegExp(String.raw`(?<number>[\d０-９]+|${NUMBER.source})|.`, 'gsu')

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

/** How many parts of a line, from the first on, say a title. */
function countTitleParts(parts: readonly { wording: string }[], titles: ReadonlySet<string>): number {
  let said = ''
  const ends = parts.map(({ wording }) => {
    said += wording
    return titles.has(said)
  })
  return ends.lastIndexOf(true) + 1
}

/** A print holds the signs of a symbol font as private codes. Which one it is, the comparison finds out. */
const SYMBOL = /^[\uf020-\uf0ff]$/

function readLine(line: LayoutLine, from: number, { wording, fields }: Spelling, values: PageValues): ReadLine[] {
  const chars: LayoutChar[] = []
  const parts = partsOf(line)
  let [to, at] = [from, 0]
  while (at < parts.length) {
    const [field, part] = [fields[to], parts[at]]
    const isTitle = field === 'STYLEREF'
    const titleLength = isTitle ? countTitleParts(parts.slice(at), values.STYLEREF) : 0
    const isPageNumber =
      field && !isTitle && wording[to] === NUMBER_SIGN && inRange(part.quantity, 1, values[field] + 1)
    const isFilledIn = isPageNumber || titleLength > 0
    const isSaid = wording.startsWith(part.wording, to) || (SYMBOL.test(part.wording) && to < wording.length)
    if (!isFilledIn && !isSaid) return []
    const own = parts.slice(at, at + (titleLength || 1)).flatMap((each) => each.chars)
    chars.push(...(field ? own.map((char) => ({ ...char, text: ' ' })) : own))
    to += isFilledIn ? 1 : part.wording.length
    at += titleLength || 1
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
  values: PageValues,
  last?: LayoutLine,
): ReadLine[] | undefined {
  const spelling = spell(paragraph)
  /** How far each line has been read to. From there the rest is looked for only once, or equal lines would take ages. */
  const tried = new Map(lines.map((line) => [line, new Set<number>()]))

  function readRest(from: number, free: readonly LayoutLine[], before?: LayoutLine): ReadLine[] | undefined {
    if (from === spelling.wording.length) return []
    const behind = before ? free.filter((line) => comesBehind(line, before)) : free
    const next = behind.flatMap((line) => readLine(line, from, spelling, values))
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
