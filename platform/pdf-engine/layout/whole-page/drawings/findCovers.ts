import { heightOf, sharedBox, widthOf } from '../../boxes'
import type { Box, LayoutLine } from '../../PageLayout'
import { textIn } from './followsText'
import { isThin, longSide, type Shape } from './Shape'

/** In points: a border may reach so far over the picture beside it. */
const EDGE = 2
/** A share of its height or width. */
const BLANK = 0.1
const HALF = 0.5

/** Something painted on the page, with its place in the order of painting. */
interface Painted {
  box: Box
  turn: number
}

/** Whether a box hides part of a picture. */
function hides({ box, fill }: Shape, picture: Painted): boolean {
  const shared = sharedBox(box, picture.box)
  return fill !== undefined && !isThin(box) && widthOf(shared) > EDGE && heightOf(shared) > EDGE
}

/**
 * Whether a line goes across a picture. That of a table, which the picture may reach over, goes on beside it, and so does the
 * one below a page's header, which the picture's blank edge may reach over.
 */
function strikesOut({ box }: Shape, picture: Painted): boolean {
  const along = widthOf(box) > heightOf(box) ? 0 : 1
  const across = 1 - along
  const [length, breadth] = [along, across].map((axis) => picture.box[axis + 2] - picture.box[axis])
  const edge = longSide(box) > length ? Math.max(EDGE, BLANK * breadth) : EDGE
  const isInside = box[across] > picture.box[across] + edge && box[across + 2] < picture.box[across + 2] - edge
  const shared = Math.min(box[along + 2], picture.box[along + 2]) - Math.max(box[along], picture.box[along])
  return isThin(box) && isInside && shared > HALF * Math.max(length, longSide(box))
}

/**
 * What hides part of a picture or strikes it out, as a box or a line that is laid over a signature. A picture that text is
 * written on is the background of a page, where cells and words are shaded.
 */
export function findCovers(
  shapes: readonly Shape[],
  turnOf: (shape: Shape) => number,
  pictures: readonly Painted[],
  lines: readonly LayoutLine[],
): Set<Shape> {
  const inFront = pictures.filter(
    ({ box, turn }) => !textIn(box, lines).some(({ chars }) => chars.some((char) => (char.turn ?? 0) > turn)),
  )
  return new Set(
    shapes.filter(
      (shape) =>
        inFront.some(
          (picture) => turnOf(shape) > picture.turn && (hides(shape, picture) || strikesOut(shape, picture)),
        ) && textIn(shape.box, lines).length === 0,
    ),
  )
}
