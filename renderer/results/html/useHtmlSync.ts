import { throttle } from 'lodash-es'
import { computed, nextTick, onScopeDispose, type Ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { updateRouteQuery } from '@/base/address/updateRouteQuery'
import { findActiveIcon } from '@/comparison/control-bar/findActiveIcon'
import type { DocSize } from '@/comparison/documentPosition'
import { SIDES } from '@/comparison/ShownDiff'
import { bindTo } from '@/comparison/selection/bindTo'
import { createPlacing } from '@/comparison/selection/createPlacing'
import type { SelectOptions } from '@/comparison/selection/SelectOptions'
import { levelOffset, stripOffset } from '@/comparison/selection/stripOffset'
import { useDiffControlKeys } from '@/comparison/selection/useDiffControlKeys'
import { isWheelJumpOn, useWheelStep } from '@/comparison/selection/useWheelStep'
import type { DiffId, Side } from '@/session/protocol/DiffRecord'
import type { HtmlDiffItem } from '@/store/formatDiff'
import type { HtmlResultParts } from './HtmlResultParts'
import { sidewaysShift } from './sidewaysShift'
import { useHtmlLines } from './useHtmlLines'

/** In milliseconds. */
const SYNC_INTERVAL = 1000 / 60
/** A step keeps its icon this far from the window's top and bottom, in CSS pixels. */
const ICON_CLEARANCE = 100

/**
 * Keeps the strip, the two documents and the lines together. The strip leads both documents; the left document leads
 * the strip while the pointer is over it; the right document leads nothing.
 */
export function useHtmlSync(parts: HtmlResultParts, diffs: Readonly<Ref<readonly HtmlDiffItem[]>>) {
  const router = useRouter()
  const { panes } = parts
  const { scrollTo, isAsPlaced } = createPlacing()

  const currentDiffIndex = shallowRef(-1)
  const currentDiffItem = computed((): HtmlDiffItem | undefined => diffs.value[currentDiffIndex.value])
  const leftDocSize = shallowRef<DocSize>()
  /** The three scrolling elements, from the start-up on. */
  const scrollers = shallowRef<Record<Side | 'strip', HTMLElement>>()
  let isScrollLeftViewer = false
  /** The strip's height as it was last seen: what was in sight before a resize is judged by it. */
  let stripHeight = window.innerHeight

  const lines = useHtmlLines(parts, () => currentDiffItem.value)
  const renderLines = () => SIDES.forEach(lines.renderSVGPolyline)
  const locateIcon = () => findActiveIcon(scrollers.value?.strip)?.getBoundingClientRect()

  function bindDomEvents() {
    const [left, right] = SIDES.map((side) => panes[side].value?.getContentContainer())
    if (left && right) scrollers.value = { left, right, strip: parts.strip.value?.$el }
  }

  function setLeftDocSize() {
    leftDocSize.value = { headerHeight: 0, docHeight: panes.left.value?.getContentHeight() ?? 0 }
  }

  function syncHTMLViewerPositionByDiffControlBar() {
    if (!scrollers.value) return
    const [icon, diff] = [locateIcon(), currentDiffItem.value]
    for (const side of SIDES) {
      const [pane, container] = [panes[side].value, scrollers.value[side]]
      if (!icon || !diff) pane?.setContentScrollTop(scrollers.value.strip.scrollTop)
      const anchor = diff && pane?.getDiffLineAnchorElement(diff.id)?.getBoundingClientRect()
      if (!icon || !anchor) continue
      container.scrollLeft += sidewaysShift(side, anchor, window.innerWidth)
      scrollTo(container, container.scrollTop + anchor.top - icon.top)
    }
    renderLines()
  }

  /** Beside an icon at this height of the window, a long paragraph would end below its pane, maybe with what changed. */
  function isCutOff(iconTop: number): boolean {
    const id = currentDiffItem.value?.id
    return SIDES.some((side) => {
      const place = id === undefined ? undefined : panes[side].value?.getDiffLineAnchorElement(id)
      const bottom = scrollers.value?.[side].getBoundingClientRect().bottom ?? 0
      return place && place.getBoundingClientRect().height > bottom - iconTop
    })
  }

  function setDiffControlsBarPosition(inCenter: boolean) {
    const [strip, icon] = [scrollers.value?.strip, locateIcon()]
    if (!strip || !icon) return
    const place = { top: icon.top - strip.getBoundingClientRect().top + strip.scrollTop, height: icon.height }
    const lowest = window.innerHeight - ICON_CLEARANCE
    if (inCenter || icon.top < ICON_CLEARANCE || isCutOff(Math.min(icon.top, lowest)))
      scrollTo(strip, stripOffset(place, { top: 0, height: strip.clientHeight }, true))
    else scrollTo(strip, strip.scrollTop + Math.max(icon.top - lowest, 0))
  }

  /** A step that is asked for before the start-up is dropped: the start-up makes its own. */
  async function changeCurrentDiff(index: number, { inCenter = false, rerender = false }: SelectOptions = {}) {
    const diff: HtmlDiffItem | undefined = diffs.value[index]
    if (!diff || !scrollers.value || (index === currentDiffIndex.value && !rerender)) return
    if (String(diff.id) !== router.currentRoute.value.query.resultId) updateRouteQuery(router, { resultId: diff.id })
    lines.clearSVGPolyline()
    currentDiffIndex.value = index

    await Promise.all(SIDES.map((side) => panes[side].value?.checkDiffItemDom(diff)))
    await nextTick()
    if (diff !== currentDiffItem.value) return
    setDiffControlsBarPosition(inCenter)
    syncHTMLViewerPositionByDiffControlBar()
    levelIcon()
  }

  /** Where a sheet of the left document has come to its end below the icon, the icon goes to its mark. */
  function levelIcon() {
    const [strip, icon, diff] = [scrollers.value?.strip, locateIcon(), currentDiffItem.value]
    const mark = diff && panes.left.value?.getDiffLineAnchorElement(diff.id)
    const offset = strip && icon && mark && levelOffset(strip, icon, mark.getBoundingClientRect())
    if (!strip || offset === undefined || Math.abs(offset - strip.scrollTop) < 1) return
    scrollTo(strip, offset)
    syncHTMLViewerPositionByDiffControlBar()
  }

  function clearCurrentDiff() {
    currentDiffIndex.value = -1
    lines.clearSVGPolyline()
  }

  function followLeftDocument() {
    if (scrollers.value) scrollTo(scrollers.value.strip, panes.left.value?.getContentScrollTop() ?? 0)
  }

  /** The text wraps anew, or a picture has come. Whoever is reading elsewhere is not taken back to the difference. */
  async function afterResize() {
    const icon = locateIcon()
    const wasInSight = icon && icon.bottom > 0 && icon.top < stripHeight
    stripHeight = scrollers.value?.strip.clientHeight ?? 0
    setLeftDocSize()
    await nextTick()
    if (wasInSight) return changeCurrentDiff(currentDiffIndex.value, { rerender: true })
    followLeftDocument()
    renderLines()
  }

  const scrollDiffControlsBar = throttle(syncHTMLViewerPositionByDiffControlBar, SYNC_INTERVAL)
  const gotoNextDiff = useWheelStep(() => currentDiffIndex.value, changeCurrentDiff)
  useDiffControlKeys(() => currentDiffIndex.value, changeCurrentDiff)
  onScopeDispose(scrollDiffControlsBar.cancel)

  bindTo(
    () => scrollers.value?.left,
    (on, container) => {
      // The pointer may have been resting there since before the document came.
      isScrollLeftViewer = container.matches(':hover')
      // A finger never enters: it presses and scrolls, while the mouse may be resting elsewhere.
      for (const name of ['mouseenter', 'pointerdown', 'wheel'] as const) {
        on(name, () => {
          isScrollLeftViewer = true
        })
      }
      on('mouseleave', () => {
        isScrollLeftViewer = false
      })
      on('scroll', () => {
        if (isScrollLeftViewer && !isAsPlaced(container)) followLeftDocument()
        renderLines()
      })
    },
  )
  bindTo(
    () => scrollers.value?.right,
    (on) => on('scroll', () => lines.renderSVGPolyline('right')),
  )
  bindTo(
    () => scrollers.value?.strip,
    (on, strip) => {
      for (const name of ['mouseenter', 'pointerdown', 'wheel'] as const) {
        on(name, () => {
          isScrollLeftViewer = false
        })
      }
      on('wheel', gotoNextDiff)
      on('scroll', () => {
        if (!isAsPlaced(strip) && !isWheelJumpOn() && !isScrollLeftViewer) scrollDiffControlsBar()
        renderLines()
      })
    },
  )
  watch(scrollers, (bound, _, onCleanup) => {
    const observer = new ResizeObserver(afterResize)
    for (const container of bound ? [bound.left, bound.right] : []) {
      for (const element of [container, ...container.querySelectorAll('.html-page')]) observer.observe(element)
    }
    onCleanup(() => observer.disconnect())
  })

  return {
    currentDiffIndex,
    currentDiffItem,
    leftDocSize,
    bindDomEvents,
    setLeftDocSize,
    changeCurrentDiff,
    clearCurrentDiff,
    renderSVGContainer: lines.renderSVGContainer,
    getDiffDom: (id: DiffId) => panes.left.value?.getIconPlace(id),
  }
}
