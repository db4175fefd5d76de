import { centerX, centerY } from '@platform/pdf-engine/layout/boxes'
import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { sortBy } from 'lodash-es'

// In points.
/** Texts that stand farther apart show how far a diagram is stretched. */
const APART = 50
/** So near to the middle of its shape stands a text that is written there, whatever its font. */
const NEAR = 1.5
/** Of its room. Shadows may take the rest; texts that stand closer, or farther apart, have changed places. */
const [SMALLEST, LARGEST] = [0.8, 1.05]

/** Where a diagram stands on a page: where the point lies that its places count from, and how long a point of it is. */
export interface Origin {
  page: number
  x: number
  y: number
  scale: readonly [number, number]
}

/** Where a box of a diagram stands on the page. */
export function placeOnPage({ x, y, scale }: Omit<Origin, 'page'>, box: Box): Box {
  const [left, top, right, bottom] = box.map((edge, side) => edge * scale[side % 2])
  return [left + x, top + y, right + x, bottom + y]
}

/** A line through the pairs of a stated and a printed place, if they lie on one. */
function fitLine(pairs: readonly (readonly [number, number])[], scale: number) {
  const sorted = sortBy(pairs, 0)
  const [first, last] = [sorted[0], sorted[sorted.length - 1]]
  const distance = last[0] - first[0]
  const slope = distance > APART ? (last[1] - first[1]) / distance : scale
  const start = first[1] - slope * first[0]
  const fits = pairs.every(([stated, printed]) => Math.abs(start + slope * stated - printed) < NEAR)
  return fits && slope > SMALLEST * scale && slope < LARGEST * scale ? { start, slope } : undefined
}

/**
 * Places a diagram that is stretched to its room by the texts that were found in its shapes: the shadows of these take some
 * of that. Gives none where the texts don't stand in the middle of their shapes, as some do that changed places.
 */
export function fitDiagram(origin: Origin, texts: readonly { stated: Box; printed: Box }[]): Origin | undefined {
  const [across, down] = [centerX, centerY].map((center, axis) =>
    fitLine(
      texts.map(({ stated, printed }) => [center(stated), center(printed)] as const),
      origin.scale[axis],
    ),
  )
  return across && down && { ...origin, x: across.start, y: down.start, scale: [across.slope, down.slope] }
}
