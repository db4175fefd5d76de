import { debounce } from 'lodash-es'
import { onMounted, onScopeDispose, shallowRef } from 'vue'
import type { PagePosition } from './popupListLayout'

/** In milliseconds. Zooming with the wheel and dragging the window's edge come as bursts of changes. */
const SETTLE_TIME = 100

export interface PageSource {
  /** The viewer's scrolling element, which holds the page container. */
  container: HTMLElement
  getCurrentPageNumber: () => number | undefined
}

/** The pages that stand side by side. In a view that scrolls sideways each counts as a row of its own. */
function groupByRow(pages: HTMLElement[], scrollsSideways: boolean): HTMLElement[][] {
  const rows: HTMLElement[][] = []
  for (const page of pages) {
    const before = rows.at(-1)?.at(-1)
    const isBeside = before && !scrollsSideways && page.offsetTop < before.offsetTop + before.offsetHeight / 2
    if (isBeside) rows.at(-1)?.push(page)
    else rows.push([page])
  }
  return rows
}

/** Measures a viewer's pages, and calls `onMoved` when a zoom, a turn or another view has changed where they are. */
export function usePagePositions(source: PageSource, onMoved: () => void) {
  /** By page index. A view of single pages has only those that it shows. */
  const pagePositions = shallowRef<PagePosition[]>([])
  /** The column beside the current page's row, in CSS pixels of the page container. */
  const containerPos = shallowRef({ left: 0, height: 0 })
  const lifetime = new AbortController()

  const findPageContainer = () => source.container.querySelector<HTMLElement>('.pdfViewer')
  const scrollsSideways = () => findPageContainer()?.classList.contains('scrollHorizontal') ?? false
  const rightOfCurrentRow = (pages: PagePosition[]) => pages.at((source.getCurrentPageNumber() || 1) - 1)?.right ?? 0

  function updatePagePositions() {
    const pageContainer = findPageContainer()
    if (!pageContainer) return
    const pages = [...pageContainer.querySelectorAll<HTMLElement>('.page[data-page-number]')]
    const positions: PagePosition[] = []
    for (const row of groupByRow(pages, scrollsSideways())) {
      const right = Math.max(...row.map((page) => page.offsetLeft + page.offsetWidth))
      for (const { dataset, offsetTop: top, offsetHeight: height } of row) {
        positions[Number(dataset.pageNumber) - 1] = { top, height, right }
      }
    }
    const left = rightOfCurrentRow(positions)
    containerPos.value = { left, height: pageContainer.offsetHeight }
    pagePositions.value = positions.map((page) => ({ ...page, right: page.right - left }))
  }

  const onSettled = debounce(onMoved, SETTLE_TIME)
  /** The row that has come into sight may be wider than the one that the column stands beside. */
  const onScrolled = debounce(() => {
    if (!scrollsSideways() && rightOfCurrentRow(pagePositions.value) !== 0) onMoved()
  }, SETTLE_TIME)
  const resizes = new ResizeObserver(() => onSettled())
  const exchanges = new MutationObserver(() => onSettled())

  onMounted(() => {
    updatePagePositions()
    const pageContainer = findPageContainer()
    if (!pageContainer) return
    resizes.observe(pageContainer)
    exchanges.observe(pageContainer, { childList: true })
    source.container.addEventListener('scroll', onScrolled, { signal: lifetime.signal, passive: true })
  })

  onScopeDispose(() => {
    lifetime.abort()
    resizes.disconnect()
    exchanges.disconnect()
    onSettled.cancel()
    onScrolled.cancel()
  })

  return { pagePositions, containerPos, updatePagePositions }
}
