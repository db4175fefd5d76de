import type { ContextPiece, Rect } from './DiffRecord'

/** One side of a unit difference: its text, and its rectangles under keys like "page0" or "0". */
export interface DiffContextSide {
  text: string
  [page: string]: Rect[] | string
}

/** The texts of one difference: `diffs`, or in older results the two lists of pieces. */
export interface DiffContext {
  diffs?: { left: DiffContextSide; right: DiffContextSide }[] | null
  left_context?: ContextPiece[]
  right_context?: ContextPiece[]
}

/** By difference id. */
export type DiffContexts = Record<string, DiffContext>
