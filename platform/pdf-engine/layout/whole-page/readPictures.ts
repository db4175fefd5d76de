import { OBJECT_TYPE } from '../../documents/pageObjects'
import type { WholePageOptions } from '../../EngineBindings'
import type { Pdfium } from '../../Pdfium'
import { boundsOf } from '../boundsOf'
import { heightOf, sharedBox, widthOf } from '../boxes'
import type { LayoutPage } from '../LayoutPage'
import type { Box, LayoutPicture } from '../PageLayout'
import { scaleToFit } from './scaleToFit'
import { takeDigest } from './takeDigest'

/** A larger picture is scaled down to so many pixels for its hash. Whatever can be read in it still shows. */
const MAX_PIXELS = 4_000_000
/**
 * In bytes. A smaller picture is decoded wherever it stands: it may be one colour behind a mask that holds all its
 * content, as a signature is, and the mask is not among its bytes.
 */
const MIN_KNOWN_SIZE = 50_000
/** A picture with more of them to a byte is blank, or only claims its size. */
const MAX_PIXELS_IN_BYTE = 100_000

/** The images inside the page's visible box. */
export function readPictures(
  pdfium: Pdfium,
  doc: number,
  { page, frame, objects }: LayoutPage,
  options: WholePageOptions,
): LayoutPicture[] {
  const visible: Box = [0, 0, frame.width, frame.height]
  return objects
    .filter(({ type }) => type === OBJECT_TYPE.image)
    .map((image) => ({ image: image.handle, box: sharedBox(boundsOf(pdfium, image, frame), visible) }))
    .filter(({ box }) => widthOf(box) > 0 && heightOf(box) > 0)
    .map(({ image, box }) => ({ box, hash: hashImage(pdfium, doc, page, image, options) }))
}

function hashImage(
  pdfium: Pdfium,
  doc: number,
  page: number,
  image: number,
  { digest, knownPictures }: WholePageOptions,
): string {
  const { api, heap } = pdfium
  const size = api.FPDFImageObj_GetImageDataRaw(image, 0, 0)
  const stored = heap.withBlock(size, (buffer) => {
    api.FPDFImageObj_GetImageDataRaw(image, buffer, size)
    return digest(heap.HEAPU8.subarray(buffer, buffer + size))
  })
  const hash = knownPictures.get(stored) ?? hashPixels(pdfium, doc, page, image, size, digest) ?? stored
  if (size >= MIN_KNOWN_SIZE) knownPictures.set(stored, hash)
  return hash
}

/** The same for the same picture however it is packed, in `size` bytes here. Nothing when it cannot be drawn. */
function hashPixels(
  pdfium: Pdfium,
  doc: number,
  page: number,
  image: number,
  size: number,
  digest: WholePageOptions['digest'],
) {
  const { api, heap } = pdfium
  if (!api.FPDFImageObj_GetImagePixelSize(image, heap.cell, heap.cell + 4)) return undefined
  const [width, height] = heap.ints(heap.cell, 2)
  if (width * height > MAX_PIXELS_IN_BYTE * size) return undefined
  const scale = Math.min(1, scaleToFit(width, height, MAX_PIXELS))
  // PDFium draws it at its size on the page, which from here on nobody asks for
  api.FPDFImageObj_SetMatrix(image, Math.ceil(width * scale), 0, 0, Math.ceil(height * scale), 0, 0)
  const hash = takeDigest(pdfium, api.FPDFImageObj_GetRenderedBitmap(doc, page, image), digest)
  return hash && `${width}x${height} ${hash}`
}
