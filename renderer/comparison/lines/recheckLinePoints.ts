import type { Side } from '@/session/protocol/DiffRecord'
import type { CompareView } from '../useCompareView'
import type { LinePoint } from './bentLinePoints'
import { findDrawnMarks } from './findDrawnMarks'
import { getDirectConnectionPoints } from './getDirectConnectionPoints'

type ReviewView = Pick<CompareView, 'root' | 'scrollContainers' | 'reviewedItem' | 'loneDocument'>

const topOf = (element: Element) => element.getBoundingClientRect().top

/**
 * The line of the key element under review: from its mark on the left to its mark on the right or, beside a lone
 * document, to its entry in the review panel. None while an end is not drawn or has scrolled out at the top.
 */
export function recheckLinePoints(view: ReviewView): LinePoint[] | undefined {
  const { reviewedItem: item, loneDocument, scrollContainers } = view
  if (!item || !scrollContainers.left) return undefined

  const findMark = (column: Side, side: Side) => {
    const [viewer, firstBox] = [scrollContainers[column], item[`${side}FirstBox`]]
    return viewer && firstBox ? findDrawnMarks(viewer, firstBox.page, item[`${side}Boxes`])?.marks[0] : undefined
  }
  const start = findMark('left', loneDocument?.annotationSeat ?? 'left')
  const end = loneDocument
    ? view.root?.querySelector('.detail-content.recheck-company-active')
    : findMark('right', 'right')
  const endPane = loneDocument ? end?.closest('.recheck-company-list') : scrollContainers.right
  if (!end || !endPane || topOf(end) < topOf(endPane)) return undefined
  return getDirectConnectionPoints(start, end, scrollContainers.left, { onlyLeftViewer: loneDocument !== undefined })
}
