import type { Side } from '@/session/protocol/DiffRecord'
import { store } from '@/store/store'
import { findActiveIcon } from '../control-bar/findActiveIcon'
import { firstBoxOf, SIDES } from '../ShownDiff'
import type { CompareView } from '../useCompareView'
import { createPlacing } from './createPlacing'
import { levelOffset, stripOffset } from './stripOffset'

export type Alignment = ReturnType<typeof useAlignment>

/**
 * Moves the strip and the documents. The strip mirrors the left document pixel for pixel; a document is placed by
 * setting its first mark level with the active icon, and where there is none by taking the strip's offset.
 */
export function useAlignment(view: CompareView) {
  const { scrollTo, isAsPlaced } = createPlacing()

  function locateActiveIcon(): DOMRect | undefined {
    return findActiveIcon(view.diffControlsBar)?.getBoundingClientRect()
  }

  const firstPlace = (side: Side) => view.currentDiff && firstBoxOf(view.currentDiff, side)

  function locateFirstMark(side: Side): DOMRect | undefined {
    const place = firstPlace(side)
    return place && view.pdfViewers[side]?.locateMark(place)
  }

  function setDiffControlsBarPosition(inCenter: boolean) {
    const strip = view.diffControlsBar
    const icon = locateActiveIcon()
    if (!strip || !icon) return
    const top = icon.top - strip.getBoundingClientRect().top + strip.scrollTop
    const visible = { top: strip.scrollTop, height: strip.clientHeight }
    scrollTo(
      strip,
      store.state.isDemo ? top - window.innerHeight / 2 : stripOffset({ top, height: icon.height }, visible, inCenter),
    )
  }

  function alignSide(side: Side) {
    const container = view.scrollContainers[side]
    const strip = view.diffControlsBar
    if (!container || !strip) return
    const icon = locateActiveIcon()
    const htmlViewer = view.htmlViewers[side]
    if (htmlViewer) {
      const id = view.currentDiff?.id
      const anchor = id === undefined ? undefined : htmlViewer.getDiffLineAnchorElement(id)
      if (!icon || id === undefined || !anchor) return
      // Centred first, which brings it into view sideways too. The icon need not be in the middle, though.
      htmlViewer.scrollDiffAnchorToCenter(id)
      return scrollTo(container, container.scrollTop + anchor.getBoundingClientRect().top - icon.top)
    }
    const mark = locateFirstMark(side)
    scrollTo(container, icon && mark ? container.scrollTop + mark.top - icon.top : strip.scrollTop)
  }

  function syncPDFViewerPositionByDiffControlBar(side?: Side) {
    for (const each of side ? [side] : SIDES) alignSide(each)
  }

  /** Shows the current difference on the strip and both sides at once, so that no frame has them out of step. */
  function showCurrentDiff(inCenter: boolean) {
    setDiffControlsBarPosition(inCenter)
    showOnSide('left')
    levelIcon()
    showOnSide('right')
  }

  /** Where the left document or its sheet has come to its end below the icon, the icon goes to its mark. */
  function levelIcon() {
    const [strip, icon, id] = [view.diffControlsBar, locateActiveIcon(), view.currentDiff?.id]
    const mark = id === undefined ? undefined : view.htmlViewers.left?.getDiffLineAnchorElement(id)
    if (strip && icon && mark) scrollTo(strip, levelOffset(strip, icon, mark.getBoundingClientRect()))
    const place = locateFirstMark('left')
    if (icon && place && place.top > icon.top) holdActiveIconAt(place.top)
  }

  function showOnSide(side: Side) {
    alignSide(side)
    const place = firstPlace(side)
    if (place) view.pdfViewers[side]?.revealSideways(place)
  }

  /** Takes the active icon back to this height of the window, after the icons were laid out anew. */
  function holdActiveIconAt(top: number) {
    const [strip, icon] = [view.diffControlsBar, locateActiveIcon()]
    if (strip && icon) scrollTo(strip, strip.scrollTop + icon.top - top)
  }

  function followLeftDocument() {
    // The strip stands for all sheets of a workbook, one below the other.
    const offset = view.htmlViewers.left?.getContentScrollTop() ?? view.scrollContainers.left?.scrollTop
    if (view.diffControlsBar && offset !== undefined) scrollTo(view.diffControlsBar, offset)
  }

  return {
    isAsPlaced,
    locateActiveIcon,
    syncPDFViewerPositionByDiffControlBar,
    showCurrentDiff,
    showOnSide,
    holdActiveIconAt,
    followLeftDocument,
  }
}
