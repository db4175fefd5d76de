/*
 * Groups searched words by page, keeping their order within a page, and gives each a fresh id, so
 * formatting the same words again yields different ids.
 */
import { randomUuid } from '@/base/values/randomUuid'
import type { SearchedWord } from '@/session/protocol/SearchedWord'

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
