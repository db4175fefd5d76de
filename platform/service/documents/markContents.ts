import { splitBefore } from '@platform/pdf-engine/layout/whiteSpace'
import { countBy, maxBy, uniq } from 'lodash-es'
import type { Passage } from './Passage'
import { isFiller, type Token, textOf } from './Token'

/** Passages without a page between two lines of the contents: the name of a part, the first line of a long title. */
const MOST_BETWEEN = 2
/** In words. */
const LONGEST_TITLE = 60
/** In characters: "定义". */
const SHORTEST_TITLE = 2
/** So many titles on so many pages, as a list names them, are no chance: it needs no dots to be the contents. */
const FEWEST = { titles: 5, pages: 3 }

/** A line that ends with a number, which may be its page's. */
interface Entry {
  index: number
  title: string
  page: number
  hasDots: boolean
}

/** An entry with the pages behind the list on which its title comes again. */
interface Placed extends Entry {
  places: number[]
}

const isFound = ({ places }: Placed) => places.length > 0
/** No title stands before the page that has its number. */
const mayStand = ({ page, places }: Placed) => places.some((place) => place >= page)

const wordingOf = (tokens: readonly Token[]) =>
  textOf(tokens.filter((token) => !isFiller(token)))
    .replace(/[^\p{L}\p{N}]/gu, '')
    .toLowerCase()

/** "Scope 3", "Scope......3" or "Scope - 3 -". */
function readEntry({ tokens }: Passage, index: number): Entry[] {
  const end = tokens.length - (/^[-–—]$/.test(tokens.at(-1)?.text ?? '') ? 2 : 1)
  const number = /^-?(\d{1,4})$/.exec(tokens[end]?.text ?? '')?.[1]
  const title = wordingOf(tokens.slice(0, end))
  const hasDots = tokens.some((token) => isFiller(token) && !/^[_-]/.test(token.text))
  return number ? [{ index, title, page: Number(number), hasDots }] : []
}

/** For each title the pages on which passages begin with it, and the last of these on each. */
function findTitles(entries: readonly Entry[], body: readonly Passage[]): Map<string, Map<number, number>> {
  const places = new Map(entries.map(({ title }) => [title, new Map<number, number>()]))
  for (const [index, { tokens }] of body.entries()) {
    const page = (tokens[0].chars[0]?.page ?? 0) + 1
    let text = ''
    for (const token of tokens.slice(0, LONGEST_TITLE)) {
      text += wordingOf([token])
      if (text.length >= SHORTEST_TITLE) places.get(text)?.set(page, index)
    }
  }
  return places
}

/** Whether most of the titles that come again stand on the pages named beside them, wherever the counting of these begins. */
function namesPages(list: readonly Placed[]): boolean {
  const offsets = list.flatMap(({ page, places }) => places.map((place) => ({ page, offset: place - page })))
  const [usual, count = 0] = maxBy(Object.entries(countBy(offsets, 'offset')), ([, own]) => own) ?? []
  const pages = uniq(offsets.flatMap(({ page, offset }) => (offset === Number(usual) ? page : [])))
  return count >= FEWEST.titles && count > list.filter(isFound).length / 2 && pages.length >= FEWEST.pages
}

/** The lines of the contents in a list: those with the right pages, and those with dots if most titles come again. */
function findLines(list: readonly Placed[]): Placed[] {
  const own = namesPages(list) ? list.slice(list.findIndex(isFound), list.findLastIndex(isFound) + 1) : []
  const isListing = list.filter(mayStand).length > list.length / 2
  return isListing ? [...own, ...list.filter(({ hasDots }) => hasDots)] : own
}

function mark(passage: Passage) {
  const { table } = passage
  if (table) table.rows = table.rows.filter((row) => row !== passage)
  Object.assign(passage, { kind: 'contents', numbering: 0, cells: undefined, table: undefined })
}

/**
 * Finds the lines of a table of contents by what they say: that titles which come again behind them stand on pages. The
 * contents can be left out of a comparison, so a price list, which looks much the same, must not pass for them.
 */
export function markContents(body: readonly Passage[], pageCount: number): void {
  const entries = body.flatMap(readEntry).filter(({ page }) => page > 0 && page <= pageCount)
  const lists = splitBefore(entries, ({ index, page }, sofar) => {
    const last = sofar[sofar.length - 1]
    return index - last.index > MOST_BETWEEN + 1 || page < last.page
  }).filter((list) => list.length >= FEWEST.titles || list.filter(({ hasDots }) => hasDots).length > 1)
  const titles = findTitles(lists.flat(), body)

  for (const list of lists) {
    const end = list[list.length - 1].index
    const placed = list.map((entry): Placed => {
      const places = [...(titles.get(entry.title) ?? [])]
      return { ...entry, places: places.flatMap(([page, index]) => (index > end ? page : [])) }
    })
    for (const { index } of findLines(placed)) mark(body[index])
  }
}
