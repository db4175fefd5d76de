import { heightOf, sharedBox, widthOf } from '../../boxes'
import type { Box } from '../../PageLayout'
import { contrast, VISIBLE, WHITE } from '../findHiddenText'
import type { Shape } from './Shape'

/** In points: the lines of a table lie so far inside the shading of its cells. */
const EDGE = 1

const isWhite = ({ fill, stroke }: Shape) => !stroke && fill !== undefined && contrast(fill, WHITE) <= VISIBLE

function isCovered(box: Box, cover: Box): boolean {
  const [across, down] = [widthOf, heightOf].map((sizeOf) => Math.min(EDGE, sizeOf(cover) / 2))
  const inside: Box = [cover[0] + across, cover[1] + down, cover[2] - across, cover[3] - down]
  const shared = sharedBox(box, inside)
  return widthOf(shared) >= 0 && heightOf(shared) >= 0
}

/**
 * A page's shapes without those that are white on the blank page, as the shading of words and cells may be: nobody sees
 * them. Whatever covers another shape or an image stays.
 */
export function leaveOutBlanks(shapes: readonly Shape[], images: readonly Box[]): Shape[] {
  const seen: Shape[] = []
  for (const shape of shapes) {
    const covers = (box: Box) => isCovered(box, shape.box)
    if (!isWhite(shape) || images.some(covers) || seen.some(({ box }) => covers(box))) seen.push(shape)
  }
  return seen
}
