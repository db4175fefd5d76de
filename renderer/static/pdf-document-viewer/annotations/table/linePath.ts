import type { LineDirection } from './tableEvents'

/** A stretch along a line that is not drawn, because a merged cell lies across it. */
export type LineGap = [start: number, end: number]

/** The SVG path data of a table's inner line. The gaps may come in any order and may overlap. */
export function linePath(dir: LineDirection, pos: number, length: number, gaps: readonly LineGap[] = []): string {
  const moveTo = (along: number) => (dir === 'H' ? `M${along} ${pos}` : `M${pos} ${along}`)
  const skips = joinGaps(gaps).map(([start, end]) => `${dir}${start} ${moveTo(end)}`)
  return [moveTo(0), ...skips, `${dir}${length}`].join(' ')
}

function joinGaps(gaps: readonly LineGap[]): LineGap[] {
  const joined: LineGap[] = []
  for (const [start, end] of [...gaps].sort(([a], [b]) => a - b)) {
    const last = joined.at(-1)
    if (last && start <= last[1]) last[1] = Math.max(last[1], end)
    else joined.push([start, end])
  }
  return joined
}
