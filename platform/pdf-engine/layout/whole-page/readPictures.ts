import { OBJECT_TYPE } from '../../documents/pageObjects'
import type { WholePageOptions } from '../../EngineBindings'
import type { Pdfium } from '../../Pdfium'
import { boundsOf } from '../boundsOf'
import { heightOf, sharedBox, widthOf } from '../boxes'
import type { LayoutPage } from '../LayoutPage'
import type { Box, LayoutPicture } from '../PageLayout'
import { MOST_LOOKS, readLook } from './PictureLook'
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
  { page, frame, objects, turns }: LayoutPage,
  options: WholePageOptions,
): LayoutPicture[] {
  const visible: Box = [0, 0, frame.width, frame.height]
  return objects
    .filter(({ type }) => type === OBJECT_TYPE.image)
    .map((image) => ({ image: image.handle, box: sharedBox(boundsOf(pdfium, image, frame), visible) }))
    .filter(({ box }) => widthOf(box) > 0 && heightOf(box) > 0)
    .map(({ image, box }) => ({ box, turn: turns.get(image), hash: hashImage(pdfium, doc, page, image, options) }))
}

function hashImage(
  pdfium: Pdfium,
  doc: number,
  page: number,
  image: number,
  { digest, knownPictures, looks }: WholePageOptions,
): string {
  const { api, heap } = pdfium
  const size = api.FPDFImageObj_GetImageDataRaw(image, 0, 0)
  const stored = heap.withBlock(size, (buffer) => {
    api.FPDFImageObj_GetImageDataRaw(image, buffer, size)
    return digest(heap.HEAPU8.subarray(buffer, buffer + size))
  })
  const known = knownPictures.get(stored)
  if (known) return known

  const bitmap = drawImage(pdfium, doc, page, image, size)
  const look = looks && looks.size < MOST_LOOKS && bitmap ? readLook(pdfium, bitmap) : undefined
  const shown = takeDigest(pdfium, bitmap, digest)
  // the same for the same picture however it is packed
  const hash = shown ? `${readPixelSize(pdfium, image).join('x')} ${shown}` : stored
  if (look) looks?.set(hash, look)
  if (size >= MIN_KNOWN_SIZE) knownPictures.set(stored, hash)
  return hash
}

function readPixelSize({ api, heap }: Pdfium, image: number): [width: number, height: number] {
  api.FPDFImageObj_GetImagePixelSize(image, heap.cell, heap.cell + 4)
  const [width, height] = heap.ints(heap.cell, 2)
  return [width, height]
}

/**
 * Draws an image that is stored in `size` bytes into a new bitmap, at its own size, or gives 0. PDFium uses its size on the
 * page, which is lost here.
 */
export function drawImage(pdfium: Pdfium, doc: number, page: number, image: number, size: number): number {
  const { api } = pdfium
  const [width, height] = readPixelSize(pdfium, image)
  if (width * height > MAX_PIXELS_IN_BYTE * size) return 0
  const scale = Math.min(1, scaleToFit(width, height, MAX_PIXELS))
  api.FPDFImageObj_SetMatrix(image, Math.ceil(width * scale), 0, 0, Math.ceil(height * scale), 0, 0)
  return api.FPDFImageObj_GetRenderedBitmap(doc, page, image)
}
