/** The public-domain 53-bit string hash of that name, with seed 0. */
export function cyrb53(text: string): number {
  let low = 0xdeadbeef
  let high = 0x41c6ce57
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index)
    // `Math.imul` keeps the low 32 bits exactly, where a plain product could be rounded.
    low = Math.imul(low ^ unit, 2654435761)
    high = Math.imul(high ^ unit, 1597334677)
  }
  // The order counts: `high` is mixed with the new `low`.
  low = avalanche(low, high)
  high = avalanche(high, low)
  // 21 bits above 32 make 53, which a number holds exactly.
  return 2 ** 32 * (high & 0x1fffff) + (low >>> 0)
}

function avalanche(own: number, other: number): number {
  return Math.imul(own ^ (own >>> 16), 2246822507) ^ Math.imul(other ^ (other >>> 13), 3266489909)
}
