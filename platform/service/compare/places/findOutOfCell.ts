import { boxAround, heightOf, sharedBox, toReadingFrame } from '@platform/pdf-engine/layout/boxes'
import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { groupBy, mapValues, partition } from 'lodash-es'
import type { Side } from '@/session/protocol/DiffRecord'
import { keyOf } from '../../documents/Token'
import { findCulprits } from './findMovedCells'
import { type SharedCell, SIDES } from './findSharedCells'
import { heightTo, isBeside, isNextWord, type Place, sideTo } from './Place'

/** In em: a text reaches less far into the next column. */
const OVERLAP = 0.3
/** Of the lower one: the boxes of texts in two rows overlap by less, and those in one row by more, whatever fonts they have. */
const LEAST_LEVEL = 0.15

/**
 * A text of a table: its cell as the Word document states it, its place in the print, and there that of its start and of all
 * its cell's texts.
 */
interface Entry {
  text: SharedCell
  wording: string
  stated: Place
  printed: Place
  start: Place
  whole: Place
}

/** Which document states the cells, where the other one is a print. */
function findSides({ left, right, tokens }: SharedCell): readonly [stated: Side, printed: Side] | undefined {
  if (left.cell && !tokens.right[0].node) return SIDES
  return right.cell && !tokens.left[0].node ? ['right', 'left'] : undefined
}

/** The place of its first character, which tells what it follows: further lines begin at the margin. */
function startOf(text: SharedCell, side: Side): Place {
  const [{ box, line }] = text.tokens[side][0].chars
  return { ...text[side], box: toReadingFrame(box, line.direction) }
}

function toEntries(texts: readonly SharedCell[], [stated, printed]: readonly Side[]): Entry[] {
  const cellOf = ({ [stated]: { page, box }, [printed]: place }: SharedCell) => `${page} ${box[0]} ${place.page}`
  const boxes = mapValues(groupBy(texts, cellOf), (cell) => boxAround(cell.map((text) => text[printed])))
  return texts.map((text) => ({
    text,
    wording: text.tokens.left.map(keyOf).join(' '),
    stated: text[stated],
    printed: text[printed],
    start: startOf(text, printed),
    whole: { ...text[printed], box: boxes[cellOf(text)] },
  }))
}

/**
 * Parts what a page has of a table where its rows no longer stand below each other: in newspaper columns, it goes on further up,
 * on the right of all that it had before.
 */
function partColumns(entries: readonly Entry[]): Entry[][] {
  const placeOf = (texts: readonly Entry[]): Place => ({
    ...texts[0].printed,
    box: boxAround(texts.map(({ printed }) => printed)),
  })
  const rows = Object.values(groupBy(entries, 'stated.page'))
  const isNextColumn = (row: Entry[], before: readonly Entry[][]) =>
    heightTo(placeOf(row), placeOf(before[before.length - 1])) === -1 &&
    sideTo(placeOf(row), placeOf(before.flat())) === 1
  return splitBefore(rows, isNextColumn).map((part) => part.flat())
}

/** Whether two texts of different columns stand side by side as these do. */
function keepSides(a: Entry, b: Entry): boolean {
  const side = sideTo(a.stated, b.stated) ?? 0
  const [first, next] = side < 0 ? [a.printed, b.printed] : [b.printed, a.printed]
  return side === 0 || first.box[2] - next.box[0] < OVERLAP * first.em
}

/** Whether lines draw the cells of two texts below each other. */
const areDrawnApart = ({ printed: a }: Entry, { printed: b }: Entry) =>
  a.frame !== undefined && b.frame !== undefined && !isBeside({ ...a, box: a.frame }, { ...b, box: b.frame })

/** Whether one text has only been pushed down by another one, which came into its place beside the other. */
const isPushed = (a: Entry, b: Entry, part: readonly Entry[]) =>
  part.some(({ printed }) => isBeside(printed, b.printed) && sideTo(printed, a.printed) === 0)

/** The texts of a table that can't be in their cells if one is in its own: columns stand side by side, and rows below each other. */
function clashesOf(own: Entry, part: readonly Entry[]): Entry[] {
  const row = part.filter(({ stated }) => stated.page === own.stated.page && stated.cell !== own.stated.cell)
  const isInRow = row.some(({ whole: { box } }) => {
    const lowest = Math.min(heightOf(box), heightOf(own.whole.box))
    return heightOf(sharedBox(box, own.whole.box)) > LEAST_LEVEL * lowest
  })
  return part.filter((other) => {
    if (!keepSides(own, other)) return true
    const [a, b] = [own.stated, other.stated]
    if (a.cell?.isTall || b.cell?.isTall) return false
    if (a.page !== b.page) return heightTo(own.printed, other.printed) !== heightTo(a, b)
    if (isInRow || !row.includes(other)) return false
    const isSetAlike = a.cell?.height !== undefined && a.cell.height === b.cell?.height
    return areDrawnApart(own, other) || (isSetAlike && !isPushed(own, other, part) && !isPushed(other, own, part))
  })
}

/** Whether a print has a text where a cell of the table with the same text belongs: of equal ones, another was taken for it. */
function isEqualOne({ wording, printed, whole }: Entry, part: readonly Entry[]): boolean {
  const [equal, others] = partition(part, (other) => other.wording === wording)
  return equal.some((other) => clashesOf({ ...other, printed, whole }, others).length === 0)
}

/**
 * The texts that a print has in another cell than the Word document. That states the rows and columns of its tables, so that
 * nothing has to be guessed but which text has moved: one of those in `moved`, or the one that stands in the way of most.
 */
export function findOutOfCell(cells: readonly SharedCell[], moved: ReadonlySet<SharedCell>): SharedCell[] {
  const sides = cells.map(findSides).find(Boolean)
  if (!sides) return []
  const texts = cells.filter((cell) => cell[sides[0]].cell)
  const tables = groupBy(
    toEntries(texts, sides),
    ({ stated, printed: { page, area } }) => `${stated.area} ${page} ${area}`,
  )
  return Object.values(tables)
    .flatMap(partColumns)
    .flatMap((texts) => {
      // what goes on from another text as in a line has no column
      const part = texts.filter((own) => !texts.some((other) => isNextWord(own.start, other.printed)))
      const [known, others] = partition(part, ({ text }) => moved.has(text))
      const entries = new Map(others.map((entry) => [entry.text, entry]))
      const findClashes = (text: SharedCell) => {
        const entry = entries.get(text)
        return entry ? clashesOf(entry, others).map((other) => other.text) : []
      }
      const culprits = new Set(findCulprits([...entries.keys()], findClashes))
      return [
        ...known.filter((entry) => clashesOf(entry, part).length > 0),
        ...others.filter((entry) => culprits.has(entry.text) && !isEqualOne(entry, others)),
      ].map(({ text }) => text)
    })
}
