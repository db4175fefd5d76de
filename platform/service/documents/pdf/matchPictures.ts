import { boxAround, heightOf, widthOf } from '@platform/pdf-engine/layout/boxes'
import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import {
  areSameParts,
  MIN_CUT,
  type PictureLook,
  partOf,
  toRoughColors,
} from '@platform/pdf-engine/layout/whole-page/PictureLook'
import { type Pixels, resize, toShades } from '@platform/pdf-engine/layout/whole-page/Pixels'
import { memoize } from 'lodash-es'
import { differenceInFading, differenceOf, findFading } from './comparePixels'

/**
 * Of 255: how much the averages of two by two pixels may differ. Measured on 60 screenshots, photos, stamps and logos:
 * saving with loss changes their brightness by up to 32, and fewer pixels by up to 29, however a program works them out.
 * Another digit in type of 12 pixels makes 69, and 47 where three pixels became two.
 */
const TOLERANCE = { shades: 36, colors: 34, rough: 16 }
/** In pixels, for a first look: what differs in so few of them differs anyway. Each stands for no fewer than `ROUGHEST`. */
const [ROUGH, ROUGHEST] = [32, 8]
/** Of 255: the least brightness of blank paper, saved with loss. */
const BLANK = 230
/** A picture's file, and how its document shows it. */
export interface ShownPicture {
  pixels: Pixels
  /** The part that is seen: shares of the width and the height, from the left and the top. */
  shown: Box
  recoloring?: 'tinted' | 'faded'
}

/** A picture in a print. */
export interface PrintedPicture {
  hash: string
  look: PictureLook
  rough: Pixels
}

export function toPrinted(hash: string, look: PictureLook): PrintedPicture {
  const { shades } = look
  const [width, height] = [shades.width, shades.height].map((side) => Math.min(ROUGH, Math.ceil(side / ROUGHEST)))
  return { hash, look, rough: resize(shades, width, height) }
}

/** Whether they have the same proportions, as far as whole pixels can tell. */
function haveSameShape(a: Box, b: Box): boolean {
  const [small, large] = widthOf(a) < widthOf(b) ? [a, b] : [b, a]
  return Math.abs((heightOf(large) * widthOf(small)) / widthOf(large) - heightOf(small)) <= 1 + 0.01 * heightOf(small)
}

/** Whether one part of a picture lies in another, and there is nothing to be seen between them. */
function isBlankAround({ width, values }: Pixels, inner: Box, outer: Box): boolean {
  if (!areSameParts(boxAround([{ box: inner }, { box: outer }]), outer)) return false
  const [left, top, right, bottom] = inner.map((edge, side) => edge + (side < 2 ? -MIN_CUT : MIN_CUT))
  for (let y = outer[1]; y < outer[3]; y++) {
    for (let x = outer[0]; x < outer[2]; x++) {
      const isInside = x >= left && x < right && y >= top && y < bottom
      if (!isInside && values[y * width + x] < BLANK) return false
    }
  }
  return true
}

/** What a print shows of a picture, in pixels of its file. Nothing where a reader sees another part than in the document. */
function findPart(shades: Pixels, shown: Box, { width, height, part, meant }: PictureLook): Box | undefined {
  const [x, y] = [shades.width / width, shades.height / height]
  const own: Box = [part[0] * x, part[1] * y, part[2] * x, part[3] * y]
  if (areSameParts(partOf({ width, height }, shown), meant)) return own
  const wanted = partOf(shades, shown)
  // some programs only store what is seen
  if (areSameParts(part, [0, 0, width, height])) return wanted
  // or they leave out the blank edge that the text flows around
  return isBlankAround(shades, own, wanted) ? own : undefined
}

/**
 * The parts that a program may have made a picture with fewer pixels of: some lay the centres of the first pixels upon each
 * other, others their corners.
 */
function findSources(part: Box, width: number, height: number): Box[] {
  const [x, y] = [(1 - widthOf(part) / width) / 2, (1 - heightOf(part) / height) / 2]
  return x < 0 ? [[part[0] + x, part[1] + y, part[2] + x, part[3] + y], part] : [part]
}

/**
 * The pictures of a print that a reader would take for one of a document, each with how much it differs. Programs store no
 * more pixels than the print needs, so it is compared as they would have stored it.
 */
export function findPrinted(picture: ShownPicture, prints: readonly PrintedPicture[]): Map<string, number> {
  const { pixels, shown, recoloring } = picture
  const shades = toShades(pixels)
  // most prints are compared in the same size
  const reduce = memoize(
    (width: number, height: number, part: Box) => resize(shades, width, height, part),
    (...sizes) => sizes.join(),
  )
  const found = new Map<string, number>()
  for (const { hash, look, rough } of prints) {
    const part = findPart(shades, shown, look)
    if (!part || !haveSameShape(part, look.part)) continue
    const ownRough = reduce(rough.width, rough.height, part)
    const fading = recoloring && findFading(ownRough, rough)
    const differ = (own: Pixels, printed: Pixels, limit: number) =>
      fading ? differenceInFading(own, printed, limit, fading) : differenceOf(own, printed, limit)
    if (differ(ownRough, rough, TOLERANCE.rough) === Infinity) continue

    const isReduced = widthOf(part) > look.shades.width
    const [width, height] = isReduced
      ? [look.shades.width, look.shades.height]
      : [Math.round(widthOf(part)), Math.round(heightOf(part))]
    const printed = resize(look.shades, width, height)
    const differences = findSources(part, width, height).map((source) =>
      differ(reduce(width, height, source), printed, TOLERANCE.shades),
    )
    const difference = Math.min(...differences)
    if (difference === Infinity) continue
    const colors = toRoughColors(pixels, width, height, part)
    const hasSameColors = () =>
      differ(colors, resize(look.colors, colors.width, colors.height), TOLERANCE.colors) < Infinity
    if (recoloring === 'tinted' || hasSameColors()) found.set(hash, difference)
  }
  return found
}
