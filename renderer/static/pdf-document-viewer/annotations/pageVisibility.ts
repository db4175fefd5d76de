import type { Rect } from '@viewer/core/viewerUtils'

interface PageLike {
  readonly id: number
  readonly div: HTMLElement
}

export interface VisiblePage<View> {
  id: number
  x: number
  y: number
  view: View
  /** The visible fraction, from 0 to 1. */
  percent: number
  widthPercent: number
}

export interface VisiblePages<View> {
  first?: VisiblePage<View>
  last?: VisiblePage<View>
  views: VisiblePage<View>[]
  ids: Set<number>
}

export interface IntersectionScrollState {
  right: boolean
  down: boolean
  lastPage: number
}

const THRESHOLDS = [0, 0.25, 0.5, 0.75, 1]
/** Pages whose visible fractions are closer than this count as equally visible. */
const FRACTION_TOLERANCE = 0.001

/** How much of each page element is in sight, in any viewer, as of the last threshold that it crossed. */
const visibleFractions = new WeakMap<Element, number>()

/** Follows scrolling by what comes into the window, which also works when an ancestor of the viewer is what scrolls. */
export function watchScrollByIntersection(
  container: HTMLElement,
  callback: (state: IntersectionScrollState) => void,
  signal?: AbortSignal,
): IntersectionScrollState {
  const state = { right: true, down: true, lastPage: 1 }

  function record({ target, isIntersecting, intersectionRatio }: IntersectionObserverEntry) {
    if (!isIntersecting) return visibleFractions.delete(target)
    visibleFractions.set(target, intersectionRatio)
    const pageNumber = Number(target.getAttribute('data-page-number'))
    state.down = state.right = pageNumber > state.lastPage
    state.lastPage = pageNumber
  }

  const visibility = new IntersectionObserver(
    (reports) => {
      for (const report of reports) record(report)
      callback(state)
    },
    { threshold: THRESHOLDS },
  )
  const children = new MutationObserver((changes) => {
    for (const { addedNodes, removedNodes } of changes) {
      for (const node of removedNodes) {
        if (!(node instanceof Element)) continue
        visibility.unobserve(node)
        visibleFractions.delete(node)
      }
      for (const node of addedNodes) if (node instanceof HTMLDivElement) visibility.observe(node)
    }
  })

  const viewer = container.querySelector('.pdfViewer')
  if (viewer) children.observe(viewer, { childList: true })
  signal?.addEventListener('abort', () => {
    children.disconnect()
    visibility.disconnect()
  })
  return state
}

export function getVisiblePagesByIntersection<View extends PageLike>({
  views,
  sortByVisibility = false,
}: {
  views: readonly View[]
  sortByVisibility?: boolean
}): VisiblePages<View> {
  const visible = views.flatMap((view) => {
    const { id, div } = view
    const percent = visibleFractions.get(div)
    if (percent === undefined) return []
    return {
      id,
      x: div.offsetLeft + div.clientLeft,
      y: div.offsetTop + div.clientTop,
      view,
      percent,
      widthPercent: 100,
    }
  })
  const pages = { first: visible[0], last: visible.at(-1), views: visible, ids: new Set(visible.map(({ id }) => id)) }
  if (sortByVisibility) {
    visible.sort((a, b) => (Math.abs(a.percent - b.percent) > FRACTION_TOLERANCE ? b.percent - a.percent : a.id - b.id))
  }
  return pages
}

/** The part of the window in which an element can be seen: whatever scrolls or clips around it cuts it down. */
export function findVisibleArea(element: Element): Rect {
  const area: Rect = [0, 0, innerWidth, innerHeight]
  for (let box: Element | null = element; box && box !== document.body; box = box.parentElement) {
    const { overflow, position } = getComputedStyle(box)
    const { left, top, right, bottom } = box.getBoundingClientRect()
    if (overflow !== 'visible') {
      area[0] = Math.max(area[0], left)
      area[1] = Math.max(area[1], top)
      area[2] = Math.min(area[2], right)
      area[3] = Math.min(area[3], bottom)
    }
    if (position === 'fixed') break
  }
  return area
}

/**
 * How much of a page lies in `area` at the moment. The library keeps its current page only for as long as this is 100,
 * so the border, which every jump to a page leaves outside, doesn't count.
 */
export function measureVisiblePercent(page: HTMLElement, [x1, y1, x2, y2]: Readonly<Rect>): number {
  const { clientLeft, clientTop, clientWidth, clientHeight } = page
  const box = page.getBoundingClientRect()
  const [left, top] = [box.left + clientLeft, box.top + clientTop]
  const width = Math.min(left + clientWidth, x2) - Math.max(left, x1)
  const height = Math.min(top + clientHeight, y2) - Math.max(top, y1)
  return Math.round((100 * Math.max(width, 0) * Math.max(height, 0)) / (clientWidth * clientHeight))
}
