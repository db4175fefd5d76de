/*
 * Builds SVG elements in the right namespace and, on top of that, the round handles by which a box
 * is resized. Handles are described as fractions of the box, so one list serves boxes of every
 * size.
 */
import type { Point } from './geometry'
import { ViewerEventName } from './ViewerEventName'

const SVG_NAMESPACE = 'http://www.w3.org/2000/svg'
const XLINK_NAMESPACE = 'http://www.w3.org/1999/xlink'

/** Smallest radius, in CSS pixels, at which a handle is still easy to grab. */
const MIN_HANDLE_RADIUS = 5

export interface ResizePoint {
  customClass: string
  /** Fractions of the box's width and height, from its top left corner. */
  position: Readonly<Point>
}

/**
 * Four corners and four edge midpoints, with y downward: [0.5, 1] is the middle of the bottom
 * edge.
 */
export const RESIZE_POINTS: readonly ResizePoint[] = [
  { customClass: 'resize-point-bc', position: [0.5, 1] },
  { customClass: 'resize-point-rc', position: [1, 0.5] },
  { customClass: 'resize-point-br', position: [1, 1] },
  { customClass: 'resize-point-tc', position: [0.5, 0] },
  { customClass: 'resize-point-rt', position: [1, 0] },
  { customClass: 'resize-point-lb', position: [0, 1] },
  { customClass: 'resize-point-lc', position: [0, 0.5] },
  { customClass: 'resize-point-lt', position: [0, 0] },
]

export function createSvgElement<Tag extends keyof SVGElementTagNameMap>(
  tag: Tag,
  ...classNames: string[]
): SVGElementTagNameMap[Tag] {
  // `document.createElement` would yield an HTML element of the same name, which is not drawn as
  // SVG.
  const element = document.createElementNS(SVG_NAMESPACE, tag)
  if (classNames.length > 0) element.classList.add(...classNames)
  return element
}

export function createSvgRoot(): SVGSVGElement {
  const root = createSvgElement('svg')
  setAttributes(root, { xmlns: SVG_NAMESPACE, 'xmlns:xlink': XLINK_NAMESPACE })
  return root
}

export function setAttributes(element: Element, attributes: Record<string, string | number>): void {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value))
}

/**
 * Sets no centre on the circles; the fractions travel in `data-position`, for example as `0.5,1`.
 */
export function createResizePoints(points: readonly ResizePoint[], borderWidth = 0): SVGCircleElement[] {
  return points.map(({ customClass, position }) => {
    const circle = createSvgElement('circle', 'resize-point', customClass)
    // The radius grows with the border: a width of 4 gives 7, while 0 to 2 give the minimum of 5.
    setAttributes(circle, {
      r: Math.max(borderWidth + 3, MIN_HANDLE_RADIUS),
      'data-position': position.join(','),
      [`data-${ViewerEventName.DISABLE_DRAWING}`]: 'true',
    })
    return circle
  })
}
