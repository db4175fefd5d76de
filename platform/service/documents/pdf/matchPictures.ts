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
import { memoize, sortBy } from 'lodash-es'
import { differenceInFading, differenceOf, findFading, shareColors } from './comparePixels'
import { bandOf, type PackedPixels, packPixels, unpackBand, unpackPixels } from './PackedPixels'

/**
 * Of 255: how much the averages of two by two pixels may differ. Measured on 60 screenshots, photos, stamps and logos:
 * saving with loss changes their brightness by up to 32, and fewer pixels by up to 29, however a program works them out.
 * Another digit in type of 12 pixels makes 69, and 47 where three pixels became two. Where colours are shared as saving
 * does it, little is left to tolerate.
 */
const TOLERANCE = { shades: 36, colors: 34, sharedColors: 16, rough: 16 }
/** In pixels: the least side of what each one stands for in a first look, which tells nearly all pictures apart. */
const ROUGHEST = 8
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
export interface PrintedPicture extends Omit<PictureLook, 'shades' | 'colors'> {
  hash: string
  rough: Pixels
  /** With their pixels, all pictures of a manual would fill the memory. */
  shades: PackedPixels
  colors: PackedPixels
}

/** A power of two, so that a picture is reduced once for prints of many sizes. */
const roughSide = (side: number) => 2 ** Math.floor(Math.log2(Math.max(side / ROUGHEST, 1)))

export function toPrinted(hash: string, { shades, colors, ...look }: PictureLook): PrintedPicture {
  const rough = resize(shades, roughSide(shades.width), roughSide(shades.height), undefined, true)
  return { ...look, hash, rough, shades: packPixels(shades), colors: packPixels(colors) }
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
function findPart(shades: Pixels, shown: Box, { width, height, part, meant }: PrintedPicture): Box | undefined {
  // in this order the whole of a picture is exactly that
  const own = part.map((edge, side) =>
    side % 2 ? (edge * shades.height) / height : (edge * shades.width) / width,
  ) as Box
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

/** Tells by how much pixels differ: `Infinity` where that is more than the limit. */
type Differ = (own: Pixels, printed: Pixels, limit: number) => number

/**
 * The pictures of a print that a reader would take for one of a document, each with how much it differs. Programs store no
 * more pixels than the print needs, so it is compared as they would have stored it.
 */
export function findPrinted(picture: ShownPicture, prints: readonly PrintedPicture[]): Map<string, number> {
  const { pixels, shown, recoloring } = picture
  const shades = toShades(pixels)
  // most prints are compared in the same size
  const reduce = memoize(
    (width: number, height: number, part: Box, isAverage = false) => resize(shades, width, height, part, isAverage),
    (...sizes) => sizes.join(),
  )
  const candidates = prints.flatMap((print) => {
    const part = findPart(shades, shown, print)
    if (!part || !haveSameShape(part, print.part)) return []
    const { rough } = print
    const ownRough = reduce(rough.width, rough.height, part, true)
    const fading = recoloring && findFading(ownRough, rough)
    const differ: Differ = (own, printed, limit) =>
      fading ? differenceInFading(own, printed, limit, fading) : differenceOf(own, printed, limit)
    return differ(ownRough, rough, TOLERANCE.rough) < Infinity ? [{ print, part, differ }] : []
  })

  // pictures of one program differ in the same place, such as a clock or a total
  let telling = 0
  const compare = (own: Pixels, printed: PackedPixels, differ: Differ) => {
    let most = 0
    for (const band of sortBy([...printed.bands.keys()], (band) => band !== telling)) {
      most = Math.max(most, differ(bandOf(own, band), unpackBand(printed, band), TOLERANCE.shades))
      if (most < Infinity) continue
      telling = band
      break
    }
    return most
  }

  const found = new Map<string, number>()
  for (const { print, part, differ } of candidates) {
    const isReduced = widthOf(part) > print.shades.width
    const [width, height] = isReduced
      ? [print.shades.width, print.shades.height]
      : [Math.round(widthOf(part)), Math.round(heightOf(part))]
    const isAsLarge = print.shades.width === width && print.shades.height === height
    const printed = isAsLarge ? print.shades : packPixels(resize(unpackPixels(print.shades), width, height))
    let difference = Infinity
    for (const source of findSources(part, width, height)) {
      // only among several it matters which is closest
      if (difference === Infinity || candidates.length > 1)
        difference = Math.min(difference, compare(reduce(width, height, source), printed, differ))
    }
    if (difference === Infinity) continue
    const areColors = (colors: Pixels, limit: number) =>
      differ(colors, resize(unpackPixels(print.colors), colors.width, colors.height), limit) < Infinity
    const hasSameColors = () =>
      areColors(toRoughColors(pixels, width, height, part), TOLERANCE.colors) ||
      areColors(toRoughColors(shareColors(resize(pixels, width, height, part)), width, height), TOLERANCE.sharedColors)
    if (recoloring === 'tinted' || hasSameColors()) found.set(print.hash, difference)
  }
  return found
}
