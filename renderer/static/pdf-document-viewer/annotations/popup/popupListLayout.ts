import type { PopupPosition } from './PopupPosition'

/** Between two cards, in CSS pixels. */
const annotationMargin = 10

/** The room that the list's navigation bar needs at the top, in CSS pixels. */
export const navHeight = 60

/** A page within the page container, in CSS pixels. */
export interface PagePosition {
  top: number
  height: number
  /** How far the right edge of its row lies beyond that of the current page's row, where the list begins. */
  right: number
}

/** Where a card's annotation is. */
export interface CardSource {
  alignAnnotPageNumber: number
  /** The annotation's top right corner on its page. */
  pagePos: PopupPosition
}

/** Where a card wants to be: beside its annotation. A page that is not shown counts as lying at the top. */
export function getWantedPosition(card: CardSource, pages: readonly PagePosition[]): PopupPosition {
  const page = pages.at(card.alignAnnotPageNumber - 1)
  if (!page) return { top: card.pagePos.top, left: 0 }
  // The annotations of a page out of sight keep the size of an earlier zoom, and must not reach into the next page.
  return { top: page.top + Math.min(card.pagePos.top, page.height), left: page.right }
}

/** Sorts cards down the document; those at one height, from left to right; otherwise they stay as they are. */
export function sortCards<Card extends CardSource>(cards: readonly Card[], pages: readonly PagePosition[]): Card[] {
  return cards
    .map((card) => ({ card, top: getWantedPosition(card, pages).top, onPage: card.pagePos }))
    .sort((a, b) => a.top - b.top || a.onPage.left - b.onPage.left)
    .map(({ card }) => card)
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
