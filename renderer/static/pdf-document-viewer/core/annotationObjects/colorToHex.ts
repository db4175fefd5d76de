/**
 * `color` is red, green and blue from 0 to 255, optionally followed by an opacity from 0 to 1.
 * `factor` moves the colour toward white: 0 not at all, 1 all the way.
 */
export function colorToHex(color: ArrayLike<number>, factor?: number): string
export function colorToHex(color: ArrayLike<number> | null | undefined, factor?: number): string | null
export function colorToHex(color: ArrayLike<number> | null | undefined, factor = 0): string | null {
  if (!color) return null
  const bytes = Array.from(color, (value, index) =>
    index < 3 ? Math.trunc(factor * (255 - value) + value) : Math.round(value * 255),
  )
  return `#${bytes.map((byte) => byte.toString(16).padStart(2, '0')).join('')}`
}
