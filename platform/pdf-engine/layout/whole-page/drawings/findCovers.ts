import { heightOf, sharedBox, widthOf } from '../../boxes'
import type { Box, LayoutLine } from '../../PageLayout'
import { textIn } from './followsText'
import { isThin, longSide, type Shape } from './Shape'

/** In points: a border may reach so far over the picture beside it. */
const EDGE = 2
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

/** Whether a line goes across a picture. That of a table, which the picture may reach over, goes on beside it. */
function strikesOut({ box }: Shape, { box: [left, top, right, bottom] }: Painted): boolean {
  const shared = sharedBox(box, [left + EDGE, top + EDGE, right - EDGE, bottom - EDGE])
  const [across, down] = [widthOf(shared), heightOf(shared)]
  const length = Math.max(across / (right - left), down / (bottom - top))
  return isThin(box) && Math.min(across, down) >= 0 && length > HALF && Math.max(across, down) > HALF * longSide(box)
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
