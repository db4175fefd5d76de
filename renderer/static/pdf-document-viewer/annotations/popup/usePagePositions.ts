import { debounce } from 'lodash-es'
import { onMounted, onScopeDispose, shallowRef } from 'vue'
import type { PageLayout, PagePosition } from './popupListLayout'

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

const numberOf = (page: HTMLElement) => Number(page.dataset.pageNumber)

/** Numbers the rows. In a view of one row at a time, the others hold as many pages as that one: one, or a pair. */
function numberRows(rows: HTMLElement[][]): PageLayout['rowOf'] {
  const shown = new Map(rows.flatMap((row, index) => row.map((page) => [numberOf(page), index])))
  const [first = 1, second] = shown.keys()
  const isPair = rows.at(0)?.at(0)?.closest('.spread')
  // A cover that stands alone is the right page of its pair.
  const left = isPair && first === 1 && !second ? 0 : first
  return (pageNumber) => shown.get(pageNumber) ?? Math.floor((pageNumber - left) / (isPair ? 2 : 1))
}

/** Measures a viewer's pages, and calls `onMoved` when a zoom, a turn or another view has changed where they are. */
export function usePagePositions(source: PageSource, onMoved: () => void) {
  const pageLayout = shallowRef<PageLayout>({
    positions: [],
    rowOf: (pageNumber) => pageNumber,
    scrollsSideways: false,
  })
  /** The column beside the current page's row, in CSS pixels of the page container. */
  const containerPos = shallowRef({ left: 0, height: 0 })
  const lifetime = new AbortController()

  const findPageContainer = () => source.container.querySelector<HTMLElement>('.pdfViewer')
  const scrollsSideways = () => findPageContainer()?.classList.contains('scrollHorizontal') ?? false
  const rightOfCurrentRow = (pages: readonly PagePosition[]) =>
    pages.at((source.getCurrentPageNumber() || 1) - 1)?.right ?? 0

  function updatePagePositions() {
    const pageContainer = findPageContainer()
    if (!pageContainer) return
    const pages = [...pageContainer.querySelectorAll<HTMLElement>('.page[data-page-number]')]
    const rows = groupByRow(pages, scrollsSideways())
    const positions: PagePosition[] = []
    for (const row of rows) {
      const right = Math.max(...row.map((page) => page.offsetLeft + page.offsetWidth))
      for (const page of row) {
        positions[numberOf(page) - 1] = { top: page.offsetTop, height: page.offsetHeight, right }
      }
    }
    const left = rightOfCurrentRow(positions)
    containerPos.value = { left, height: pageContainer.offsetHeight }
    pageLayout.value = {
      positions: positions.map((page) => ({ ...page, right: page.right - left })),
      rowOf: numberRows(rows),
      scrollsSideways: scrollsSideways(),
    }
  }

  const onSettled = debounce(onMoved, SETTLE_TIME)
  /** The row that has come into sight may be wider than the one that the column stands beside. */
  const onScrolled = debounce(() => {
    if (!scrollsSideways() && rightOfCurrentRow(pageLayout.value.positions) !== 0) onMoved()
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

  return { pageLayout, containerPos, updatePagePositions }
}
