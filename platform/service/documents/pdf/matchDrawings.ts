import type { Drawing, LayoutPicture } from '@platform/pdf-engine/layout/PageLayout'

/** In points. So far apart one program sets the same lines twice, when it fits them to whole pixels. */
const TOLERANCE = 0.4
/** How much a colour may differ, of 255. */
const COLOR_TOLERANCE = 24

/** A drawing on a grid, on which near points are found. */
interface Plotted extends Pick<LayoutPicture, 'hash'> {
  columns: number
  rows: number
  drawing: Drawing
  /** For each outline the cells that it has points in. */
  cells: Set<number>[]
}

const cellAt = (column: number, row: number) => column * 65_536 + row

function plot(hash: string, drawing: Drawing): Plotted {
  const { width, height, outlines } = drawing
  return {
    hash,
    drawing,
    columns: width / TOLERANCE,
    rows: height / TOLERANCE,
    cells: outlines.map(({ points }) => {
      const cells = new Set<number>()
      for (let at = 0; at < points.length; at += 2)
        cells.add(cellAt(Math.floor(points[at] / TOLERANCE), Math.floor(points[at + 1] / TOLERANCE)))
      return cells
    }),
  }
}

const areAlike = (a: number, b: number) =>
  [0, 8, 16].every((shift) => Math.abs(((a >> shift) & 255) - ((b >> shift) & 255)) <= COLOR_TOLERANCE)

/** Whether each point of one drawing has one of the same colour near it in the other, when both are as large. */
function isIn({ drawing: { width, height, outlines } }: Plotted, { drawing, columns, rows, cells }: Plotted): boolean {
  return outlines.every(({ color, points }) => {
    const alike = cells.filter((_, index) => areAlike(color, drawing.outlines[index].color))
    const isNear = (x: number, y: number) => {
      for (let column = x - 1; column <= x + 1; column++)
        for (let row = y - 1; row <= y + 1; row++)
          if (alike.some((places) => places.has(cellAt(column, row)))) return true
      return false
    }
    for (let at = 0; at < points.length; at += 2) {
      const [x, y] = [(points[at] / width) * columns, (points[at + 1] / height) * rows]
      if (!isNear(Math.floor(x), Math.floor(y))) return false
    }
    return true
  })
}

/** Gives drawings that look alike, however large they are, one hash. The result tells the new hash for each old one. */
export function matchDrawings(pictures: readonly LayoutPicture[]): Map<string, string> {
  const names = new Map<string, string>()
  const known: Plotted[] = []
  for (const { hash, drawing } of pictures) {
    if (!drawing || names.has(hash)) continue
    const plotted = plot(hash, drawing)
    const same = known.find((other) => isIn(plotted, other) && isIn(other, plotted))
    names.set(hash, same?.hash ?? hash)
    if (!same) known.push(plotted)
  }
  for (const picture of pictures) picture.hash = names.get(picture.hash) ?? picture.hash
  return names
}
