import type { Side } from '@/session/protocol/DiffRecord'

/** In CSS pixels: what a document's band leaves free at the window's edge, and beside its middle for the strip. */
const BAND_MARGIN = { outer: 10, inner: 50 }

/** How far a document must scroll to the right for an anchor to lie in that side's half of the window. */
export function sidewaysShift(side: Side, anchor: { left: number; right: number }, windowWidth: number): number {
  const { outer, inner } = BAND_MARGIN
  const [from, to] = side === 'left' ? [outer, windowWidth / 2 - inner] : [windowWidth / 2 + inner, windowWidth - outer]
  const isWider = anchor.right - anchor.left > to - from
  return isWider || anchor.left < from ? anchor.left - from : Math.max(anchor.right - to, 0)
}
