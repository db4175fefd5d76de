import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { makeXlsx } from '../fixtures/makeXlsx'
import { openBrowser, startWebService } from '../harness/openBrowser'
import { describeTimes } from './describeTimes'

const ROWS = 5000
const DIFFERENCES = 500
const STEPS = 60
const STEP_LIMIT_MS = 100
/** What a reader takes at the least before the next key press. */
const READING_TIME_MS = 40

/** A price list. In the revised one, one row of ten has another price or, now and then, is gone. */
function priceList(isRevised: boolean) {
  const rows = Array.from({ length: ROWS }, (_, row) => {
    const differs = isRevised && row % (ROWS / DIFFERENCES) === 0
    const price = { value: 100 + row + (differs ? 0.5 : 0), format: '#,##0.00' }
    return differs && row % 30 === 0
      ? []
      : [`SKU-${row}`, `第${row}号设备及其附件`, '台', row % 7, price, `仓库${row % 13}`]
  })
  return makeXlsx({ name: '报价', rows })
}

/** Gives the milliseconds from the key until the frame that shows the next difference's marks and lines has been painted. */
function timeStep(page: Page, index: number): Promise<number> {
  return page.evaluate(async (index) => {
    const has = (selector: string) => document.querySelector(selector) !== null
    const startedAt = performance.now()
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown' }))
    do await new Promise(requestAnimationFrame)
    while (!has(`.diff-control-item.active[data-index="${index}"]`) || !has('polyline + polyline'))
    await new Promise((resolve) => setTimeout(resolve))
    return performance.now() - startedAt
  }, index)
}

test.each([
  { route: 'htmlDiffResult', isShowAllDiffs: true },
  { route: 'htmlDiffResult', isShowAllDiffs: false },
  { route: 'diffResult', isShowAllDiffs: false },
])('stepping through 5,000 rows on $route, all marked: $isShowAllDiffs', async ({ route, isShowAllDiffs }) => {
  const service = await startWebService()
  const row = await service.api.compare({ left: priceList(false), right: priceList(true), names: ['a.xlsx', 'b.xlsx'] })
  expect(row.total_diff).toBe(DIFFERENCES)
  const { page } = await openBrowser(service, { signedIn: true })
  await page.goto(`#/${route}/${row.id}?isShowAllDiffs=${isShowAllDiffs}`)
  await page.locator('polyline + polyline').waitFor({ state: 'attached', timeout: 90_000 })

  const times: number[] = []
  for (let index = 1; index <= STEPS; index++) {
    await page.waitForTimeout(READING_TIME_MS)
    times.push(await timeStep(page, index))
  }
  const { median, text } = describeTimes(times)
  console.log(`${route}, all marked: ${isShowAllDiffs}; key to next difference: ${text}`)
  expect(median).toBeLessThan(STEP_LIMIT_MS)
})
