import { getBoundingRect, isAdjacentOnLine, isSameLine, type Rect } from './geometry'

/** Gives all rects of a line the line's top and bottom. `transform` may regroup the rects of each line. */
export function alignRectsToLines(
  rects: readonly Rect[],
  tolerance = 3,
  transform: (line: Rect[]) => Rect[] = (line) => line,
): Rect[] {
  return splitIntoRuns(rects, (prev, next) => isSameLine(prev, next, tolerance)).flatMap((line) => {
    const top = Math.min(...line.map((rect) => rect[1]))
    const bottom = Math.max(...line.map((rect) => rect[3]))
    return transform(line).map(([x1, , x2]): Rect => [x1, top, x2, bottom])
  })
}

/** Joins the rects of neighbouring characters into the rects that highlight them. */
export function charRectsToLineRects(rects: readonly Rect[], gap = 7, tolerance = 3, minWidth = 1.9): Rect[] {
  const runs = splitIntoRuns(rects, (prev, next) => isAdjacentOnLine(prev, next, gap, tolerance))
  return alignRectsToLines(runs.map(getBoundingRect)).filter(([x1, , x2]) => x2 - x1 >= minWidth)
}

function splitIntoRuns(rects: readonly Rect[], continues: (prev: Rect, next: Rect) => boolean): Rect[][] {
  const runs: Rect[][] = []
  for (const rect of rects) {
    const run = runs.at(-1)
    const prev = run?.at(-1)
    if (run && prev && continues(prev, rect)) run.push(rect)
    else runs.push([rect])
  }
  return runs
}
