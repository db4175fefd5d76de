import { buildViewerResources } from '@scripts/buildViewerResources'
import { makePdf, numberedPages } from '@tests/fixtures/makePdf'
import { bundleForPage } from '@tests/harness/bundleForPage'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { serveDocuments } from '@tests/harness/serveDocuments'
import { expect, test } from 'vitest'
import { median } from './median'
import { LONG_TASK_MS, longestOf, type TaskTime, traceTasks, workOf } from './traceTasks'
import type { ViewerKind } from './viewersToCompare'

declare const viewers: typeof import('./viewersToCompare')

const ROUNDS = 9
const MAX_OPENING_RATIO = 1.5

await buildViewerResources()
const file = await makePdf({
  pages: numberedPages(80, 40).map((page) => ({ ...page, images: [{ box: [40, 20, 100, 50], bytes: 20_000 }] })),
})
const script = await bundleForPage('tests/bench/viewersToCompare.ts', 'viewers')
const browser = await fileBrowser()
const context = await browser.newContext({ viewport: { width: 1700, height: 900 } })

/** In a page of its own, so that no viewer finds a worker or a font that another has loaded. */
async function show(address: string, kind: ViewerKind) {
  const page = await context.newPage()
  await page.goto(address)
  await page.addScriptTag({ content: script })
  return { page, shown: await page.evaluateHandle((which) => viewers.showDocument(which, '/file.pdf'), kind) }
}

test.each([
  { way: 'by ranges, with shared memory', sharedMemory: true },
  { way: 'by ranges, without shared memory', sharedMemory: false },
  { way: 'whole', ranges: false },
])('from the address to the first of 80 pages, $way', async ({ way, ...serverOptions }) => {
  const { address } = await serveDocuments({ '/file.pdf': file }, serverOptions)
  const times: Record<ViewerKind, number[]> = { ours: [], bare: [] }
  // in turns, so that a busy moment of the machine hits both
  for (let round = 0; round < ROUNDS; round++) {
    for (const kind of ['ours', 'bare'] as const) {
      const { page, shown } = await show(address, kind)
      times[kind].push(await shown.evaluate(({ milliseconds }) => milliseconds))
      await page.close()
    }
  }
  const [ours, bare] = [median(times.ours), median(times.bare)]
  console.log(
    `First page, ${way}: ${ours.toFixed(0)} ms, bare viewer ${bare.toFixed(0)} ms, ratio ${(ours / bare).toFixed(2)}`,
  )
  expect(ours / bare).toBeLessThanOrEqual(MAX_OPENING_RATIO)
})

/** The tasks of the page's thread while the viewer scrolls from top to bottom. */
async function measureScrolling(address: string, kind: ViewerKind): Promise<TaskTime[]> {
  const { page, shown } = await show(address, kind)
  const tasks = await traceTasks(page, () => shown.evaluate(({ scrollThrough }) => scrollThrough()))
  await page.close()
  return tasks
}

test.each([true, false])('scrolling through 80 pages at full speed, shared memory: %s', async (sharedMemory) => {
  const { address } = await serveDocuments({ '/file.pdf': file }, { sharedMemory })
  const ours = await measureScrolling(address, 'ours')
  const bare = await measureScrolling(address, 'bare')
  console.log(
    `Scrolling: longest task ${longestOf(ours).toFixed(0)} ms, bare viewer ${longestOf(bare).toFixed(0)} ms;`,
    `work of the page's thread, ratio ${(workOf(ours) / workOf(bare)).toFixed(2)}`,
  )
  expect(longestOf(ours)).toBeLessThanOrEqual(LONG_TASK_MS)
})
