import type { PageView } from '@viewer/core/library/PageView'
import { PageTextQueries } from '@viewer/core/pageText/PageTextQueries'
import type { Point } from '@viewer/core/viewerUtils'

/** The view of a page whose text the engine can be asked about. */
export interface TextPageView extends PageView {
  pdfPage: PageTextQueries
}

/** False for a page that has not been loaded, and in a viewer without the engine. */
export function hasText(pageView?: PageView): pageView is TextPageView {
  return pageView?.pdfPage instanceof PageTextQueries
}

/** From CSS pixels of the layer to points of the unrotated page, which every question about text takes. */
export async function toTextPoint({ pdfPage }: TextPageView, [x, y]: Readonly<Point>): Promise<Point> {
  const service = pdfPage.selectTextService
  return service.convertToPDFPoint(x, y, await service.getOriginalPageInfo(pdfPage.pageNumber))
}

/** The place between two characters that is nearest a point of the layer; -1 when no text is near. */
export async function findCaretAt(pageView: TextPageView, point: Readonly<Point>): Promise<number> {
  const [index] = await pageView.pdfPage.getNearPointExactIndexes(...(await toTextPoint(pageView, point)))
  return index
}
