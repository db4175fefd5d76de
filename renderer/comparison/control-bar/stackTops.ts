/** Moves each icon down just far enough that it stands `gap` below the one before it, and none above `first`. */
export function stackTops(tops: readonly number[], gap: number, first: number): number[] {
  let free = first
  return tops.map((top) => {
    const placed = Math.max(top, free)
    free = placed + gap
    return placed
  })
}
