import { round } from 'lodash-es'

// The server stores a threshold either as a fraction of 1 or, when it is above 1, as a percentage.

/** Rounded, because 0.29 * 100 is 28.999999999999996. */
export function toPercent(threshold: number): number {
  return threshold > 1 ? threshold : round(threshold * 100, 6)
}

export function toFraction(threshold: number): number {
  return threshold > 1 ? threshold / 100 : threshold
}
