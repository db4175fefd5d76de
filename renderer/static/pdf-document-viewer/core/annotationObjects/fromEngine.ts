import type { EngineValue } from '@engine/EngineAnnotationObjects'
import { PDFDateString } from '../library/pdfLibrary'
import { flipRectY, type Point, type Rect, type XYPoint } from '../viewerUtils'
import type { EngineNumbers } from './AnnotationDictionary'

// `view` is the page's view box. An incomplete group at the end of a list of numbers is dropped.

type Numbers = readonly EngineValue<number>[]

/** Files hold colours with few decimals: 72/255 comes back as 71.999 and must not lose a step each time. */
const COLOR_ROUNDING_SLACK = 0.01

export function fromEngineNumbers(numbers: Numbers = []): number[] {
  return numbers.map(({ data }) => data ?? 0)
}

export function fromEngineLineCoordinates(numbers: Numbers, view: Readonly<Rect>): Rect {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = fromEngineNumbers(numbers)
  return flipRectY([x1, y1, x2, y2], view)
}

export function fromEngineVertices(numbers: Numbers, view: Readonly<Rect>): Point[] {
  return inGroupsOf(2, fromEngineNumbers(numbers)).map(([x, y]) => [x, view[3] - y])
}

export function fromEngineQuadPoints(numbers: Numbers, view: Readonly<Rect>): XYPoint[][] | undefined {
  const quads = inGroupsOf(4, fromEnginePath(numbers, view))
  return quads.length > 0 ? quads : undefined
}

/** The strokes as JSON text, which is how a record holds them. */
export function fromEngineInkList(arrays: readonly EngineNumbers[], view: Readonly<Rect>): string {
  return JSON.stringify(arrays.map(({ data = [] }) => fromEnginePath(data, view)))
}

/** Red, green and blue from 0 to 255 of a grey, RGB or CMYK colour; nothing for "transparent". */
export function fromEngineColor(numbers?: Numbers): number[] | undefined {
  const components = fromEngineNumbers(numbers)
  return toRgb(components)?.map((value) => Math.trunc(value * 255 + COLOR_ROUNDING_SLACK))
}

/** Milliseconds since 1970; nothing for a text that is no date. */
export function fromPdfDateString(text?: string): number | undefined {
  return PDFDateString.toDateObject(text ?? '')?.getTime()
}

function toRgb(components: number[]): number[] | undefined {
  switch (components.length) {
    case 1:
      return [components[0], components[0], components[0]]
    case 3:
      return components
    case 4:
      return components.slice(0, 3).map((ink) => 1 - Math.min(1, ink + components[3]))
    default:
      return undefined
  }
}

function fromEnginePath(numbers: Numbers, view: Readonly<Rect>): XYPoint[] {
  return fromEngineVertices(numbers, view).map(([x, y]) => ({ x, y }))
}

function inGroupsOf<T>(size: number, items: readonly T[]): T[][] {
  return Array.from({ length: Math.floor(items.length / size) }, (_, group) =>
    items.slice(group * size, (group + 1) * size),
  )
}
