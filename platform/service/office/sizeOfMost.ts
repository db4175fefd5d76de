import { maxBy } from 'lodash-es'
import type { Run } from './OfficeDocument'

/** The size in which most of the text is set, in half-points. */
export function sizeOfMost(runs: readonly Run[]): number | undefined {
  const lengths = new Map<number, number>()
  for (const { text, format } of runs) {
    if (format.size) lengths.set(format.size, (lengths.get(format.size) ?? 0) + text.length)
  }
  return maxBy([...lengths], ([, length]) => length)?.[0]
}
