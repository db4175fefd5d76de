import type { PageViewport } from '../library/pdfLibrary'
import type { Point, Rect } from './geometry'
import { type RotatedBox, rotatePoint, rotateRect } from './rotation'

/** A rectangle in CSS pixels of the page as shown, measured from the top left of its annotation layer. */
export type OutlineType = Rect

/** How records map to the screen: the page they are measured on, in points, its turn, and CSS pixels per point. */
export interface ViewportInfo extends RotatedBox {
  scale: number
}

/**
 * With `useViewRotation` the record was measured on the page as it appears in an unrotated viewer, so the page's
 * own rotation is already in its numbers: only the viewer's is left to apply, to a page that may lie on its side.
 */
export function getViewportInfo(
  { viewport, rotation }: { viewport: PageViewport; rotation: number },
  useViewRotation = false,
): ViewportInfo {
  const [x1, y1, x2, y2] = viewport.viewBox
  const width = x2 - x1
  const height = y2 - y1
  const scale = viewport.scale * viewport.userUnit
  if (!useViewRotation) return { width, height, rotation: viewport.rotation, scale }
  const isOnItsSide = (viewport.rotation - rotation) % 180 !== 0
  return isOnItsSide ? { width: height, height: width, rotation, scale } : { width, height, rotation, scale }
}

export function isSinglePoint([x1, y1, x2, y2]: Readonly<Rect>): boolean {
  return x1 === x2 && y1 === y2
}

/**
 * A drawing starts from a record whose rectangle is a single point: the place of the pointer on the page as shown,
 * divided by the scale. Such a record, and every point in it, must be scaled but not turned.
 */
export function viewForRecord(view: ViewportInfo, rect: Readonly<Rect>): ViewportInfo {
  return isSinglePoint(rect) ? { ...view, rotation: 0 } : view
}

export function toViewRect(view: ViewportInfo, rect: Readonly<Rect>): OutlineType {
  return scaleRect(rotateRect(view, rect), view.scale)
}

export function toPageRect(view: ViewportInfo, [x1, y1, x2, y2]: Readonly<OutlineType>): Rect {
  const { scale } = view
  return rotateRect(turnedBack(view), [x1 / scale, y1 / scale, x2 / scale, y2 / scale])
}

export function toViewPoint(view: ViewportInfo, point: Readonly<Point>): Point {
  const [x, y] = rotatePoint(view, point)
  return [x * view.scale, y * view.scale]
}

export function toPagePoint(view: ViewportInfo, [x, y]: Readonly<Point>): Point {
  return rotatePoint(turnedBack(view), [x / view.scale, y / view.scale])
}

export function scaleRect([x1, y1, x2, y2]: Readonly<Rect>, scale: number): Rect {
  return [x1 * scale, y1 * scale, x2 * scale, y2 * scale]
}

export function shiftRect([x1, y1, x2, y2]: Readonly<Rect>, dx: number, dy: number): Rect {
  return [x1 + dx, y1 + dy, x2 + dx, y2 + dy]
}

/** Shifts an ordered rectangle onto the page without changing its size. One that is too large sticks out left or top. */
export function keepInside(rect: Readonly<Rect>, width: number, height: number): Rect {
  const [x1, y1, x2, y2] = rect
  return shiftRect(rect, Math.min(Math.max(0, -x1), width - x2), Math.min(Math.max(0, -y1), height - y2))
}

function turnedBack({ width, height, rotation }: ViewportInfo): RotatedBox {
  return { width, height, rotation: -rotation }
}
