import { isUnspaced } from './scripts'
import { cutIntoBands, type Group, itemsOf, joinGroups, type Placed, splitBefore, textOf } from './whiteSpace'

/** Shares of Chinese or Japanese characters: a text has at least the first, and its translation at most the second. */
const UNSPACED = { least: 0.6, most: 0.2 }
// In em.
/** Above a paragraph there is so much more room than between the lines of one. */
const GAP_EXCESS = 0.25
/** The first lines of a paragraph and its translation stand at one height, but for what their fonts make of it. */
const SAME_TOP = 0.4
const SENTENCE_END = /[。！？；：.!?;:][”"’)）]?$/

function shareOfUnspaced({ items }: Group): number {
  const letters = items.flatMap((item) => textOf(item).match(/\p{L}/gu) ?? [])
  return letters.filter(isUnspaced).length / letters.length
}

/** The lines of a column that may begin a paragraph, and those that more room sets off from the one above. */
function findStarts({ items }: Group, em: number) {
  const bands = cutIntoBands(items)
  const gaps = bands.map(({ box }, index) => (index > 0 ? box[1] - bands[index - 1].box[3] : Infinity))
  const leading = Math.min(...gaps)
  const isSetOff = (_: Group, index: number) => index === 0 || gaps[index] > leading + GAP_EXCESS * em
  const endsSentence = (band: Group) => SENTENCE_END.test(textOf(band.items[band.items.length - 1]))
  const setOff = new Set(itemsOf(bands.filter(isSetOff)))
  const possible = bands.filter((band, index) => isSetOff(band, index) || endsSentence(bands[index - 1]))
  return { setOff, possible: new Set(itemsOf(possible)) }
}

function areTranslations(columns: readonly Group[]): boolean {
  if (columns.length !== 2) return false
  const [text, translation] = columns.map(shareOfUnspaced).sort((a, b) => b - a)
  return text >= UNSPACED.least && translation <= UNSPACED.most
}

/**
 * A text and its translation stand side by side, each paragraph at the height of its counterpart. Their lines look like
 * columns that are read one after the other, but are the rows of a table: the cells of each. None for other columns.
 */
export function findTranslatedRows(bands: readonly Group[], columns: readonly Group[], em: number): Group[][] {
  if (!areTranslations(columns)) return []
  const [left, right] = columns.map((column) => findStarts(column, em))
  const isIn = (column: Group, { box }: Placed) => box[0] < column.box[2] && box[2] > column.box[0]
  const rows = splitBefore(bands, ({ items }) => {
    const [a, b] = columns.map((column) => items.find((item) => isIn(column, item)))
    if (!a || !b || Math.abs(a.box[1] - b.box[1]) > SAME_TOP * em) return false
    return left.possible.has(a) && right.possible.has(b) && (left.setOff.has(a) || right.setOff.has(b))
  })
  if (rows.length < 2) return []
  return rows.map(joinGroups).map(({ items, box: [, top, , bottom] }) =>
    columns.map((column) => ({
      items: items.filter((item) => isIn(column, item)),
      box: [column.box[0], top, column.box[2], bottom],
    })),
  )
}
