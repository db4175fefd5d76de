import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { EXCEL_COMPARISON, WORD_COMPARISON } from './fixtures/htmlComparisons'
import { openHtmlResult } from './harness/openHtmlResult'

/** What a reader sees of the current difference. */
function readShown(page: Page) {
  return page.evaluate(() => {
    const icon = document.querySelector<HTMLElement>('.diff-control-item.active')
    if (!icon) return undefined
    const iconBox = icon.getBoundingClientRect()
    const sides = ['left', 'right'].map((side) => {
      const pane = `[data-html-side="${side}"]`
      const marks = [...document.querySelectorAll(`${pane} .diff-active`)]
      const anchor = document.querySelector(`${pane} [data-diff-line-anchor~="${icon.dataset.id}"]`)
      const box = anchor?.getBoundingClientRect() ?? new DOMRect()
      const line = document.querySelector<SVGPolylineElement>(`polyline[data-side="${side}"]`)
      const heights = [...(line?.points ?? [])].map(({ y }) => y)
      const reaches = ({ top, height }: DOMRect) => heights.some((y) => Math.abs(y - top - height / 2) < 1)
      return {
        text: marks.map(({ textContent }) => textContent).join(''),
        inSight: anchor?.checkVisibility({ visibilityProperty: true }) && box.top >= 40 && box.bottom <= innerHeight,
        joined: reaches(box) && reaches(iconBox),
        // an icon gives way to the one before it
        besideIcon: Math.abs(box.top - iconBox.top) < 30,
      }
    })
    return { id: Number(icon.dataset.id), sides }
  })
}

async function expectShown(page: Page, { id, marked }: (typeof WORD_COMPARISON.differences)[number]) {
  const sides = marked.map((text) => ({ text, inSight: true, joined: true, besideIcon: true }))
  await expect.poll(() => readShown(page)).toEqual({ id, sides })
}

test.each([
  { name: 'a Word document', comparison: WORD_COMPARISON },
  { name: 'a workbook', comparison: EXCEL_COMPARISON },
])('every difference of $name is marked on both sides and joined to its icon', async ({ comparison }) => {
  const { page, problems } = await openHtmlResult(comparison)
  for (const [index, difference] of comparison.differences.entries()) {
    if (index > 0) await page.click('.diff-control-nav .next')
    await expectShown(page, difference)
  }
  // the text wraps anew
  await page.setViewportSize({ width: 1000, height: 600 })
  await page.keyboard.press('ArrowUp')
  await expectShown(page, comparison.differences[2])
  expect(problems).toEqual([])
})

test('scrolling the strip takes both documents along', async () => {
  const { page } = await openHtmlResult(WORD_COMPARISON)
  await expectShown(page, WORD_COMPARISON.differences[0])
  await page.hover('.diff-control-bar')
  await page.mouse.wheel(0, 500)
  const offsets = () =>
    page.locator('.common-container').evaluateAll((panes) => panes.map(({ scrollTop }) => scrollTop))
  await expect.poll(offsets).toEqual([expect.closeTo(500, -1), expect.closeTo(500, -1)])
})

test("a sheet's tab takes both sides to that sheet's first difference", async () => {
  const { page } = await openHtmlResult(EXCEL_COMPARISON)
  await expectShown(page, EXCEL_COMPARISON.differences[0])
  await page.click('.right-container [data-table-tab="交付"]')
  await expectShown(page, EXCEL_COMPARISON.differences[2])
  expect(await page.locator('[data-table-tab].active').allInnerTexts()).toEqual(['交付', '交付'])
})
