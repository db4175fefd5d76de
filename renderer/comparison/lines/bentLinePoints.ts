import type { Side } from '@/session/protocol/DiffRecord'

/** Everything here is in CSS pixels of the window. */
export type LinePoint = [x: number, y: number]
export type Edges = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>

export function middleOf({ top, bottom }: Edges): number {
  return (top + bottom) / 2
}

/**
 * A line from an anchor to its icon: level beside the anchor for three fifths of the way, slanting for one, level
 * beside the icon for the last. An anchor that reaches under the strip is joined at the icon's edge.
 */
export function bentLinePoints(side: Side, anchor: Edges, icon: Edges): LinePoint[] {
  const [[startX, startY], [endX, endY]] = endsOf(side, anchor, icon)
  const fifth = (endX - startX) / 5
  const slantX = startX + (side === 'left' ? 3 : 1) * fifth
  return [
    [startX, startY],
    [slantX, startY],
    [slantX + fifth, endY],
    [endX, endY],
  ]
}

export function endsOf(side: Side, anchor: Edges, icon: Edges): [start: LinePoint, end: LinePoint] {
  if (side === 'left') {
    return [
      [Math.min(anchor.right, icon.left), middleOf(anchor)],
      [icon.left, middleOf(icon)],
    ]
  }
  return [
    [icon.right, middleOf(icon)],
    [Math.max(anchor.left, icon.right), middleOf(anchor)],
  ]
}
