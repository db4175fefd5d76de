import type { Box } from '../PageLayout'
import { MAX_GAP_BETWEEN_RUNS, NARROWEST_GUTTER } from '../whiteSpace'
import { fillIn, fillsGaps } from './fillBlanks'
import { append, isBorderBetween, lastOf, MAX_OVERLAP, type Run, sharesBaseline } from './Run'

/** Whether a run begins within a line rather than at its end. */
function beginsWithin(run: Run, line: Run): boolean {
  const em = Math.min(lastOf(line).fontSize, run.glyphs[0].fontSize)
  return line.box[2] - run.box[0] >= MAX_OVERLAP * em
}

/** Sweeps from left to right; a line is a candidate for as long as the sweep has not left its end behind. */
export function joinRuns(runs: Run[], borders: readonly Box[]): Run[] {
  const lines: Run[] = []
  let open: Run[] = []
  for (const run of runs.sort((a, b) => a.box[0] - b.box[0])) {
    const [first] = run.glyphs
    open = open.filter((line) => run.box[0] - line.box[2] < MAX_GAP_BETWEEN_RUNS * lastOf(line).fontSize)
    const line = open.find((candidate) => {
      const em = Math.min(lastOf(candidate).fontSize, first.fontSize)
      const isApart = run.box[0] - candidate.box[2] > NARROWEST_GUTTER * em
      return (
        sharesBaseline(lastOf(candidate), first, isApart) &&
        (beginsWithin(run, candidate)
          ? fillsGaps(run, candidate)
          : !isBorderBetween(candidate.box, run.box, em, borders))
      )
    })
    if (line && beginsWithin(run, line)) {
      fillIn(line, run)
    } else if (line) {
      // What PDFium had before this piece belonged to another neighbour.
      run.glyphs[0] = { ...first, preceding: 'inferredBreak' }
      append(line, run)
    } else {
      lines.push(run)
      open.push(run)
    }
  }
  return lines
}
