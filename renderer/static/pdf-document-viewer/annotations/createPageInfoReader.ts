import type { PageView } from '@viewer/core/library/PageView'
import type { PageInfo } from './PageInfo'

/**
 * Gives the function by which a page's elements read its geometry. Measuring the page element forces a layout, which
 * after each of some hundred marks would freeze the window. So it is measured only when someone asks, and the
 * answer is kept until the running script has ended or the page has been zoomed or turned.
 */
export function createPageInfoReader(pageView: PageView): () => PageInfo {
  let measured: { viewport: PageInfo['viewport']; width: number; height: number } | null = null

  function measure() {
    const { viewport, div } = pageView
    if (measured?.viewport === viewport) return measured
    // A hidden page has no size, but its annotations must not be pushed off it for that.
    measured = { viewport, width: div.clientWidth || viewport.width, height: div.clientHeight || viewport.height }
    queueMicrotask(() => {
      measured = null
    })
    return measured
  }

  return () => {
    const { scale, rotation, id, viewport, canvas } = pageView
    const [x1, y1, x2, y2] = viewport.viewBox
    return {
      scale,
      rotation,
      width: x2 - x1,
      height: y2 - y1,
      get currentWidth() {
        return measure().width
      },
      get currentHeight() {
        return measure().height
      },
      pageNumber: id,
      viewport,
      canvas,
    }
  }
}
