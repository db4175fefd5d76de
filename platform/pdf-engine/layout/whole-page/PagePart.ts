import { OBJECT_TYPE, type PageObject } from '../../documents/pageObjects'
import type { Pdfium } from '../../Pdfium'
import { heightOf, widthOf } from '../boxes'
import type { LayoutPage } from '../LayoutPage'
import type { Box } from '../PageLayout'
import { scaleToFit } from './scaleToFit'

/** In pixels a point. */
const MAX_SCALE = 2
const MAX_PIXELS = 500_000
/** PDFium's numbers for formats of four bytes a pixel: without a meaning for the fourth, and with its opacity there. */
const FORMAT = { paper: 3, nothing: 4 } as const

/** Draws a part of an unrotated page with some of its objects only, and tells which pixels belong to a box. */
export class PagePart {
  readonly #scale: number
  /** In pixels of the page. */
  readonly #edges: readonly number[]

  constructor(
    private readonly pdfium: Pdfium,
    private readonly layout: LayoutPage,
    box: Box,
  ) {
    this.#scale = Math.min(MAX_SCALE, scaleToFit(widthOf(box), heightOf(box), MAX_PIXELS))
    const [left, top, right, bottom] = box.map((edge) => edge * this.#scale)
    this.#edges = [Math.floor(left), Math.floor(top), Math.ceil(right), Math.ceil(bottom)]
  }

  draw(isWanted: (object: PageObject) => boolean, background: keyof typeof FORMAT = 'paper'): Uint8Array {
    const { api, raw, heap } = this.pdfium
    const { page, frame, objects } = this.layout
    const [left, top, right, bottom] = this.#edges
    const bitmap = api.FPDFBitmap_CreateEx(right - left, bottom - top, FORMAT[background], 0, 0)
    if (!bitmap) throw new Error('There is no memory left to draw a part of a page')
    const leftOut = objects.filter((object) => object.type !== OBJECT_TYPE.form && !isWanted(object))
    for (const { handle } of leftOut) raw.FPDFPageObj_SetIsActive(handle, false)
    try {
      if (background === 'paper') api.FPDFBitmap_FillRect(bitmap, 0, 0, right - left, bottom - top, 0xffffffff)
      const [width, height] = [frame.width, frame.height].map((side) => Math.round(side * this.#scale))
      const turnsBack = (4 - api.FPDFPage_GetRotation(page)) % 4
      api.FPDF_RenderPageBitmap(bitmap, page, -left, -top, width, height, turnsBack, 0)
      const pixels = api.FPDFBitmap_GetBuffer(bitmap)
      return heap.HEAPU8.slice(pixels, pixels + (right - left) * (bottom - top) * 4)
    } finally {
      for (const { handle } of leftOut) raw.FPDFPageObj_SetIsActive(handle, true)
      api.FPDFBitmap_Destroy(bitmap)
    }
  }

  /** Gives the place of each of the box's pixels in a drawing. */
  visit([x1, y1, x2, y2]: Box, pixel: (at: number) => void) {
    const [left, top, right, bottom] = this.#edges
    const [endX, endY] = [Math.min(right, Math.ceil(x2 * this.#scale)), Math.min(bottom, Math.ceil(y2 * this.#scale))]
    for (let y = Math.max(top, Math.floor(y1 * this.#scale)); y < endY; y++) {
      for (let x = Math.max(left, Math.floor(x1 * this.#scale)); x < endX; x++) {
        pixel(((y - top) * (right - left) + x - left) * 4)
      }
    }
  }
}
