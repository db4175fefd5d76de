import type { Token } from './Token'

/** The tokens `from` up to `to` of a passage. Empty where the other side has tokens of its own. */
export interface Span {
  within: readonly Token[]
  from: number
  to: number
}

export const wholeSpan = (within: readonly Token[]): Span => ({ within, from: 0, to: within.length })
export const spanTokens = ({ within, from, to }: Span) => within.slice(from, to)
