import { text } from 'node:stream/consumers'
import { expect, test } from 'vitest'
import { DiffStatus } from '@/session/api/DiffStatus'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import { openBrowser, startWebService } from '../harness/openBrowser'
import { serveHttp } from '../harness/serveHttp'
import { LONG_TASK_MS, longestOf, traceTasks } from './traceTasks'

const ROWS = 100
const UPDATE_PERIOD_MS = 100
/** Long enough to take in one backup fetch of the whole page. */
const WATCH_MS = 12_000

/** A list of which half is being compared, with a stream that moves one row on at every beat. */
function serveBusyList() {
  const rows = Array.from({ length: ROWS }, (_, index): CompareRecord => {
    const id = ROWS - index
    const documents = {
      name1: `设备采购框架协议（第 ${id} 稿）.pdf`,
      name2: `修订稿-${id}.docx`,
      file1: id,
      file2: id + ROWS,
    }
    const state = id % 2 ? { status: DiffStatus.SUCCESS, total_diff: id } : { status: DiffStatus.COMPARING }
    return { id, type: 1, parent: -1, upload_at: 1_700_000_000, ...documents, ...state }
  })
  return serveHttp(async (request, response) => {
    const { sse, size } = JSON.parse(await text(request))
    const page = { items: rows.slice(0, size), total: ROWS }
    response.setHeader('content-type', sse ? 'text/event-stream' : 'application/json')
    if (!sse) return response.end(JSON.stringify({ status: 'ok', data: page }))

    const send = (event: string, data: object) =>
      response.write(`event: ${event}\ndata: ${JSON.stringify({ event, data })}\n\n`)
    let beat = 0
    const timer = setInterval(() => {
      const row = rows[(2 * beat) % ROWS]
      row.progress_data = { progress: ++beat % 100, file1_page: 80, file2_page: 80, seconds_per_page: 0.2 }
      send('update', row)
    }, UPDATE_PERIOD_MS)
    response.on('close', () => clearInterval(timer))
    send('initial', page)
  })
}

test('a page of 100 rows under ten updates a second has no long task', async () => {
  const busyList = await serveBusyList()
  const { page } = await openBrowser(await startWebService(), { signedIn: true })
  await page.route('**/api/v1/compares', (route) => route.continue({ url: busyList }))
  await page.goto('#/projectList')
  const address = page.url()

  const longest: Record<string, number[]> = { 'filling the page': [], 'updates while scrolling': [] }
  // A stall of the machine lands in one pass; a task that is long by itself comes in all of them.
  for (let pass = 0; pass < 3; pass++) {
    await page.goto('about:blank')
    await page.goto(address)
    await page.getByText('10条/页').first().click()
    // looked up beforehand, or the test's own search of the page would be measured
    const hundred = await page.getByRole('option', { name: '100条/页' }).elementHandle()
    const filling = await traceTasks(page, async () => {
      await hundred?.click()
      await page.waitForFunction((count) => document.querySelectorAll('.list-row').length === count, ROWS)
    })
    longest['filling the page'].push(longestOf(filling))
    const updating = await traceTasks(page, async () => {
      await page.mouse.move(500, 400)
      for (let second = 0; second < WATCH_MS / 1000; second++) {
        await page.mouse.wheel(0, 300)
        await page.waitForTimeout(1000)
      }
    })
    longest['updates while scrolling'].push(longestOf(updating))
    expect(await page.getByRole('progressbar').count()).toBe(ROWS / 2)
  }
  for (const [title, passes] of Object.entries(longest)) {
    const best = Math.min(...passes)
    console.log(
      `${title}: longest task of each pass ${passes.map(Math.round).join(', ')} ms of work, ` +
        `at best ${(best / LONG_TASK_MS).toFixed(2)} of a long task`,
    )
    expect.soft(best, title).toBeLessThan(LONG_TASK_MS)
  }
})
