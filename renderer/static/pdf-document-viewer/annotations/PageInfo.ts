import type { PageViewport } from '@viewer/core/library/pdfLibrary'

/** The geometry of one page view at the moment it is asked for. */
export interface PageInfo {
  /** The zoom; 1 is 100 %. */
  scale: number
  /** The viewer's rotation alone. `viewport.rotation` also holds the page's own. */
  rotation: number
  /** The unrotated page, in points. */
  width: number
  height: number
  /** The page element as shown, in CSS pixels. */
  readonly currentWidth: number
  readonly currentHeight: number
  /** Counted from 1. */
  pageNumber: number
  viewport: PageViewport
  canvas?: HTMLCanvasElement | null
}
