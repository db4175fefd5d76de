import { areaOf, heightOf, widthOf } from '../../boxes'
import type { Box } from '../../PageLayout'
import { contrast, VISIBLE, WHITE } from '../findHiddenText'
import type { Shape } from './Shape'

/** In points: the lines of a table lie so far inside the shading of its cells. */
const EDGE = 1
/** The share of a page that its ground takes up at least. */
const WHOLE = 0.9

const isWhite = ({ fill, stroke }: Shape) => !stroke && fill !== undefined && contrast(fill, WHITE) <= VISIBLE

/** Tells what lies below a shape, and not just below its edge. */
function coverOf({ box }: Shape): (other: Box) => boolean {
  const [across, down] = [widthOf, heightOf].map((sizeOf) => Math.min(EDGE, sizeOf(box) / 2))
  const [left, top, right, bottom] = [box[0] + across, box[1] + down, box[2] - across, box[3] - down]
  return (other) => other[2] >= left && other[0] <= right && other[3] >= top && other[1] <= bottom
}

/**
 * A page's shapes without those that are white on the blank page, as the shading of words and cells may be: nobody sees
 * them. Whatever covers another shape or an image stays, and so does the ground of the whole page: a banner that reaches
 * to its edges is part of that, and no drawing.
 */
export function leaveOutBlanks(shapes: readonly Shape[], images: readonly Box[], pageArea: number): Shape[] {
  const seen: Box[] = []
  return shapes.filter((shape) => {
    const covers = coverOf(shape)
    if (isWhite(shape) && !images.some(covers) && !seen.some(covers)) return areaOf(shape.box) > WHOLE * pageArea
    seen.push(shape.box)
    return true
  })
}
