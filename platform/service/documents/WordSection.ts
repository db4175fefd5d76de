import type { RunningZone } from './ReadDocument'

/** What each page fills in by itself: its number, how many pages there are, how many its section has, and a title on it. */
export const PAGE_FIELDS = ['PAGE', 'NUMPAGES', 'SECTIONPAGES', 'STYLEREF'] as const
export type PageField = (typeof PAGE_FIELDS)[number]

export interface NamedParagraph {
  /** Its text, cut at its page fields. These have the number or the title that was last stored. */
  pieces: { text: string; field?: PageField }[]
  /** It stands in a text box, and so anywhere. */
  isFloating?: boolean
}

/** A header or a footer as a Word document names it: what stands for each of its passages, in their order. */
export type NamedText = {
  /** The passage's node. None where it has only the page's number, which is not compared. */
  node?: number
  paragraphs: NamedParagraph[]
}[]

/** The headers or the footers of a section. `first` is there only if its first page has one of its own. */
export interface TextsByPage<Text> {
  first?: Text
  odd: Text
  even: Text
}

/** How the pages of a section are counted, and their lines. */
export interface PageCounting {
  /** Anew, from this number. */
  from?: number
  /** Its first page has such a number. A blank page may be counted before it that no print has. */
  startsOn?: 'odd' | 'even'
  /** One of so many lines has its number in the margin. None has unless this is given. */
  lineStep?: number
}

/** A section of a Word document. Which pages it fills, only a print tells. */
export interface WordSection extends Record<RunningZone, TextsByPage<NamedText>> {
  /** Those of the passages of its text. */
  nodes: readonly number[]
  counting: PageCounting
}
