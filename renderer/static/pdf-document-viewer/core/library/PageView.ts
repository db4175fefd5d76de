import type { PDFPageView } from './viewerComponents'

/** The PDF library's view of one page. Its own types declare the number and the canvas as always null. */
export interface PageView extends Omit<PDFPageView, 'id' | 'canvas'> {
  /** The page number, counted from 1. */
  readonly id: number
  readonly canvas: HTMLCanvasElement | null
}
