import { SMALL } from '@platform/pdf-engine/layout/markLooks'
import { DEFAULT_SIZE, type WordRun } from './WordStyles'

/** A figure that is raised by more than this share of its size is an exponent. */
const VISIBLE_SHIFT = 0.1

const sizeOf = ({ format }: WordRun) => format.size ?? DEFAULT_SIZE

/**
 * Marks the exponents and indices that are only stated by their height in the line. Any text may be lifted or lowered, by
 * words or as a whole paragraph: an exponent is smaller than the text before it, or a figure that is joined to it.
 */
export function markShifted(runs: readonly WordRun[]): void {
  const isText = ({ text, format }: WordRun) => text.trim() !== '' && !format.script
  const largest = Math.max(...runs.filter(isText).map(sizeOf))
  let base = runs.find((run) => isText(run) && sizeOf(run) >= SMALL * largest)
  for (const [index, run] of runs.entries()) {
    if (!base || !isText(run)) continue
    const shift = (run.format.position ?? 0) - (base.format.position ?? 0)
    const isJoined = /^[-−]?\p{N}+\s*$/u.test(run.text) && /[\p{L}\p{N}]$/u.test(runs[index - 1]?.text ?? '')
    const mayShift = sizeOf(run) < SMALL * sizeOf(base) || isJoined
    if (mayShift && Math.abs(shift) > VISIBLE_SHIFT * sizeOf(run))
      run.format = { ...run.format, script: shift > 0 ? 'raised' : 'lowered' }
    else base = run
  }
}
