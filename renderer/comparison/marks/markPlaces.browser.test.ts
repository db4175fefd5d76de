import type { PageSpec } from '@tests/fixtures/makePdf'
import { centerOf } from '@tests/fixtures/mouse'
import {
  addressOfPdf,
  type Comparison,
  compareDataOf,
  expectShown,
  openComparison,
} from '@tests/fixtures/openComparison'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { Rect } from '@/session/protocol/DiffRecord'
import { formatDiffData } from '@/store/formatDiff'
import { SIDES } from '../ShownDiff'

vi.mock('@/session/request/request')

describe('a mark covers its spot', () => {
  const SPOT: Rect = [440, 500, 500, 530]

  /** Whether the page's image is black under the middle of the mark, however the image is turned. */
  function isOnInk(mark: HTMLElement): boolean {
    const canvas = mark.closest('.page')?.querySelector('canvas')
    if (!canvas) return false
    const [clientX, clientY] = centerOf(mark)
    const probe = new MouseEvent('probe', { clientX, clientY })
    canvas.dispatchEvent(probe)
    const ratio = canvas.width / canvas.clientWidth
    const pixel = canvas.getContext('2d')?.getImageData(probe.offsetX * ratio, probe.offsetY * ratio, 1, 1).data
    return pixel?.[0] === 0 && pixel[3] === 255
  }

  const zoom = (scale: number) => (comparison: Comparison) => {
    comparison.view.pdfViewer1?.setScale(scale)
    comparison.view.pdfViewer2?.setScale(scale)
  }

  async function resizeWindow(width: number, height: number) {
    onTestFinished(() => page.viewport(1280, 800))
    await page.viewport(width, height)
  }

  interface Case {
    name: string
    left?: PageSpec
    /** Where the server sees the spot on the left. */
    seenAt?: Rect
    foundTurnedBy?: number
    change?: (comparison: Comparison) => unknown
  }

  test.each<Case>([
    { name: 'on a page that the file turns', left: { rotate: 90 }, seenAt: [312, 440, 342, 500] },
    { name: 'on a scan that lies on its side', foundTurnedBy: 90, seenAt: [500, 95, 530, 155] },
    { name: 'on a scan that is upside down', foundTurnedBy: 180, seenAt: [95, 312, 155, 342] },
    { name: 'on a page of another size than the first', left: { size: [600, 1400] } },
    { name: 'after zooming out', change: zoom(0.5) },
    { name: 'after zooming in so far that it lies beside the viewer', change: zoom(2) },
    { name: 'after zooming the right document alone', change: ({ view }) => view.pdfViewer2?.setScale(2) },
    { name: 'in a smaller window', change: () => resizeWindow(760, 360) },
    { name: 'in a larger window', change: () => resizeWindow(1900, 1100) },
    ...SIDES.map((side) => ({
      name: `resized, pointer on the ${side}`,
      change: ({ scroller }: Comparison) => userEvent.hover(scroller(side)).then(() => resizeWindow(1700, 1000)),
    })),
  ])('$name', async ({ left, seenAt = SPOT, foundTurnedBy, change }) => {
    const blank = Array<PageSpec>(12).fill({})
    const inked: PageSpec = { rects: [{ box: SPOT, color: [0, 0, 0] }] }
    const record = { id: 1, type: 'chars_change', left_box: { 8: [seenAt] }, right_box: { 3: [SPOT] } }
    const comparison = await openComparison({
      compareData: compareDataOf(
        formatDiffData([record], 1, 2),
        await addressOfPdf({ pages: blank.with(8, { ...inked, ...left }) }),
        await addressOfPdf({ pages: blank.with(3, inked) }),
        [{ page: '8', ret_rotation: foundTurnedBy }],
      ),
    })
    await comparison.view.changeCurrentDiff(0)
    await expectShown(comparison, 0)

    if (change) {
      const width = () => comparison.find('.right-container .annotation.active').clientWidth
      const before = width()
      // With the pointer on the left document a zoom keeps the spot under it in place instead.
      await userEvent.hover(comparison.find('.right-container header'))
      await change(comparison)
      await expect.poll(width).not.toBe(before)
      await expectShown(comparison, 0)
    }
    await expect.poll(() => comparison.all('.annotation.active').map(isOnInk)).toEqual([true, true])
  })
})
