import { difference, map, partition } from 'lodash-es'
import { joinTouching, TOUCH } from './joinTouching'
import { isFrame, isPlain, isThin, type Shape, type ShapeGroup, toGroup } from './Shape'

/** Whether nothing is painted but a border, and shading inside it. */
function isOutline(net: ShapeGroup): boolean {
  const border = toGroup(net.shapes.filter(({ stroke, box }) => stroke || isThin(box)))
  const isAround = border.box.every((edge, side) => Math.abs(edge - net.box[side]) <= TOUCH)
  return isAround && !isThin(net.box) && isFrame(border)
}

/** Whether four lines are the sides of one rectangle. */
function isClosed({ box, shapes }: ShapeGroup): boolean {
  return box.every((edge, side) => {
    const [opposite, along] = [(side + 2) % 4, (side + 1) % 2]
    return shapes.some(
      ({ box: own }) =>
        Math.max(Math.abs(own[side] - edge), Math.abs(own[opposite] - edge)) < 2 * TOUCH &&
        Math.max(Math.abs(own[along] - box[along]), Math.abs(own[along + 2] - box[along + 2])) < 2 * TOUCH,
    )
  })
}

/** The borders that are painted: as one shape, as four lines one after the other, or in more pieces. */
export function findOutlines(shapes: readonly Shape[]): ShapeGroup[] {
  const [lines, others] = partition(shapes.filter(isPlain), ({ box }) => isThin(box))
  const whole = [
    ...others.map((shape) => toGroup([shape])).filter(isOutline),
    ...lines.map((_, index) => toGroup(lines.slice(index, index + 4))).filter(isClosed),
  ]
  const rest = difference([...lines, ...others], map(whole, 'shapes').flat())
  return [...whole, ...joinTouching(rest).map(toGroup).filter(isOutline)]
}
