import type { Direction, LayoutLine } from './PageLayout'

const DIRECTIONS: readonly Direction[] = [0, 1, 2, 3]

/** The direction in which most characters run. */
export function usualDirection(lines: readonly LayoutLine[]): Direction {
  const counts = [0, 0, 0, 0]
  for (const { direction, chars } of lines) counts[direction] += chars.length
  return DIRECTIONS.reduce((usual, direction) => (counts[direction] > counts[usual] ? direction : usual))
}
