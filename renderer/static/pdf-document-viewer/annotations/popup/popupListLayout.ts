import type { PopupPosition } from './PopupPosition'

/** Between two cards, in CSS pixels. */
const annotationMargin = 10

/** A card's width with the air beside it, in CSS pixels. */
const cardWidth = 270

/** The room that the list's navigation bar needs at the top, in CSS pixels. */
export const navHeight = 60

/** A page within the page container, in CSS pixels. */
export interface PagePosition {
  top: number
  height: number
  /** How far the right edge of its row lies beyond that of the current page's row, where the list begins. */
  right: number
}

/** Where a viewer's pages stand. */
export interface PageLayout {
  /** By page index. A view of single pages has only those that it shows. */
  positions: readonly PagePosition[]
  /** Counts the rows down the document, those too that a view of single pages doesn't show. */
  rowOf(pageNumber: number): number
  /** The rows stand side by side. */
  scrollsSideways: boolean
}

/** Where a card's annotation is. */
export interface CardSource {
  alignAnnotPageNumber: number
  /** The annotation's top right corner on its page. */
  pagePos: PopupPosition
}

/** Where a card wants to be: beside its annotation. A page that is not shown counts as lying at the top. */
export function getWantedPosition(card: CardSource, { positions }: PageLayout): PopupPosition {
  const page = positions.at(card.alignAnnotPageNumber - 1)
  if (!page) return { top: card.pagePos.top, left: 0 }
  // The annotations of a page out of sight keep the size of an earlier zoom, and must not reach into the next page.
  return { top: page.top + Math.min(card.pagePos.top, page.height), left: page.right }
}

/** What the order of the cards depends on. */
export interface CardPlace extends CardSource {
  /** How far its annotation begins below the middle of the page. The middles of pages side by side are level. */
  belowMiddle: number
}

/**
 * Sorts cards by their rows of pages, down each row, and those at one height from left to right. Whether a row is shown
 * makes no difference: the step to a card may bring its row into sight, and must not change the order.
 */
export function sortCards<Card extends CardPlace>(cards: readonly Card[], { rowOf }: Pick<PageLayout, 'rowOf'>) {
  return cards
    .map((card) => ({ card, row: rowOf(card.alignAnnotPageNumber), height: card.belowMiddle, left: card.pagePos.left }))
    .sort((a, b) => a.row - b.row || a.height - b.height || a.left - b.left)
    .map(({ card }) => card)
}

/** Parts sorted cards into those that could cover each other: in a row of pages, only the cards of narrow ones can. */
export function splitColumns<Card extends CardSource>(cards: readonly Card[], pages: PageLayout): Card[][] {
  if (!pages.scrollsSideways) return [[...cards]]
  const columns: Card[][] = []
  let lastLeft = Number.NEGATIVE_INFINITY
  for (const card of cards) {
    const { left } = getWantedPosition(card, pages)
    if (left - lastLeft < cardWidth) columns.at(-1)?.push(card)
    else columns.push([card])
    lastLeft = left
  }
  return columns
}

/** The card that the others make room for: the open one or, of the pages that are shown, the first. */
export function findAnchor(cards: readonly (CardSource & { focus: boolean })[], { positions }: PageLayout): number {
  const open = cards.findIndex(({ focus }) => focus)
  if (open >= 0) return open
  return Math.max(
    0,
    cards.findIndex(({ alignAnnotPageNumber }) => positions.at(alignAnnotPageNumber - 1)),
  )
}

/**
 * The tops at which sorted cards stand as near to their wanted `top` as they can without covering each other. The
 * card at `anchor` gets its wish; those before it give way upward, even beyond the top of the list.
 */
export function stackCards(cards: readonly { top: number; height: number }[], anchor: number): number[] {
  let free = Number.NEGATIVE_INFINITY
  const tops = cards.map(({ top, height }, index) => {
    const placed = Math.max(top, index === anchor ? navHeight : free)
    free = placed + height + annotationMargin
    return placed
  })
  for (let index = anchor - 1; index >= 0; index--) {
    tops[index] = Math.min(tops[index], tops[index + 1] - annotationMargin - cards[index].height)
  }
  return tops
}
