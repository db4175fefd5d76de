/** [x0, y0, x1, y1] with x0 ≤ x1 and y0 ≤ y1, in any one unit. */
type Box = readonly number[]

/** The box grown by `by` on every side; a negative value shrinks it. */
export function expandBox([x0, y0, x1, y1]: Box, by: number): [number, number, number, number] {
  return [x0 - by, y0 - by, x1 + by, y1 + by]
}

/** Boxes that only touch do not overlap. */
export function checkBoxOverlap(a: Box, b: Box): boolean {
  return Math.max(a[0], b[0]) < Math.min(a[2], b[2]) && Math.max(a[1], b[1]) < Math.min(a[3], b[3])
}
