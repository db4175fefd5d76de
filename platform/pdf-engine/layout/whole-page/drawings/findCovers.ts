import { heightOf, sharedBox, widthOf } from '../../boxes'
import type { Box, LayoutLine } from '../../PageLayout'
import { textIn } from './followsText'
import { isThin, type Shape } from './Shape'

/** In points: a border may reach so far over the picture beside it. */
const EDGE = 2

/** Something painted on the page, with its place in the order of painting. */
interface Painted {
  box: Box
  turn: number
}

/**
 * The filled boxes that hide part of a picture, as one that is laid over a signature. A picture that text is written on is
 * the background of a page, where cells and words are shaded.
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
  const covers = ({ box }: Shape, picture: Painted) => {
    const shared = sharedBox(box, picture.box)
    return widthOf(shared) > EDGE && heightOf(shared) > EDGE
  }
  return new Set(
    shapes.filter(
      (shape) =>
        shape.fill &&
        !isThin(shape.box) &&
        inFront.some((picture) => turnOf(shape) > picture.turn && covers(shape, picture)) &&
        textIn(shape.box, lines).length === 0,
    ),
  )
}
