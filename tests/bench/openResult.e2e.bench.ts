import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { openBrowser, startWebService } from '../harness/openBrowser'
import { makeContracts } from '../harness/resultSteps'
import { median } from './median'

const ROUNDS = 9
const ANSWER_TIME_MS = 50
/** The folder of another build's browser client, to measure a change against what it changes. */
const OTHER_CLIENT = process.env.OTHER_CLIENT

/** Milliseconds from the click on a finished comparison to both first pages with the first difference's marks. */
async function timeOpening(page: Page): Promise<number> {
  await page.goto('#/projectList')
  await page.getByRole('button', { name: '比对结果' }).waitFor()
  return page.evaluate(async () => {
    const isShown = (side: string) => {
      const first = document.querySelector(`.${side}-container .page`)
      return first?.querySelector('canvas') && first.querySelector('.annotation.active')
    }
    const open = [...document.querySelectorAll('button')].find((button) => button.textContent.trim() === '比对结果')
    const start = performance.now()
    open?.click()
    do await new Promise(requestAnimationFrame)
    while (!isShown('left') || !isShown('right'))
    return performance.now() - start
  })
}

async function openClient(pagesDir?: string) {
  const service = await startWebService(pagesDir ? { pagesDir } : {})
  await service.api.compare(await makeContracts())
  service.faults.add({ call: /./, delay: ANSWER_TIME_MS })
  const { context } = await openBrowser(service, { signedIn: true })
  const times: number[] = []
  return {
    times,
    /** In a new tab: what the browser keeps is there, as on a user's second day, and no worker is. */
    async measure() {
      const page = await context.newPage()
      times.push(await timeOpening(page))
      await page.close()
    },
  }
}

test('from the click on a finished comparison to both first pages with their marks', async () => {
  const clients = [await openClient(), ...(OTHER_CLIENT ? [await openClient(OTHER_CLIENT)] : [])]
  // in turns, so that a busy moment of the machine hits both
  for (let round = 0; round <= ROUNDS; round++) for (const client of clients) await client.measure()
  const [own, other] = clients.map(({ times }) => median(times.slice(1)))
  const ratio = other ? `, the other client ${other.toFixed(0)} ms, ratio ${(own / other).toFixed(2)}` : ''
  console.log(`Both first pages with their marks after ${own.toFixed(0)} ms${ratio}`)
})
