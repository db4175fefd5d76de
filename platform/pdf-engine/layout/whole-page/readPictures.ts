import { OBJECT_TYPE, ownSpaceToPage, type PageObject, transformBack } from '../../documents/pageObjects'
import type { PageFrame } from '../../documents/readPageFrame'
import type { WholePageOptions } from '../../EngineBindings'
import type { Pdfium } from '../../Pdfium'
import { boundsOf } from '../boundsOf'
import { boxBetween, heightOf, sharedBox, widthOf } from '../boxes'
import type { LayoutPage } from '../LayoutPage'
import type { Box, LayoutPicture } from '../PageLayout'
import { readVisibleParts } from '../readClips'
import { partOf, readPixels, toLook } from './PictureLook'
import { scaleToFit } from './scaleToFit'
import { takeDigest } from './takeDigest'

/** A larger picture is scaled down to so many pixels for its hash. Whatever can be read in it still shows. */
const MAX_PIXELS = 4_000_000
/**
 * In bytes. A smaller picture is decoded wherever it stands: it may be one colour behind a mask that holds all its
 * content, as a signature is, and the mask is not among its bytes.
 */
const MIN_KNOWN_SIZE = 50_000
/** In points. */
const PAGE_EDGE = 1
/** The least slope of an image that doesn't stand upright: its box holds more than what is seen of it. */
const SLANT = 0.001
/** A picture with more of them to a byte is blank, or only claims its size. */
const MAX_PIXELS_IN_BYTE = 100_000

/** The images that can be seen on the page. */
export function readPictures(
  pdfium: Pdfium,
  doc: number,
  { page, frame, objects, turns }: LayoutPage,
  options: WholePageOptions,
): LayoutPicture[] {
  const visiblePart = readVisibleParts(pdfium, frame)
  return objects
    .filter(({ type }) => type === OBJECT_TYPE.image)
    .map((image) => {
      const [bounds, part] = [boundsOf(pdfium, image, frame), visiblePart(image)]
      const box = [part, [0, 0, frame.width, frame.height] as Box].reduce(sharedBox, bounds)
      const [shown, meant] = [part, withoutPage(part, frame)].map((own) =>
        readShares(pdfium, image, frame, sharedBox(bounds, own)),
      )
      return { image: image.handle, box, shown, meant }
    })
    .filter(({ box }) => widthOf(box) > 0 && heightOf(box) > 0)
    .map(({ image, box, ...parts }) => {
      return { box, turn: turns.get(image), hash: hashImage(pdfium, doc, page, image, parts, options) }
    })
}

/** What is only cut off by the edge of the page was not cut off by anybody. */
function withoutPage([left, top, right, bottom]: Box, { width, height }: PageFrame): Box {
  return [
    left < PAGE_EDGE ? -Infinity : left,
    top < PAGE_EDGE ? -Infinity : top,
    right > width - PAGE_EDGE ? Infinity : right,
    bottom > height - PAGE_EDGE ? Infinity : bottom,
  ]
}

/** The shares of an image's width and height that a part of the page leaves, from the left and the top of the image. */
function readShares(pdfium: Pdfium, image: PageObject, { left, top }: PageFrame, part: Box): Box {
  const matrix = ownSpaceToPage(pdfium, image)
  const [a, b, c, d] = matrix.map(Math.abs)
  const isSlanted = Math.max(b, c) > SLANT * Math.max(a, d) && Math.max(a, d) > SLANT * Math.max(b, c)
  if (isSlanted) return [0, 0, 1, 1]
  const [x1, y1] = transformBack(matrix, left + part[0], top - part[1])
  const [x2, y2] = transformBack(matrix, left + part[2], top - part[3])
  return boxBetween(x1, 1 - y1, x2, 1 - y2)
}

function hashImage(
  pdfium: Pdfium,
  doc: number,
  page: number,
  image: number,
  { shown, meant }: Record<'shown' | 'meant', Box>,
  { digest, knownPictures, looks }: WholePageOptions,
): string {
  const { api, heap } = pdfium
  const size = api.FPDFImageObj_GetImageDataRaw(image, 0, 0)
  const stored = heap.withBlock(size, (buffer) => {
    api.FPDFImageObj_GetImageDataRaw(image, buffer, size)
    return digest(heap.HEAPU8.subarray(buffer, buffer + size))
  })
  // only looks are compared part by part
  const [width, height] = readPixelSize(pdfium, image)
  const part = looks ? partOf({ width, height }, shown).join(' ') : ''
  const known = knownPictures.get(stored + part)
  if (known) return known

  const bitmap = drawImage(pdfium, doc, page, image, size)
  const look = looks && bitmap ? toLook(readPixels(pdfium, bitmap), shown, meant) : undefined
  const shape = takeDigest(pdfium, bitmap, digest)
  // the same for the same picture however it is packed
  const hash = shape ? `${width}x${height} ${shape} ${part}` : stored
  if (look) looks?.set(hash, look)
  if (size >= MIN_KNOWN_SIZE) knownPictures.set(stored + part, hash)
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
