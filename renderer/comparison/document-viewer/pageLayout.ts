import { getViewportInfo, toViewRect } from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '@viewer/index'
import { sum } from 'lodash-es'
import { expandBox } from '@/base/values/boxes'
import type { Place } from '@/store/formatDiff'
import type { DocSize } from '../documentPosition'
import { formatOutline, ptToPx } from '../identification/outlines'

/** In points: how far a mark reaches beyond its outline. */
const MARK_MARGIN = 2

export function getScale(app?: PdfViewerApp): number {
  return app?.pdfViewer?.currentScale || 1
}

/** A page that had to be turned upright is shrunk to fit, and so has a scale of its own. */
const scaleOf = ({ scale, viewport }: PdfViewerApp['pages'][number]) => scale * viewport.userUnit

/**
 * Between two pages, in CSS pixels: 10 by the style sheets, but a border is drawn in whole pixels of the screen. At a
 * browser zoom of 110 % the gaps lack a quarter of a page by the end of a long document. So the margin is worked out from
 * where the last page begins, and nothing adds up.
 */
function measurePageMargin({ pages }: PdfViewerApp, pagesHeight: readonly number[]): number {
  const last = pages.at(-1)?.div
  return last ? (last.offsetTop + last.clientTop - sum(pagesHeight.slice(0, -1))) / pages.length : 0
}

export function measureDocument(app: PdfViewerApp, headerHeight: number): DocSize {
  const pagesHeight = app.pages.map(({ div }) => div.clientHeight)
  return {
    headerHeight,
    docHeight: app.appConfig.viewerContainer.clientHeight,
    pagesHeight,
    pageMargin: measurePageMargin(app, pagesHeight),
    scale: getScale(app),
    pagesScale: app.pages.map(scaleOf),
  }
}

/**
 * Until it has been loaded, a page is taken to be as large as the first. A spot further down is then looked for at its end:
 * below that the next page would come into sight, and where pages are loaded on demand, only that one would be loaded.
 */
const withinPage = ({ div, pdfPage }: PdfViewerApp['pages'][number], offset: number) =>
  pdfPage ? offset : Math.min(offset, div.clientHeight - 1)

/**
 * Where in the window the mark of a place stands. It is worked out, not looked up: the page may never have been
 * drawn, and after a zoom its marks stay where they were until it is drawn again.
 */
export function locateMark(app: PdfViewerApp, { page, outline }: Place): DOMRect | undefined {
  const pageView = app.pages[page]
  if (!pageView) return undefined
  const { div } = pageView
  const { left, top } = div.getBoundingClientRect()
  const [x0, y0, x1, y1] = toViewRect(getViewportInfo(pageView, true), expandBox(formatOutline(outline), MARK_MARGIN))
  return new DOMRect(left + div.clientLeft + x0, top + div.clientTop + withinPage(pageView, y0), x1 - x0, y1 - y0)
}

/** Brings a place into view sideways: with its whole page, or in the middle where that is wider than the viewer. */
export function revealSideways(app: PdfViewerApp, place: Place): void {
  const mark = locateMark(app, place)
  if (!mark) return
  const { mainContainer: container } = app.appConfig
  const { div } = app.pages[place.page]
  const { left } = container.getBoundingClientRect()
  const room = container.clientWidth
  const page = new DOMRect(div.getBoundingClientRect().left + div.clientLeft, 0, div.clientWidth)
  const shown = page.width <= room ? page : mark
  if (shown.left >= left && shown.right <= left + room) return
  container.scrollLeft += shown.left - left - Math.max(0, (room - shown.width) / 2)
}

/** Brings a place to the middle of the viewer's height, and into view sideways. */
export function centreOn(app: PdfViewerApp, place: Place): void {
  const { mainContainer: container } = app.appConfig
  const mark = locateMark(app, place)
  if (!mark) return
  container.scrollTop += mark.top - container.getBoundingClientRect().top - (container.clientHeight - mark.height) / 2
  revealSideways(app, place)
  app.pdfViewer?.update()
}

/** Brings a spot of a page, in points from its top left, to the top left of the viewer. */
export function scrollToPage(app: PdfViewerApp, page: number, [x, y]: readonly [number, number]): void {
  const pageView = app.pages[page]
  if (!pageView) return
  const { div } = pageView
  const scale = scaleOf(pageView)
  app.appConfig.mainContainer.scrollTo({
    top: div.offsetTop + div.clientTop + withinPage(pageView, ptToPx(y) * scale),
    left: x === 0 ? 0 : div.offsetLeft + div.clientLeft + ptToPx(x) * scale,
  })
  app.pdfViewer?.update()
}
