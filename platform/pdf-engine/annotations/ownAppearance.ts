import { chunk } from 'lodash-es'
import { entriesOf, itemsOf, numberOf, numbersOf, type PdfDictionary, textOf } from '../objects/PdfValue'
import { TABLE } from './annotationKinds'

type Segment = [x1: number, y1: number, x2: number, y2: number]

interface Grid {
  hLines: number[]
  vLines: number[]
  spanCellData: [row: number, column: number][][]
}

const TABLE_LINE_WIDTH = 1

/** Line endings as the viewer shows them, in widths of the line, which comes along the x axis and ends at 0 0. */
const LINE_ENDINGS = new Map([
  ['Square', '-3 -3 6 6 re B'],
  ['Circle', '3 0 m 3 1.66 1.66 3 0 3 c -1.66 3 -3 1.66 -3 0 c -3 -1.66 -1.66 -3 0 -3 c 1.66 -3 3 -1.66 3 0 c b'],
  ['Diamond', '-3 0 m 0 3 l 3 0 l 0 -3 l b'],
  ['OpenArrow', '-5.2 3 m 0 0 l -5.2 -3 l S'],
  ['ClosedArrow', '-5.2 3 m 0 0 l -5.2 -3 l b'],
  ['Butt', '0 3 m 0 -3 l S'],
  ['ROpenArrow', '5.2 3 m 0 0 l 5.2 -3 l S'],
  ['RClosedArrow', '5.2 3 m 0 0 l 5.2 -3 l b'],
  ['Slash', '-1.5 -2.6 m 1.5 2.6 l S'],
])

const write = (...numbers: number[]) => numbers.map((number) => Number(number.toFixed(3))).join(' ')

/** A rectangle just inside the points' bounds, where the annotation's rect does not cut the stroke. */
function frame(coordinates: readonly number[], width: number): string {
  const [xs, ys] = [0, 1].map((axis) => coordinates.filter((_, index) => index % 2 === axis))
  const [x, y] = [Math.min(...xs), Math.min(...ys)]
  return `${write(x + width / 2, y + width / 2, Math.max(...xs) - x - width, Math.max(...ys) - y - width)} re`
}

/** The right and the lower edge of each cell, where a neighbour lies there that is not merged with it. */
function innerLines([x1, y1, x2, y2]: readonly number[], { hLines, vLines, spanCellData }: Grid): Segment[] {
  const [left, top] = [Math.min(x1, x2), Math.max(y1, y2)]
  const xs = [left, ...vLines.map((offset) => left + offset), Math.max(x1, x2)]
  const ys = [top, ...hLines.map((offset) => top - offset), Math.min(y1, y2)]
  const groups = new Map(spanCellData.flatMap((group) => group.map((cell) => [cell.join(), group] as const)))
  const groupOf = (row: number, column: number) => groups.get([row, column].join()) ?? [row, column]

  const segments: Segment[] = []
  for (let row = 0; row <= hLines.length; row++) {
    for (let column = 0; column <= vLines.length; column++) {
      const [own, right, bottom] = [groupOf(row, column), xs[column + 1], ys[row + 1]]
      if (column < vLines.length && own !== groupOf(row, column + 1)) segments.push([right, ys[row], right, bottom])
      if (row < hLines.length && own !== groupOf(row + 1, column)) segments.push([xs[column], bottom, right, bottom])
    }
  }
  return segments
}

/**
 * The ending of a line that comes from another point. PDFium's own gets lost in other programs where the line is level
 * or upright: the numbers of its direction have exponents, which PDF doesn't have.
 */
function lineEnding(name: string | undefined, [x, y]: number[], [fromX, fromY]: number[], width: number): string[] {
  const shape = LINE_ENDINGS.get(name ?? '')
  const angle = Math.atan2(y - fromY, x - fromX)
  const [cos, sin] = [Math.cos(angle) * width, Math.sin(angle) * width]
  return shape ? [`q ${write(cos, sin, -sin, cos, x, y)} cm 1 w ${shape} Q`] : []
}

/**
 * The appearance, as a content stream, of what the viewer shows otherwise than PDFium draws it; nothing for the
 * rest. `left` is the left edge of the page's box, from which the entries count.
 */
export function ownAppearance(entries: PdfDictionary, left: number): string | undefined {
  const subtype = textOf(entries.Subtype)
  // A reply stands in its thread. With a note's icon it would hide the text that it is about.
  if (subtype === 'Text' && entries.IRT) return 'q Q'

  const [red = 0, green = 0, blue = 0] = numbersOf(entries.C)
  const color = write(red, green, blue)
  function stroke(width: number, paths: string[]) {
    // the name under which PDFium provides the annotation's opacity
    const opacity = (numberOf(entries.CA) ?? 1) < 1 ? '/GS gs ' : ''
    return `q ${opacity}1 0 0 1 ${write(left)} 0 cm ${color} RG ${write(width)} w ${paths.join(' ')} S Q`
  }

  const points = chunk(numbersOf(entries.L ?? entries.Vertices), 2)
  if (entries.LE && points.length > 1) {
    const { W, D } = entriesOf(entries.BS)
    const width = numberOf(W) || 1
    const [start, end] = itemsOf(entries.LE).map(textOf)
    return stroke(width, [
      `${color} rg`,
      ...lineEnding(start, points[0], points[1], width),
      ...lineEnding(end, points[points.length - 1], points[points.length - 2], width),
      `[${write(...numbersOf(D))}] 0 d`,
      ...points.map(([x, y], index) => `${write(x, y)} ${index ? 'l' : 'm'}`),
    ])
  }

  if (subtype === 'Highlight' && textOf(entries.Subj) === 'Rect') {
    const width = (numberOf(entriesOf(entries.BS).W) || 2) / 2
    return stroke(
      width,
      chunk(numbersOf(entries.QuadPoints), 8).map((quad) => frame(quad, width)),
    )
  }
  const grid = subtype === TABLE && textOf(entries.QELGrid)
  if (!grid) return undefined
  const rect = numbersOf(entries.Rect)
  const lines = innerLines(rect, JSON.parse(grid)).map(([x1, y1, x2, y2]) => `${write(x1, y1)} m ${write(x2, y2)} l`)
  return stroke(TABLE_LINE_WIDTH, [frame(rect, TABLE_LINE_WIDTH), ...lines])
}
