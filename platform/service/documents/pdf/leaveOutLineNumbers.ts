import { arrangeLines, blocksOf } from '@platform/pdf-engine/layout/arrangeLines'
import { boxAround, centerY } from '@platform/pdf-engine/layout/boxes'
import { toLine } from '@platform/pdf-engine/layout/buildLines'
import { isRunningText } from '@platform/pdf-engine/layout/isRunningText'
import { leavesRoom } from '@platform/pdf-engine/layout/leavesRoom'
import type { LayoutLine, PageLayout } from '@platform/pdf-engine/layout/PageLayout'
import {
  cutIntoBands,
  itemsOf,
  median,
  place,
  splitBefore,
  textOf,
  usualSize,
} from '@platform/pdf-engine/layout/whiteSpace'
import { sortBy } from 'lodash-es'
import { FILLER } from '../Token'

/** So many numbers in the margins of a document can tell that they count its lines. */
const FEWEST = 8
/** The share of them that follow the one above as they should. Word doesn't count the rows of tables. */
const REGULAR = 0.8
/** Every fifth line has a number, or each one. The houses of a street may have every other, and two lines each. */
const SELDOM = 5
/** In points: they end below each other. */
const SAME_END = 1

const HAS_FILLER = new RegExp(FILLER)

interface MarginNumber {
  number: number
  /** Where it ends. */
  end: number
  line: LayoutLine
  /** The text beside it, where that was read as one line with it. */
  rest: LayoutLine[]
}

const linesOf = ({ blocks }: PageLayout) => blocks.flatMap(({ lines }) => lines)
const isUpright = ({ direction, isSlanted }: LayoutLine) => direction === 0 && !isSlanted

/** The numbers that stand left of all other text of a page, from the top. */
function findInMargin(page: PageLayout): MarginNumber[] {
  const lines = linesOf(page).filter(isUpright)
  const numbered = lines.flatMap((line): MarginNumber[] => {
    const [first, ...others] = splitBefore(line.chars, ({ text }) => text === ' ')
    const text = first.map((char) => char.text).join('')
    if (!/^\d{1,5}$/.test(text)) return []
    const rest = others.flat().slice(1)
    return [{ number: Number(text), end: boxAround(first)[2], line, rest: rest.length > 0 ? [toLine(rest)] : [] }]
  })
  const own = new Set(numbered.map(({ line }) => line))
  const text = [...lines.filter((line) => !own.has(line)), ...numbered.flatMap(({ rest }) => rest)]
  const margin = Math.min(...text.map(({ box }) => box[0]))
  return sortBy(
    numbered.filter(({ end }) => end < margin),
    ({ line }) => centerY(line.box),
  )
}

/** By how much each number is higher than the one above it, and whether as many lines have room from there. */
function stepsOn(page: PageLayout, numbers: readonly MarginNumber[]) {
  const rows = cutIntoBands(linesOf(page).filter(isUpright).map(place))
  const centers = rows.map(({ box }) => centerY(box))
  const spacing = median(centers.slice(1).map((y, index) => y - centers[index]))
  const rowOf = new Map(rows.flatMap(({ items }, row) => items.map(({ line }) => [line, row])))
  return numbers.slice(1).map(({ number, line }, index) => {
    const [from, to] = [numbers[index].line, line].map((each) => rowOf.get(each) ?? 0)
    const by = number - numbers[index].number
    // a blank line counts, too
    const hasRoom = to - from < by && centers[to] - centers[from] > (by - 0.5) * spacing
    return { by, countsLines: to - from === by || hasRoom }
  })
}

function withoutNumbers(page: PageLayout, numbers: readonly MarginNumber[]): LayoutLine[] {
  const rests = new Map(numbers.map(({ line, rest }) => [line, rest]))
  return linesOf(page).flatMap((line) => rests.get(line) ?? [line])
}

/** Whether the lines of a page go on from one to the next. The entries of a list don't, which may be numbered one by one. */
function isProse(page: PageLayout, numbers: readonly MarginNumber[]): boolean {
  const rows = cutIntoBands(withoutNumbers(page, numbers).filter(isUpright).map(place))
  const items = itemsOf(rows)
  const end = boxAround(rows)[2]
  const goOn = rows.slice(1).filter(({ items: [next] }, index) => {
    const [line, beside] = rows[index].items
    return !beside && !HAS_FILLER.test(textOf(line)) && !leavesRoom(line, next, end)
  })
  return goOn.length > rows.length / 2 && isRunningText([{ items, box: boxAround(items) }], usualSize(items))
}

/** The number of lines from one number to the next, if these count the lines of the pages. */
function findStep(pages: readonly PageLayout[], inMargins: readonly MarginNumber[][]): number | undefined {
  if (inMargins.flat().length < FEWEST) return undefined
  const steps = pages.flatMap((page, index) => stepsOn(page, inMargins[index]))
  const step = median(steps.map(({ by }) => by))
  const regular = steps.filter(({ by, countsLines }) => by === step && countsLines)
  if (!(step > 0) || regular.length < REGULAR * steps.length) return undefined
  const besideProse = inMargins.filter((numbers, index) => numbers.length > 0 && isProse(pages[index], numbers))
  return step >= SELDOM || besideProse.flat().length > inMargins.flat().length / 2 ? step : undefined
}

/**
 * Takes the numbers of its lines out of a document, every one or every fifth: they stand in the margin and count the rows
 * of the text beside them, as the numbers of its paragraphs don't. One that breaks their sequence is text. `stated` is the
 * number of lines from one to the next where that is known.
 */
export function leaveOutLineNumbers<Page extends PageLayout>(pages: Page[], stated?: number): Page[] {
  const found = pages.map(findInMargin)
  const usualEnd = median(found.flat().map(({ end }) => end))
  const inMargins = found.map((own) => own.filter(({ end }) => Math.abs(end - usualEnd) < SAME_END))
  const step = stated ?? findStep(pages, inMargins)
  if (!step) return pages
  let last = 0
  const inSequence = inMargins.map((own) =>
    own.filter(({ number }, index) => {
      const before = last
      last = number
      // each page may begin anew
      const isFirst = index === 0 && number === step
      return isFirst || number - step === before || number + step === own[index + 1]?.number
    }),
  )
  return pages.map((page, index) => {
    const numbers = inSequence[index]
    if (numbers.length === 0) return page
    return { ...page, blocks: blocksOf(arrangeLines(withoutNumbers(page, numbers), page.rules)) }
  })
}
