import type { DiffId } from '@/session/protocol/DiffRecord'

/** Keeps letters, digits and blanks. */
export function removePunctuation(text: string): string {
  return text.replace(/[^\p{L}\p{N}\p{Z}]/gu, '')
}

/** The ids of the points that say the same as `point`, punctuation aside. Its own is among them. */
export function getSameTextDiffIds<Point extends { id: DiffId }>(
  points: readonly Point[],
  point: Point,
  textOf: (point: Point) => string,
): DiffId[] {
  const text = removePunctuation(textOf(point))
  return points.filter((other) => removePunctuation(textOf(other)) === text).map(({ id }) => id)
}
