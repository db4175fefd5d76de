import type { Pdfium } from '../../Pdfium'
import { heightOf, widthOf } from '../boxes'
import type { Box } from '../PageLayout'
import { type Pixels, resize, toShades } from './Pixels'
import { scaleToFit } from './scaleToFit'

/** In pixels: a full screen, or a page that was pasted as a picture, with its smallest type. */
const MAX_PIXELS = 2_000_000
/** Saving with loss keeps the brightness of each pixel, but only rough colours. */
const COLORS_APART = 4

/** In pixels. By less than this a picture is only cut off to fit it to the page's own units. */
export const MIN_CUT = 2

/** What a print shows of a picture, on white, whatever its packing. */
export interface PictureLook {
  /** Of the whole picture, in pixels. */
  width: number
  height: number
  /** What is seen of it. */
  part: Box
  /** What would be seen of it on a larger page. */
  meant: Box
  shades: Pixels
  colors: Pixels
}

/** Takes what each picture of a document looks like, by its hash. One that recurs may come again. */
export interface PictureLooks {
  set(hash: string, look: PictureLook): void
}

/** Reads a bitmap that has four bytes a pixel, the last of them its opacity. */
export function readPixels({ api, heap }: Pdfium, bitmap: number): Pixels {
  const [width, height] = [api.FPDFBitmap_GetWidth(bitmap), api.FPDFBitmap_GetHeight(bitmap)]
  const [start, stride] = [api.FPDFBitmap_GetBuffer(bitmap), api.FPDFBitmap_GetStride(bitmap)]
  const { HEAPU8: bytes } = heap
  const values = new Uint8Array(3 * width * height)
  let to = 0
  for (let y = 0; y < height; y++) {
    for (let from = start + y * stride; from < start + y * stride + 4 * width; from += 4) {
      const opacity = bytes[from + 3] / 255
      for (let color = from; color < from + 3; color++) values[to++] = 255 - opacity * (255 - bytes[color])
    }
  }
  return { width, height, values }
}

export const toRoughColors = (pixels: Pixels, width: number, height: number, part?: Box) =>
  resize(pixels, Math.ceil(width / COLORS_APART), Math.ceil(height / COLORS_APART), part)

/** The part of a picture that some shares of its sides leave, in whole pixels, or all of it if nearly nothing is cut off. */
export function partOf({ width, height }: Pick<Pixels, 'width' | 'height'>, [left, top, right, bottom]: Box): Box {
  const [x, y] = [Math.round(left * width), Math.round(top * height)]
  const part: Box = [x, y, x + Math.round((right - left) * width), y + Math.round((bottom - top) * height)]
  const whole: Box = [0, 0, width, height]
  return areSameParts(part, whole) ? whole : part
}

export const areSameParts = (a: Box, b: Box) => a.every((edge, side) => Math.abs(edge - b[side]) < MIN_CUT)

/** `shown` and `meant` are parts of the picture: shares of its width and height, from the left and the top. */
export function toLook(pixels: Pixels, shown: Box, meant = shown): PictureLook {
  const scale = Math.min(1, scaleToFit(pixels.width, pixels.height, MAX_PIXELS))
  const [width, height] = [Math.ceil(pixels.width * scale), Math.ceil(pixels.height * scale)]
  const part = partOf({ width, height }, shown)
  const own = part.map(
    (edge, side) => (edge * (side % 2 ? pixels.height : pixels.width)) / (side % 2 ? height : width),
  ) as Box
  const size = [widthOf(part), heightOf(part)] as const
  return {
    width,
    height,
    part,
    meant: partOf({ width, height }, meant),
    shades: resize(toShades(pixels), ...size, own),
    colors: toRoughColors(pixels, ...size, own),
  }
}
