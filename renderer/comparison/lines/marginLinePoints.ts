import { bentLinePoints, type Edges, endsOf, type LinePoint } from './bentLinePoints'

/** From a mark to its icon, slanting in the margin beside the page where there is one. */
export function getLeftViewerWithControlBarPoints(
  viewer: Edges,
  page: Edges,
  mark: Edges,
  icon: Edges,
): LinePoint[] | undefined {
  if (icon.left <= mark.right) return undefined
  if (viewer.right <= page.right) return bentLinePoints('left', mark, icon)
  const [start, end] = endsOf('left', mark, icon)
  return [start, [page.right, start[1]], [(page.right + viewer.right) / 2, end[1]], end]
}

/** From an icon to its mark: the mirror image of the left line. */
export function getRightViewerWithControlBarPoints(
  viewer: Edges,
  page: Edges,
  mark: Edges,
  icon: Edges,
): LinePoint[] | undefined {
  if (mark.left <= icon.right) return undefined
  if (page.left <= viewer.left) return bentLinePoints('right', mark, icon)
  const [start, end] = endsOf('right', mark, icon)
  return [start, [(viewer.left + page.left) / 2, start[1]], [page.left, end[1]], end]
}
