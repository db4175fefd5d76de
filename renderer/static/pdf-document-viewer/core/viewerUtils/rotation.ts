import type { Point, Rect } from './geometry'

/** A size in any unit, and degrees in multiples of 90. Positive turns clockwise on the screen. */
export interface RotatedBox {
  width: number
  height: number
  rotation: number
}

export type GridCell = [row: number, column: number]

/** Negative rotations stay negative: they mean "back from the rotated page". */
export function normalizeRotation(rotation: number): number {
  return rotation >= 360 ? rotation % 360 : rotation
}

/**
 * The box is always the unrotated page. A positive rotation maps a point of that page into the
 * rotated one, a negative rotation maps a point of the rotated page back.
 */
export function rotatePoint(page: RotatedBox, point: Readonly<Point>): Point {
  const [x, y] = rotateRect(page, [point[0], point[1], point[0], point[1]])
  return [x, y]
}

/** Turns a rect as `rotatePoint` turns a point. A normalised rect stays normalised. */
export function rotateRect({ width, height, rotation }: RotatedBox, rect: Readonly<Rect>): Rect {
  const startsSideways = rotation < 0 && rotation % 180 !== 0
  const box = startsSideways ? { width: height, height: width, rotation } : { width, height, rotation }
  return turn<Rect>(box, [...rect], ([x1, y1, x2, y2], w, h) =>
    rotation > 0 ? [h - y2, x1, h - y1, x2] : [y1, w - x2, y2, w - x1],
  )
}

/** The counts are those of the grid in which the cells are given. */
export function rotateGridPoints(
  groups: GridCell[][],
  rowCount: number,
  columnCount: number,
  rotation: number,
): GridCell[][] {
  return turn({ width: columnCount, height: rowCount, rotation }, groups, (current, columns, rows) =>
    current.map((group) =>
      group.map(([row, column]): GridCell => (rotation > 0 ? [column, rows - 1 - row] : [columns - 1 - column, row])),
    ),
  )
}

/**
 * `positions` are distances of grid lines from the top ('H') or the left edge ('V') of the box in
 * which they are given. Ascending order is kept; the direction alternates with every quarter turn.
 */
export function rotateLinePositions(box: RotatedBox, positions: number[], direction: 'H' | 'V'): number[] {
  const clockwise = box.rotation > 0
  return turn(box, { lines: positions, horizontal: direction === 'H' }, ({ lines, horizontal }, width, height) => {
    const extent = horizontal ? height : width
    const mirrored = horizontal === clockwise
    return { lines: mirrored ? lines.map((line) => extent - line).reverse() : lines, horizontal: !horizontal }
  }).lines
}

/** Applies `step` once per quarter turn, telling it the size that the box has before that turn. */
function turn<T>(
  { width, height, rotation }: RotatedBox,
  value: T,
  step: (value: T, width: number, height: number) => T,
): T {
  const quarterTurns = (Math.abs(rotation) / 90) % 4
  let turned = value
  for (let done = 0; done < quarterTurns; done++) {
    turned = done % 2 === 0 ? step(turned, width, height) : step(turned, height, width)
  }
  return turned
}
