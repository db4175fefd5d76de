import type { SearchParams } from './searchQuery'

/** Where a list stands. Pages count from 1. */
export interface Pager {
  page: number
  size: number
}

/** The pager of a search that came from the address, which may hold anything. */
export function readPager({ page, size }: SearchParams, defaults: Pager): Pager {
  return { page: Number(page) || defaults.page, size: Number(size) || defaults.size }
}

/** The page to show once one of its `rows` has been removed: the one before, when that was its only row. */
export function pageAfterRemoval(page: number, rows: readonly unknown[]): number {
  return rows.length === 1 && page > 1 ? page - 1 : page
}
