import type { Pdfium } from '../../Pdfium'
import { scaleToFit } from './scaleToFit'

/** In pixels: enough to read the smallest type on a page that was pasted as a picture. */
const MAX_PIXELS = 500_000

/** So many of one document are kept, which take up to 150 MB. */
export const MOST_LOOKS = 100

/** What a picture shows, whatever its resolution and packing: on white, in at most half of its own resolution. */
export interface PictureLook {
  width: number
  height: number
  /** Blue, green and red of each pixel, row by row. */
  colors: Uint8Array
}

/** Reads the look of a bitmap that has four bytes a pixel, the last of them its opacity. */
export function readLook({ api, heap }: Pdfium, bitmap: number): PictureLook {
  const [width, height] = [api.FPDFBitmap_GetWidth(bitmap), api.FPDFBitmap_GetHeight(bitmap)]
  const [start, stride] = [api.FPDFBitmap_GetBuffer(bitmap), api.FPDFBitmap_GetStride(bitmap)]
  const { HEAPU8: bytes } = heap
  const colors = new Uint8Array(3 * width * height)
  let to = 0
  for (let y = 0; y < height; y++) {
    for (let from = start + y * stride; from < start + y * stride + 4 * width; from += 4) {
      const opacity = bytes[from + 3] / 255
      for (let color = from; color < from + 3; color++) colors[to++] = 255 - opacity * (255 - bytes[color])
    }
  }
  const scale = Math.min(0.5, scaleToFit(width, height, MAX_PIXELS))
  return shrink({ width, height, colors }, Math.ceil(width * scale), Math.ceil(height * scale))
}

/** The same with fewer pixels, each the average of those in its place. */
export function shrink({ width, height, colors }: PictureLook, toWidth: number, toHeight: number): PictureLook {
  if (toWidth === width && toHeight === height) return { width, height, colors }
  const shrunk = new Uint8Array(3 * toWidth * toHeight)
  const [stepX, stepY] = [width / toWidth, height / toHeight]
  for (let y = 0; y < toHeight; y++) {
    const [top, bottom] = [y * stepY, Math.min((y + 1) * stepY, height)]
    for (let x = 0; x < toWidth; x++) {
      const [left, right] = [x * stepX, Math.min((x + 1) * stepX, width)]
      let [first, second, third, area] = [0, 0, 0, 0]
      for (let row = Math.floor(top); row < bottom; row++) {
        for (let column = Math.floor(left); column < right; column++) {
          const share =
            (Math.min(row + 1, bottom) - Math.max(row, top)) * (Math.min(column + 1, right) - Math.max(column, left))
          const at = 3 * (row * width + column)
          first += share * colors[at]
          second += share * colors[at + 1]
          third += share * colors[at + 2]
          area += share
        }
      }
      shrunk.set([first / area, second / area, third / area], 3 * (y * toWidth + x))
    }
  }
  return { width: toWidth, height: toHeight, colors: shrunk }
}
