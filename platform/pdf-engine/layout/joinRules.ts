import { heightOf, widthOf } from './boxes'
import type { Box } from './PageLayout'
import { splitBefore } from './whiteSpace'

/** In points: the two edges of a thick border, and the borders of two cells that each have their own, are one line. */
export const RULE_TOLERANCE = 3.5
/** In points: between the ends of the borders of such cells. */
const MAX_GAP = 2

/** A straight line at the height (or the distance from the left) `at`, which runs from `from` to `to`. */
export interface Stroke {
  at: number
  from: number
  to: number
}

export interface Strokes {
  /** From the top down. */
  level: Stroke[]
  /** From the left. */
  upright: Stroke[]
}

/** Programs draw a table's lines in pieces, one for each side of each cell. This gives the lines that a reader sees. */
export function joinRules(rules: readonly Box[]): Strokes {
  const level = rules.filter((rule) => widthOf(rule) > heightOf(rule))
  const upright = rules.filter((rule) => widthOf(rule) <= heightOf(rule))
  return {
    level: join(level.map(([from, at, to]) => ({ at, from, to }))),
    upright: join(upright.map(([at, from, , to]) => ({ at, from, to }))),
  }
}

function join(pieces: Stroke[]): Stroke[] {
  const inLine = splitBefore(
    pieces.sort((a, b) => a.at - b.at),
    ({ at }, [first]) => at - first.at > RULE_TOLERANCE,
  )
  return inLine.flatMap((line) => {
    const [{ at }] = line
    const strokes: Stroke[] = []
    for (const { from, to } of line.sort((a, b) => a.from - b.from)) {
      const last = strokes.at(-1)
      if (last && from - last.to <= MAX_GAP) last.to = Math.max(last.to, to)
      else strokes.push({ at, from, to })
    }
    return strokes
  })
}
