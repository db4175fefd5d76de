import type { Box } from '../PageLayout'

/** A picture's pixels, row by row: a byte for how bright each is, or three for its blue, green and red. */
export interface Pixels {
  width: number
  height: number
  values: Uint8Array
}

export function toShades({ width, height, values }: Pixels): Pixels {
  const shades = new Uint8Array(width * height)
  for (let at = 0, from = 0; at < shades.length; at++, from += 3)
    shades[at] = 0.11 * values[from] + 0.59 * values[from + 1] + 0.3 * values[from + 2] + 0.5
  return { width, height, values: shades }
}

/** For each pixel of a row the places of the old ones that it is made of, with their weights. */
interface Mixture {
  firsts: Int32Array
  /** As many for each pixel. */
  weights: Float32Array
  reach: number
}

/** The bicubic curve, two pixels to either side. */
function weightAt(distance: number): number {
  const x = Math.abs(distance)
  if (x < 1) return (1.5 * x - 2.5) * x * x + 1
  return x < 2 ? ((-0.5 * x + 2.5) * x - 4) * x + 2 : 0
}

/** Each old pixel counts as far as it lies in the new one. */
const coverageAt = (distance: number, stretch: number) =>
  Math.min(Math.max((stretch + 1) / 2 - Math.abs(distance), 0), 1)

function mix(size: number, from: number, to: number, length: number, isAverage: boolean): Mixture {
  const step = (to - from) / length
  // with fewer pixels than before each of them counts
  const stretch = Math.max(1, step)
  const [start, end] = [Math.max(Math.floor(from), 0), Math.min(Math.ceil(to), size)]
  const breadth = isAverage ? stretch + 1 : 4 * stretch
  const reach = Math.min(Math.ceil(breadth) + 1, end - start)
  const firsts = new Int32Array(length)
  const weights = new Float32Array(length * reach)
  for (let at = 0; at < length; at++) {
    const center = from + (at + 0.5) * step
    const first = Math.min(Math.max(Math.floor(center - breadth / 2), start), end - reach)
    const own = weights.subarray(at * reach, (at + 1) * reach)
    let sum = 0
    for (let tap = 0; tap < reach; tap++) {
      const distance = first + tap + 0.5 - center
      own[tap] = isAverage ? coverageAt(distance, stretch) : weightAt(distance / stretch)
      sum += own[tap]
    }
    for (let tap = 0; tap < reach; tap++) own[tap] /= sum
    firsts[at] = first
  }
  return { firsts, weights, reach }
}

/**
 * A part of a picture in another size, as programs make it that print no more pixels than can be seen. An average is not
 * as sharp, but is made faster.
 */
export function resize(
  pixels: Pixels,
  width: number,
  height: number,
  part: Readonly<Box> = [0, 0, pixels.width, pixels.height],
  isAverage = false,
): Pixels {
  const [left, top, right, bottom] = part
  const isWhole = left === 0 && top === 0 && right === pixels.width && bottom === pixels.height
  if (isWhole && pixels.width === width && pixels.height === height) return pixels
  const channels = pixels.values.length / (pixels.width * pixels.height)
  const [columns, rows] = [
    mix(pixels.width, left, right, width, isAverage),
    mix(pixels.height, top, bottom, height, isAverage),
  ]
  const values = new Uint8ClampedArray(width * height * channels)
  const mixed = new Float32Array(pixels.width * channels)
  let to = 0
  for (let y = 0; y < height; y++) {
    mixed.fill(0)
    for (let tap = 0; tap < rows.reach; tap++) {
      const weight = rows.weights[y * rows.reach + tap]
      if (weight === 0) continue
      const from = (rows.firsts[y] + tap) * mixed.length
      for (let at = 0; at < mixed.length; at++) mixed[at] += weight * pixels.values[from + at]
    }
    for (let x = 0; x < width; x++) {
      for (let channel = 0; channel < channels; channel++) {
        let [sum, from] = [0, columns.firsts[x] * channels + channel]
        for (let tap = x * columns.reach; tap < (x + 1) * columns.reach; tap++, from += channels)
          sum += columns.weights[tap] * mixed[from]
        values[to++] = sum
      }
    }
  }
  return { width, height, values: new Uint8Array(values.buffer) }
}
