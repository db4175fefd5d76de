import type { WholePageOptions } from '../../EngineBindings'
import type { Pdfium } from '../../Pdfium'

/** The digest of a bitmap, which is given back to PDFium. Nothing when it is blank or was not drawn. */
export function takeDigest({ api, heap }: Pdfium, bitmap: number, digest: WholePageOptions['digest']) {
  if (!bitmap) return undefined
  const pixels = api.FPDFBitmap_GetBuffer(bitmap)
  const size = api.FPDFBitmap_GetStride(bitmap) * api.FPDFBitmap_GetHeight(bitmap)
  const bytes = heap.HEAPU8.subarray(pixels, pixels + size)
  const result = bytes.some((byte) => byte !== 0) ? digest(bytes) : undefined
  api.FPDFBitmap_Destroy(bitmap)
  return result
}
