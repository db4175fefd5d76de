import type { Token } from './tokenize'

/** The unit in which two documents are aligned: a paragraph, a title, a line of the contents, or a table's row. */
export interface Passage {
  kind: 'paragraph' | 'title' | 'contents' | 'row'
  tokens: Token[]
  /** How many tokens at its start only number it: "第三条", "2.1", "（一）". */
  numbering: number
  /** Of a title; 1 is the top. */
  level?: number
  /** Of a row; `tokens` holds the same tokens in a line. */
  cells?: Token[][]
  /** Of a row: all rows of its table. */
  table?: Passage[]
}

/** Passages that stand for each other. One side is empty where a passage was inserted or deleted. */
export interface Counterparts {
  left: Passage[]
  right: Passage[]
}

export const tokensOf = (passages: readonly Passage[]) => passages.flatMap(({ tokens }) => tokens)
