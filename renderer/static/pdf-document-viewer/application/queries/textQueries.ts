import type { IndexPair } from '@engine/commands/results'
import type { CharBox } from '@viewer/annotations/AnnotationService'
import { requireEngine, requireEnginePage } from '@viewer/core/pageAccess'
import { findUprightRotation, turnRect } from '@viewer/core/pageText/uprightText'
import { getRectCenter, isRectIntersecting, type Rect } from '@viewer/core/viewerUtils'
import type { PdfViewerApp } from '../PdfViewerApp'

// Rects are in points of the unrotated page, origin top left.

/** How far from a rect's corner its first or last character is sought. */
const CORNER_INSET = 3
/** How far from that point it may lie. What the corners went through before has cost them their last digits. */
const CORNER_TOLERANCE = 3.01

/** These many characters on each side tell which way the text of a page with a rotation of its own runs. */
const DIRECTION_SAMPLE = 4

/** The turn that makes the text in a rect read from left to right. */
async function findTurn(app: PdfViewerApp, pageNumber: number, rect: Readonly<Rect>): Promise<number> {
  const page = await requireEnginePage(app, pageNumber)
  if (!page.rotate) return 0
  // The middle is often blank, so the character may lie anywhere in the rect.
  const reach = [(rect[2] - rect[0]) / 2, (rect[3] - rect[1]) / 2] as const
  const [index] = await page.getNearPointIndexes(...getRectCenter(rect), ...reach)
  if (index < 0) return 0
  // Nothing may follow it on its line, or on the page.
  const start = Math.max(0, index - DIRECTION_SAMPLE)
  return findUprightRotation(await page.getRangeRects(start, 2 * DIRECTION_SAMPLE), page.rotate)
}

/** Gives the characters near a point beside a rect's corners, which are those that the reader of its text sees. */
async function readCorners(app: PdfViewerApp, pageNumber: number, sample: Readonly<Rect>) {
  const turn = await findTurn(app, pageNumber, sample)
  return (rect: Readonly<Rect>, place: (upright: Rect) => [x: number, y: number]): Promise<IndexPair> => {
    const [uprightX, uprightY] = place(turnRect(rect, turn))
    const [x, y] = turnRect([uprightX, uprightY, uprightX, uprightY], -turn)
    const query = { index: pageNumber - 1, x, y, xTolerance: CORNER_TOLERANCE, yTolerance: CORNER_TOLERANCE }
    return requireEngine(app).getIndexNearPoint(query)
  }
}

export async function getPageText(app: PdfViewerApp, pageNumber: number): Promise<string | undefined> {
  await app.readyPromise
  const engine = app.tormelTransport
  const pageIndex = pageNumber - 1
  return engine?.getText({ pageIndex, index: 0, count: await engine.getCountChars(pageIndex) })
}

/** The text from the beginning of the first line rect to the end of the last. */
export async function getRangeTextByRects(app: PdfViewerApp, rects: readonly Readonly<Rect>[], pageNumber: number) {
  const [first, last] = [rects.at(0), rects.at(-1)]
  if (!first || !last) return ''
  const findNear = await readCorners(app, pageNumber, first)
  const [page, [, start], [end]] = await Promise.all([
    requireEnginePage(app, pageNumber),
    findNear(first, ([x, y]) => [x + CORNER_INSET, y + CORNER_INSET]),
    findNear(last, ([, , x, y]) => [x + CORNER_INSET, y - CORNER_INSET]),
  ])
  return start >= 0 && end > start ? page.getRangeText(start, end - start) : ''
}

export async function getAllCharBoxInSquare(
  app: PdfViewerApp,
  pageNumber: number,
  rect: Readonly<Rect>,
  isByCenterPoint: boolean,
): Promise<CharBox[]> {
  const engine = app.tormelTransport
  if (!engine) return []
  const [first, last] = await (isByCenterPoint ? findBlockAtCenter : findCornerChars)(app, pageNumber, rect)
  if (first < 0) return []

  const chars = Array.from({ length: last - first + 1 }, async (_, offset) => {
    const run = { pageIndex: pageNumber - 1, index: first + offset, count: 1 }
    const [[box], char] = await Promise.all([engine.getRects(run), engine.getText(run)])
    return { char, box }
  })
  return (await Promise.all(chars))
    .filter(({ char, box }) => box && char !== '\n' && isRectIntersecting(box, rect))
    .map((found, index) => ({ index, ...found }))
}

async function findBlockAtCenter(app: PdfViewerApp, pageNumber: number, [x1, y1, x2, y2]: Readonly<Rect>) {
  const page = await requireEnginePage(app, pageNumber)
  return page.getElementBlockIndexesByPoint((x1 + x2) / 2, (y1 + y2) / 2)
}

async function findCornerChars(app: PdfViewerApp, pageNumber: number, rect: Readonly<Rect>) {
  const findNear = await readCorners(app, pageNumber, rect)
  const [[, first], [last]] = await Promise.all([
    findNear(rect, ([x, y]) => [x + CORNER_INSET, y + CORNER_INSET]),
    findNear(rect, ([, , x, y]) => [x - CORNER_INSET, y - CORNER_INSET]),
  ])
  // A corner that lies in the margin has no character near it, and so sets no bound.
  return [Math.max(first, 0), last < 0 ? (await requireEngine(app).getCountChars(pageNumber - 1)) - 1 : last]
}

export async function getTextInRectWithoutLineBreak(app: PdfViewerApp, pageNumber: number, rect: Readonly<Rect>) {
  const pageIndex = pageNumber - 1
  return app.pages[pageIndex] ? app.selectTextService(pageIndex).getTextInRectWithoutLineBreak({ pageIndex, rect }) : ''
}

export async function isScannedPage(app: PdfViewerApp, pageIndex: number): Promise<boolean> {
  try {
    return !app.destroyed && (await (await requireEnginePage(app, pageIndex + 1)).isScanned())
  } catch (error) {
    if (app.destroyed) return false
    throw error
  }
}
