/*
 * Turns the bytes of a PNG or JPEG into pixels by loading them into an image object of a throwaway
 * PDF document and drawing that. Other formats, oversized PNGs and pictures that fail to load or
 * draw give undefined.
 */
import type { Pdfium } from '../../Pdfium'
import { readPixels } from './PictureLook'
import type { Pixels } from './Pixels'
import { drawImage } from './readPictures'

/** PDFium decodes a PNG whole, at the size that it claims. */
const MAX_PIXELS = 50_000_000

const startsWith = (bytes: Uint8Array, ...start: number[]) => start.every((byte, index) => bytes[index] === byte)

/**
 * Width and height are big-endian numbers at bytes 16 and 20. A file too short to hold them counts
 * as 0, passes the limit and is left for PDFium to judge.
 */
function sizeOfPng(bytes: Uint8Array): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  return bytes.length < 24 ? 0 : view.getUint32(16) * view.getUint32(20)
}

export function readPictureFile(pdfium: Pdfium, bytes: Uint8Array): Pixels | undefined {
  const { api, heap } = pdfium
  const isPng = startsWith(bytes, 0x89, 0x50, 0x4e, 0x47)
  if (isPng ? sizeOfPng(bytes) > MAX_PIXELS : !startsWith(bytes, 0xff, 0xd8)) return undefined
  const doc = api.FPDF_CreateNewDocument()
  const page = api.FPDFPage_New(doc, 0, 1, 1)
  const image = api.FPDFPageObj_NewImageObj(doc)
  try {
    return heap.withBlock(bytes.length, (file) => {
      heap.HEAPU8.set(bytes, file)
      // The loader expects a list of pages and its length, so the cell serves as a list of one.
      heap.setInts(heap.cell, [page])
      const load = isPng ? api.EPDFImageObj_SetPng : api.EPDFImageObj_SetJpeg
      const isLoaded = load(heap.cell, 1, image, file, bytes.length)
      const bitmap = isLoaded ? drawImage(pdfium, doc, page, image, bytes.length) : 0
      if (!bitmap) return undefined
      const pixels = readPixels(pdfium, bitmap)
      api.FPDFBitmap_Destroy(bitmap)
      return pixels
    })
  } finally {
    // The image was never inserted into the page, so closing the page would not free it.
    api.FPDFPageObj_Destroy(image)
    api.FPDF_ClosePage(page)
    api.FPDF_CloseDocument(doc)
  }
}
