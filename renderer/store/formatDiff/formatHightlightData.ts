import { randomUuid } from '../randomUuid'
import type { Rect } from './DiffRecord'

/** One place where a one-to-many comparison found a word that it searched for. */
export interface SearchedWord {
  page: number
  chars: { box: Rect; text?: string }[]
}

export interface SearchedHighlight extends SearchedWord {
  id: string
}

/** The highlights by page. */
export function formatHightlightData(words: readonly SearchedWord[]): Record<number, SearchedHighlight[]> {
  const byPage: Record<number, SearchedHighlight[]> = {}
  for (const { page, chars } of words) {
    byPage[page] ??= []
    byPage[page].push({ id: randomUuid(), page, chars })
  }
  return byPage
}
