import { ptToPx } from './identification/outlines'

/** One side's document as it is laid out now, in CSS pixels. Every measurement makes a new record. */
export interface DocSize {
  /** From the top of the view to the top of the document. */
  headerHeight: number
  docHeight: number
  /** This and the following only for a PDF. */
  pagesHeight?: readonly number[]
  /** Above the first page and between two pages. */
  pageMargin?: number
  scale?: number
  /** A page that had to be turned upright is shrunk to fit, and so has a scale of its own. */
  pagesScale?: readonly number[]
}

/** How far below the top of the view a place stands while the document is not scrolled. Pages count from 0. */
export function documentPosition(docSize: DocSize, page: number, topPt: number): number {
  const { headerHeight, pagesHeight = [], pageMargin = 0, scale = 1 } = docSize
  let top = headerHeight + pageMargin
  for (let index = 0; index < Math.min(page, pagesHeight.length); index++) top += pagesHeight[index] + pageMargin
  return top + ptToPx(topPt) * (docSize.pagesScale?.[page] ?? scale)
}

/** By how much the pages that lie wholly above a scroll offset, with their gaps, have grown between two measurements. */
export function growthAbove(scrollTop: number, before: DocSize, after: DocSize): number {
  const marginGrowth = (after.pageMargin ?? 0) - (before.pageMargin ?? 0)
  let [top, growth] = [0, 0]
  for (const [page, height] of before.pagesHeight?.entries() ?? []) {
    top += height + (before.pageMargin ?? 0)
    if (top > scrollTop) break
    growth += (after.pagesHeight?.[page] ?? height) - height + marginGrowth
  }
  return growth
}
