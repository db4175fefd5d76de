import { OBJECT_TYPE, ownSpaceToPage, type PageObject, pageObjects, transform } from '../../documents/pageObjects'
import type { PageFrame } from '../../documents/readPageFrame'
import type { WholePageOptions } from '../../EngineBindings'
import type { Pdfium } from '../../Pdfium'
import { boundsOf } from '../boundsOf'
import { boxAround, heightOf, widthOf } from '../boxes'
import type { Box, LayoutBlock, LayoutPicture } from '../PageLayout'
import { takeDigest } from './takeDigest'

/** A larger picture is scaled down to so many pixels for its hash. Whatever can be read in it still shows. */
const MAX_PIXELS = 4_000_000
/**
 * In bytes. A smaller picture is decoded wherever it stands: it may be one colour behind a mask that holds all its
 * content, as a signature is, and the mask is not among its bytes.
 */
const MIN_KNOWN_SIZE = 50_000
const BEZIER_TO = 1
/** A page with fewer characters and more points of curves than these is a drawing, or text turned into outlines. */
const DRAWING = { maxChars: 200, minCurvePoints: 1500 }

/** The pictures inside the page's visible box. */
export function readPictures(
  pdfium: Pdfium,
  doc: number,
  page: number,
  frame: PageFrame,
  blocks: readonly LayoutBlock[],
  options: WholePageOptions,
): LayoutPicture[] {
  const objects = [...pageObjects(pdfium, page)]
  const visiblePart = ([x1, y1, x2, y2]: Box): Box => [
    Math.max(x1, 0),
    Math.max(y1, 0),
    Math.min(x2, frame.width),
    Math.min(y2, frame.height),
  ]
  const pictures = objects
    .filter(({ type }) => type === OBJECT_TYPE.image)
    .map((image) => ({ image: image.handle, box: visiblePart(boundsOf(pdfium, image, frame)) }))
    .filter(({ box }) => widthOf(box) > 0 && heightOf(box) > 0)
    .map(({ image, box }) => ({ box, hash: hashImage(pdfium, doc, page, image, options) }))

  const chars = blocks.flatMap(({ lines }) => lines).reduce((sum, line) => sum + line.chars.length, 0)
  const drawing = chars <= DRAWING.maxChars && readDrawing(pdfium, objects, frame, options)
  return drawing ? [...pictures, { ...drawing, box: visiblePart(drawing.box) }] : pictures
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
  const hash = knownPictures.get(stored) ?? hashPixels(pdfium, doc, page, image, digest) ?? stored
  if (size >= MIN_KNOWN_SIZE) knownPictures.set(stored, hash)
  return hash
}

/** The same for the same picture however it is packed. Nothing when it cannot be drawn. */
function hashPixels(pdfium: Pdfium, doc: number, page: number, image: number, digest: WholePageOptions['digest']) {
  const { api, heap } = pdfium
  if (!api.FPDFImageObj_GetImagePixelSize(image, heap.cell, heap.cell + 4)) return undefined
  const [width, height] = heap.ints(heap.cell, 2)
  const scale = Math.min(1, Math.sqrt(MAX_PIXELS / (width * height)))
  // PDFium draws it at its size on the page, which from here on nobody asks for
  api.FPDFImageObj_SetMatrix(image, Math.ceil(width * scale), 0, 0, Math.ceil(height * scale), 0, 0)
  const hash = takeDigest(pdfium, api.FPDFImageObj_GetRenderedBitmap(doc, page, image), digest)
  return hash && `${width}x${height} ${hash}`
}

/** All shapes of a page as one picture, where it has that many curves. */
function readDrawing(pdfium: Pdfium, objects: readonly PageObject[], frame: PageFrame, { digest }: WholePageOptions) {
  const { raw, heap } = pdfium
  const shapes = objects
    .filter(({ type }) => type === OBJECT_TYPE.path)
    .map((path) => {
      const matrix = ownSpaceToPage(pdfium, path)
      const segments = Array.from({ length: raw.FPDFPath_CountSegments(path.handle) }, (_, index) =>
        raw.FPDFPath_GetPathSegment(path.handle, index),
      )
      const points = segments.map((segment) => {
        raw.FPDFPathSegment_GetPoint(segment, heap.cell, heap.cell + 4)
        return transform(matrix, heap.HEAPF32[heap.cell / 4], heap.HEAPF32[heap.cell / 4 + 1])
      })
      const curved = segments.filter((segment) => raw.FPDFPathSegment_GetType(segment) === BEZIER_TO).length
      return { box: boundsOf(pdfium, path, frame), points, curved }
    })
  if (shapes.reduce((sum, { curved }) => sum + curved, 0) < DRAWING.minCurvePoints) return undefined
  const points = shapes.flatMap((shape) => shape.points)
  const offsets = Int32Array.from(
    points.flatMap(([x, y]) => [x - points[0][0], y - points[0][1]]),
    Math.round,
  )
  return { box: boxAround(shapes), hash: digest(new Uint8Array(offsets.buffer)) }
}
