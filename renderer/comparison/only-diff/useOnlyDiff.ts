import { computed, nextTick, shallowReactive, shallowRef, watch } from 'vue'
import { awaitNextTask } from '@/base/timing/awaitNextTask'
import type { DiffId, Side } from '@/session/protocol/DiffRecord'
import type { OrEmpty } from '@/store/OrEmpty'
import { findActiveIcon } from '../control-bar/findActiveIcon'
import { layoutTop } from '../control-bar/layoutTop'
import type { DocSize } from '../documentPosition'
import { SIDES } from '../ShownDiff'
import { bindTo } from '../selection/bindTo'
import { createPlacing } from '../selection/createPlacing'
import type { DifferenceSelection } from '../selection/useDifferenceSelection'
import { isWheelJumpOn, useWheelStep } from '../selection/useWheelStep'
import type { CompareView } from '../useCompareView'
import type { ViewLines } from '../useViewLines'

/**
 * The mode that shows the differences as pictures, between which a strip of its own stands. It shares the current
 * difference with the pages behind it, so entering and leaving only have to bring that one on screen.
 */
export function useOnlyDiff(view: CompareView, selection: DifferenceSelection, lines: ViewLines) {
  const { scrollTo, isAsPlaced } = createPlacing()
  const onlyDiffDocumentReady = shallowReactive({ left: false, right: false })
  const leftOnlyDiffDocSize = shallowRef<OrEmpty<DocSize>>({})
  const isShown = computed(() => view.isOnlyShowDiffs && onlyDiffDocumentReady.left && onlyDiffDocumentReady.right)

  const paneOf = (side: Side) => view.pdfViewers[side]?.onlyDiffPane
  /** What begins level with a difference's first picture, and is quicker to measure. */
  const getDiffDom = (id: DiffId) => paneOf('left')?.getDiffDom(id)?.closest<HTMLElement>('.diff-container')

  watch(
    () => view.isOnlyShowDiffs,
    async (isOn) => {
      lines.clearSVGPolyline()
      await nextTick()
      if (!isOn) selection.refreshDiffControlBarActiveAndSvgPolyline()
    },
  )
  // With a thousand differences these steps are too much for one task.
  watch(isShown, async () => {
    await awaitNextTask()
    placeIcons()
    await awaitNextTask()
    if (isShown.value) showCurrentDiff()
    await awaitNextTask()
    if (!isShown.value) return
    if (view.currentDiffIndex === -1) changeCurrentOnlyDiff(0)
    view.emit('only-diff-dom-ready')
  })
  // A new filter, or the switch to the current difference alone, shows other entries.
  watch([() => view.filteredDiffResult, () => view.isOnlyShowCurrentDiff], layOut)
  // The pictures shrink with the window, and beside the difference list.
  watch(
    () => paneOf('left'),
    (pane, _, onCleanup) => {
      const observer = new ResizeObserver(layOut)
      if (pane?.scrollContainer) observer.observe(pane.scrollContainer)
      onCleanup(() => observer.disconnect())
    },
    { flush: 'post' },
  )
  // Another document brings another pane.
  for (const side of SIDES) {
    watch(
      () => paneOf(side),
      () => {
        onlyDiffDocumentReady[side] = false
      },
      { flush: 'sync' },
    )
  }

  function onOnlyDiffDomReady(seat: Side) {
    onlyDiffDocumentReady[seat] = true
  }

  async function layOut() {
    await nextTick()
    placeIcons()
    await nextTick()
    if (isShown.value) showCurrentDiff()
  }

  /** Has the strip lay its icons out beside the pictures as they stand now. */
  function placeIcons() {
    const [list, strip] = [paneOf('left')?.list, view.onlyDiffControlsBar]
    if (!isShown.value || !list || !strip) return
    leftOnlyDiffDocSize.value = { headerHeight: layoutTop(list) - layoutTop(strip), docHeight: list.offsetHeight }
  }

  async function changeCurrentOnlyDiff(wanted: number | string) {
    const index = Number(wanted)
    const entry = view.filteredDiffResult[index]
    if (!entry) return
    selection.rememberInAddress(entry.id)
    view.currentDiffIndex = index
    view.emit('change-current-diff', entry.id, index)
    if (view.isOnlyShowCurrentDiff) return layOut()
    await nextTick()
    showCurrentDiff()
  }

  function showCurrentDiff() {
    const [strip, icon] = [view.onlyDiffControlsBar, findActiveIcon(view.onlyDiffControlsBar)]
    if (strip && icon) scrollTo(strip, icon.offsetTop - (strip.clientHeight - icon.offsetHeight) / 2)
    followStrip()
  }

  /** Sets the current difference's first picture level with its icon, in both panes. */
  function followStrip() {
    const strip = view.onlyDiffControlsBar
    const icon = findActiveIcon(strip)?.getBoundingClientRect()
    for (const side of SIDES) {
      const container = paneOf(side)?.scrollContainer
      const picture = view.currentDiff && paneOf(side)?.getDiffDom(view.currentDiff.id)?.getBoundingClientRect()
      if (!container || !strip) continue
      if (icon && picture) scrollTo(container, container.scrollTop + picture.top - icon.top)
      else if (side === 'left') scrollTo(container, strip.scrollTop)
    }
    lines.refreshDefaultSvgPolyLine()
  }

  // Scrolling goes as with the pages: the strip leads both panes, the left pane the strip, the right pane nothing.
  bindTo(
    () => paneOf('left')?.scrollContainer,
    (on, container) =>
      on('scroll', () => {
        const strip = view.onlyDiffControlsBar
        if (strip && !isAsPlaced(container)) scrollTo(strip, container.scrollTop)
        lines.refreshDefaultSvgPolyLine()
      }),
  )
  bindTo(
    () => paneOf('right')?.scrollContainer,
    (on) => on('scroll', () => lines.renderSVGPolyline('right')),
  )
  const gotoNextOnlyDiff = useWheelStep(() => view.currentDiffIndex, changeCurrentOnlyDiff)
  bindTo(
    () => view.onlyDiffControlsBar,
    (on, strip) => {
      on('scroll', () => {
        if (!isAsPlaced(strip) && !isWheelJumpOn()) followStrip()
      })
      on('wheel', gotoNextOnlyDiff)
    },
  )

  return { leftOnlyDiffDocSize, getDiffDom, onOnlyDiffDomReady, changeCurrentOnlyDiff }
}
