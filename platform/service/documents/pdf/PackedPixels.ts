import { deflateRawSync, inflateRawSync } from 'node:zlib'
import type { Pixels } from '@platform/pdf-engine/layout/whole-page/Pixels'
import { range } from 'lodash-es'

/** In rows of pixels. */
const BAND_HEIGHT = 32

/** Pixels that take about as much memory as in their document. Each band of them can be read alone. */
export interface PackedPixels extends Pick<Pixels, 'width' | 'height'> {
  bands: Uint8Array[]
}

/** Some rows of a picture, and the first one behind them: two pictures are compared by squares of two by two pixels. */
export function bandOf({ width, height, values }: Pixels, index: number): Pixels {
  const row = values.length / height
  const top = index * BAND_HEIGHT
  const bottom = Math.min(top + BAND_HEIGHT + 1, height)
  return { width, height: bottom - top, values: values.subarray(top * row, bottom * row) }
}

export function packPixels(pixels: Pixels): PackedPixels {
  const { width, height } = pixels
  const bands = range(Math.ceil(Math.max(height - 1, 1) / BAND_HEIGHT))
  // a copy, since what it gives is the start of a larger buffer
  const pack = (index: number) => new Uint8Array(deflateRawSync(bandOf(pixels, index).values, { level: 1 }))
  return { width, height, bands: bands.map(pack) }
}

export function unpackBand({ width, height, bands }: PackedPixels, index: number): Pixels {
  const top = index * BAND_HEIGHT
  return {
    width,
    height: Math.min(BAND_HEIGHT + 1, height - top),
    values: new Uint8Array(inflateRawSync(bands[index])),
  }
}

export function unpackPixels(packed: PackedPixels): Pixels {
  const { width, height, bands } = packed
  const parts = bands.map((_, index) => unpackBand(packed, index))
  const row = parts[0].values.length / parts[0].height
  const values = new Uint8Array(height * row)
  for (const [index, part] of parts.entries()) values.set(part.values, index * BAND_HEIGHT * row)
  return { width, height, values }
}
