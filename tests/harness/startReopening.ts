import type { Page } from 'playwright-core'
import { expect } from 'vitest'

declare const fixture: typeof import('../fixtures/viewersSideBySide')

/**
 * On a page that has loaded `viewersSideBySide`: gives a function that opens, draws and closes the document a
 * number of times, waits until no worker is left, and tells what the page still holds.
 */
export async function startReopening(page: Page, url: string, newViewers: boolean) {
  const devtools = await page.context().newCDPSession(page)
  const repeat = await page.evaluateHandle(
    ({ url, newViewers }) => {
      const kept = newViewers ? null : fixture.addViewerBeside('kept')
      return async (rounds: number) => {
        for (let round = 0; round < rounds; round++) {
          const app = kept ?? fixture.addViewerBeside('new')
          await Promise.all([app.nextPageDrawn(), app.open(url)])
          await (kept ? app.close() : app.destroy())
        }
        // The browser keeps removed elements until it has laid the page out again.
        for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
      }
    },
    { url, newViewers },
  )

  return async (rounds: number) => {
    await repeat.evaluate((run, rounds) => run(rounds), rounds)
    await expect.poll(() => page.workers()).toEqual([])
    // What the first collection finalises, the second frees.
    await devtools.send('HeapProfiler.collectGarbage')
    await devtools.send('HeapProfiler.collectGarbage')
    const { nodes, jsEventListeners } = await devtools.send('Memory.getDOMCounters')
    const { usedSize, backingStorageSize } = await devtools.send('Runtime.getHeapUsage')
    return { nodes, listeners: jsEventListeners, heapBytes: usedSize, bufferBytes: backingStorageSize }
  }
}
