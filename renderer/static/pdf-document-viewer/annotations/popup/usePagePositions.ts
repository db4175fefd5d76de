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

/** Measures a viewer's pages, and calls `onResized` when a zoom, a rotation or the viewer's size has moved them. */
export function usePagePositions(source: PageSource, onResized: () => void) {
  const pagePositions = shallowRef<PagePosition[]>([])
  /** The column beside the current page, in CSS pixels of the page container. */
  const containerPos = shallowRef({ left: 0, height: 0 })

  const findPageContainer = () => source.container.querySelector<HTMLElement>('.pdfViewer')
  const rightOf = (page?: HTMLElement) => (page ? page.offsetLeft + page.offsetWidth : 0)

  function updatePagePositions() {
    const pageContainer = findPageContainer()
    if (!pageContainer) return
    const pages = [...pageContainer.querySelectorAll<HTMLElement>('.page[data-page-number]')]
    const left = rightOf(pages[(source.getCurrentPageNumber() || 1) - 1])
    containerPos.value = { left, height: pageContainer.offsetHeight }
    pagePositions.value = pages.map((page) => ({
      top: page.offsetTop,
      height: page.offsetHeight,
      right: rightOf(page) - left,
    }))
  }

  const onSettled = debounce(onResized, SETTLE_TIME)
  const observer = new ResizeObserver(() => onSettled())

  onMounted(() => {
    updatePagePositions()
    const pageContainer = findPageContainer()
    if (pageContainer) observer.observe(pageContainer)
  })

  onScopeDispose(() => {
    observer.disconnect()
    onSettled.cancel()
  })

  return { pagePositions, containerPos, updatePagePositions }
}
