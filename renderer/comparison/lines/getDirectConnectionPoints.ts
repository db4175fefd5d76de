import { type Edges, type LinePoint, middleOf } from './bentLinePoints'

/** How far a line runs straight out of a mark before it turns, in CSS pixels. */
const STUB = 8
/** Where a line crosses between the documents, counted from the left viewer's width. */
const CROSSING = { from: -40, to: 60 }

interface Measurable {
  getBoundingClientRect(): Edges
}

/**
 * A line from a mark of the left document straight to one of the right, past the strip. With `onlyLeftViewer`
 * the end is an entry of a panel, which the line enters from the left.
 */
export function getDirectConnectionPoints(
  startElement: Measurable | null | undefined,
  endElement: Measurable | null | undefined,
  leftViewer: Measurable,
  { onlyLeftViewer = false } = {},
): LinePoint[] | undefined {
  if (!startElement || !endElement) return undefined
  const start = startElement.getBoundingClientRect()
  const end = endElement.getBoundingClientRect()
  const pane = leftViewer.getBoundingClientRect()
  const width = pane.right - pane.left

  const downwards = middleOf(start) < middleOf(end)
  const stub = downwards ? STUB : -STUB
  const [startX, startY] = [(start.left + start.right) / 2, downwards ? start.bottom : start.top]
  const leaving: LinePoint[] = [
    [startX, startY],
    [startX, startY + stub],
    [width + CROSSING.from, startY + stub],
  ]
  if (onlyLeftViewer) return [...leaving, [width + CROSSING.to, middleOf(end)], [end.left, middleOf(end)]]

  const [endX, endY] = [(end.left + end.right) / 2, downwards ? end.top : end.bottom]
  return [...leaving, [width + CROSSING.to, endY - stub], [endX, endY - stub], [endX, endY]]
}
