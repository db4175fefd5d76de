import type { Command } from '@engine/ExecuteContext'
import { withBlock, withText } from '../memory'
import type { PageImageOptions } from '../results'

/** A rotation's position in this list is the engine's code for it. */
export const ENGINE_ROTATIONS: readonly number[] = [0, 90, 180, 270]

const BYTES_PER_PIXEL = 4

/** Red, green, blue and alpha, rows from the top. */
type Pixels = Uint8ClampedArray<ArrayBuffer>

export function getPageImageData(options: PageImageOptions): Command<Pixels> {
  return withPageImage(options, (pixels) => pixels.slice())
}

/** Draws the page and lends `use` the pixels where they lie in the module's memory, which saves their copy. */
export function withPageImage<Result>(options: PageImageOptions, use: (pixels: Pixels) => Result): Command<Result> {
  const { page, width, height, rotation, layers, watermark = 0, forPaper = false } = options
  const code = ENGINE_ROTATIONS.indexOf(rotation)
  const size = width * height * BYTES_PER_PIXEL
  return ({ module, FPDF, docHandle, utils }) =>
    withBlock(module, size, (out) => {
      // with layers too, since the engine draws nothing of a page that it cannot load, and does not say so
      const pagePtr = utils.getPagePtr(page)
      if (layers) {
        withText(module, JSON.stringify(layers), (json, jsonSize) =>
          FPDF.drawPageWithLayers(docHandle, page, width, height, code, json, jsonSize, watermark, out, forPaper),
        )
      } else {
        FPDF.drawPage(pagePtr, width, height, code, watermark, out, forPaper)
      }
      return use(new Uint8ClampedArray(module.HEAPU8.buffer, out, size))
    })
}
