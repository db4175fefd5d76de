import type { Rect } from './DiffRecord'

/** One place where a one-to-many comparison found a word that it searched for. */
export interface SearchedWord {
  page: number
  chars: { box: Rect; text?: string }[]
}
