import { toPercent } from '../projects/thresholdPercent'

/** Green up to and including the threshold, red above it or without one. `similarity` is in percent. */
export function getSimilarityClass(similarity?: number | null, threshold?: number): 'green' | 'red' | undefined {
  if (typeof similarity !== 'number') return undefined
  return threshold !== undefined && similarity <= toPercent(threshold) ? 'green' : 'red'
}
