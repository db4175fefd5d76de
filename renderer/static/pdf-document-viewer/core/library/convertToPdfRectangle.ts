import type { Rect } from '../viewerUtils'
import type { PageViewport } from './pdfLibrary'

/**
 * From CSS pixels of the page as shown to PDF space, y upward: left, top, right, bottom. The corners
 * are sorted afterwards, because on a rotated page the screen's top left is not the page's.
 */
export function convertToPdfRectangle(
  viewport: Pick<PageViewport, 'convertToPdfPoint'>,
  [left, top, right, bottom]: Readonly<Rect>,
): Rect {
  const [x1, y1] = viewport.convertToPdfPoint(left, top)
  const [x2, y2] = viewport.convertToPdfPoint(right, bottom)
  return [Math.min(x1, x2), Math.max(y1, y2), Math.max(x1, x2), Math.min(y1, y2)]
}
