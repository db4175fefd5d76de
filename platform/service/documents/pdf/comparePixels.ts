import { type Pixels, resize, toShades } from '@platform/pdf-engine/layout/whole-page/Pixels'
import { clamp, mean } from 'lodash-es'

/** The least share of its contrast that a pale picture keeps. With less it is as good as gone. */
const MIN_CONTRAST = 0.1
/** Of 255: nobody sees less than this in a pale picture. */
const FAINT = 12

/** The most that a square of two by two pixels differs by. Infinite where that is more than the limit. */
export function differenceOf(a: Pixels, b: Pixels, limit: number): number {
  const channels = a.values.length / (a.width * a.height)
  const row = a.width * channels
  const [right, below] = [a.width > 1 ? channels : 0, a.height > 1 ? row : 0]
  const differenceAt = (at: number) => a.values[at] - b.values[at]
  let most = 0
  for (let from = 0; from < a.values.length - below; from += row) {
    for (let at = from; at < from + row - right; at++) {
      const sum =
        differenceAt(at) + differenceAt(at + right) + differenceAt(at + below) + differenceAt(at + below + right)
      most = Math.max(most, Math.abs(sum))
    }
    if (most > 4 * limit) return Infinity
  }
  return most / 4
}

/**
 * A picture as saving with loss makes it: each pixel keeps its brightness, but two by two share a colour. Where strong
 * colours meet, these come out paler.
 */
export function shareColors(pixels: Pixels): Pixels {
  const { width, height } = pixels
  const shared = resize(resize(pixels, Math.ceil(width / 2), Math.ceil(height / 2)), width, height)
  const [own, others] = [toShades(pixels).values, toShades(shared).values]
  const values = shared.values.map((value, at) => {
    const pixel = Math.floor(at / 3)
    return clamp(value + own[pixel] - others[pixel], 0, 255)
  })
  return { width, height, values }
}

/** How a print changes the brightness of a picture that its document recolours. */
export interface Fading {
  contrast: number
  brightness: number
}

/** The line that leads from the shades of a picture to those in its places in the print. */
export function findFading({ values }: Pixels, printed: Pixels): Fading {
  const [average, printedAverage] = [mean(values), mean(printed.values)]
  let [shared, own] = [0, 0]
  for (let at = 0; at < values.length; at++) {
    shared += (values[at] - average) * (printed.values[at] - printedAverage)
    own += (values[at] - average) ** 2
  }
  const contrast = shared / own
  return { contrast, brightness: printedAverage - contrast * average }
}

/** The same for a picture in a print that has faded it. Where it has less contrast, less of a difference counts. */
export function differenceInFading(
  own: Pixels,
  printed: Pixels,
  limit: number,
  { contrast, brightness }: Fading,
): number {
  if (!(contrast > MIN_CONTRAST)) return Infinity
  const values = Uint8Array.from(own.values, (value) => clamp(contrast * value + brightness, 0, 255))
  const share = Math.min(contrast, 1)
  return differenceOf({ ...own, values }, printed, share * limit + (1 - share) * FAINT)
}
