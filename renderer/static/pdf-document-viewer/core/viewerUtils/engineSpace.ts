import type { Point, Rect, XYPoint } from './geometry'

// The viewer's y grows downward from the top of the page, that of an annotation dictionary upward.
// `view` is the page's view box in points.

export interface EngineNumber {
  _type: 2
  data: number
}

export interface EngineNumberArray {
  _type: 5
  data: EngineNumber[]
}

export function toEngineNumber(data: number): EngineNumber {
  return { _type: 2, data }
}

/** Serves both directions. The corners keep their order, so a normalised rect comes back upside down. */
export function flipRectY([x1, y1, x2, y2]: Readonly<Rect>, view: Readonly<Rect>): Rect {
  return [x1, view[3] - y1, x2, view[3] - y2]
}

export function toEngineLineCoordinates(line: Readonly<Rect>, view: Readonly<Rect>): EngineNumber[] {
  return flipRectY(line, view).map(toEngineNumber)
}

export function toEngineVertices(vertices: readonly Readonly<Point>[], view: Readonly<Rect>): EngineNumber[] {
  return vertices.flatMap(([x, y]) => [x, view[3] - y]).map(toEngineNumber)
}

export function toEngineQuadPoints(
  quads: readonly (readonly XYPoint[])[],
  view: Readonly<Rect>,
): EngineNumber[] | undefined {
  const numbers = toEnginePath(quads.flat(), view)
  return numbers.length > 0 ? numbers : undefined
}

export function toEngineInkList(paths: readonly (readonly XYPoint[])[], view: Readonly<Rect>): EngineNumberArray[] {
  return paths.map((path) => ({ _type: 5, data: toEnginePath(path, view) }))
}

function toEnginePath(points: readonly XYPoint[], view: Readonly<Rect>): EngineNumber[] {
  return toEngineVertices(
    points.map(({ x, y }) => [x, y]),
    view,
  )
}

/** Local time with its offset, as in `D:20240203040506+08'00'`. */
export function toPdfDateString(time: number | Date): string {
  const date = new Date(time)
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  const clock = [date.getMonth() + 1, date.getDate(), date.getHours(), date.getMinutes(), date.getSeconds()]
  const minutesBehind = date.getTimezoneOffset()
  const offset = Math.abs(minutesBehind)
  const zone = `${minutesBehind > 0 ? '-' : '+'}${twoDigits(Math.floor(offset / 60))}'${twoDigits(offset % 60)}'`
  return `D:${date.getFullYear()}${clock.map(twoDigits).join('')}${zone}`
}
