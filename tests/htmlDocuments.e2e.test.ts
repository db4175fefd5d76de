import { expect, test } from 'vitest'
import { EXCEL_COMPARISON, WORD_COMPARISON } from './fixtures/htmlComparisons'
import { expectHtmlDiffShown } from './harness/expectHtmlDiffShown'
import { openHtmlResult } from './harness/openHtmlResult'

test.each([
  { name: 'a Word document', comparison: WORD_COMPARISON },
  { name: 'a workbook', comparison: EXCEL_COMPARISON },
])('every difference of $name is marked on both sides and joined to its icon', async ({ comparison }) => {
  const { page, problems } = await openHtmlResult(comparison)
  for (const [index, difference] of comparison.differences.entries()) {
    if (index > 0) await page.click('.diff-control-nav .next')
    await expectHtmlDiffShown(page, difference)
  }
  // the text wraps anew
  await page.setViewportSize({ width: 1000, height: 600 })
  await page.keyboard.press('ArrowUp')
  await expectHtmlDiffShown(page, comparison.differences[2])
  expect(problems).toEqual([])
})

test('scrolling the strip takes both documents along', async () => {
  const { page } = await openHtmlResult(WORD_COMPARISON)
  await expectHtmlDiffShown(page, WORD_COMPARISON.differences[0])
  await page.hover('.diff-control-bar')
  await page.mouse.wheel(0, 500)
  const offsets = () =>
    page.locator('.common-container').evaluateAll((panes) => panes.map(({ scrollTop }) => scrollTop))
  await expect.poll(offsets).toEqual([expect.closeTo(500, -1), expect.closeTo(500, -1)])
})

test("a sheet's tab takes both sides to that sheet's first difference", async () => {
  const { page } = await openHtmlResult(EXCEL_COMPARISON)
  await expectHtmlDiffShown(page, EXCEL_COMPARISON.differences[0])
  await page.click('.right-container [data-table-tab="交付"]')
  await expectHtmlDiffShown(page, EXCEL_COMPARISON.differences[2])
  expect(await page.locator('[data-table-tab].active').allInnerTexts()).toEqual(['交付', '交付'])
})
