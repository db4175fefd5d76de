import { describe, expect, onTestFinished, test } from 'vitest'
import { makePdf } from './fixtures/makePdf'
import { bundleForPage } from './harness/bundleForPage'
import { fileBrowser } from './harness/fileBrowser'
import { serveDocuments } from './harness/serveDocuments'

declare const pageEnd: typeof import('./fixtures/startEngineWorker')

const MEGABYTE = 1024 * 1024
const scans = (count: number) =>
  makePdf({
    pages: Array.from({ length: count }, (_, page) => ({
      lines: [`Page ${page + 1}`],
      images: [{ box: [0, 0, 595, 842], bytes: MEGABYTE }],
    })),
  })
/** The grey of a scan. */
const SCAN_PIXEL = [200, 200, 200, 255]

const browser = await fileBrowser()

const pageEndScript = await bundleForPage('tests/fixtures/startEngineWorker.ts', 'pageEnd')

/** A page with a started engine worker, on a server of its own whose behaviour the test can change. */
async function startPage(file: Uint8Array, sharedMemory: boolean) {
  const server = await serveDocuments({ '/file.pdf': file }, { sharedMemory })
  const page = await browser.newPage()
  onTestFinished(() => page.close())
  await page.goto(server.address)
  await page.addScriptTag({ content: pageEndScript })
  expect(await page.evaluate(() => crossOriginIsolated)).toBe(sharedMemory)
  const engine = await page.evaluateHandle(() =>
    pageEnd.startEngineWorker({ defaultUrl: '/file.pdf', isRangeSupported: true }),
  )
  return {
    page,
    engine,
    server,
    load: () => engine.evaluate(({ load }, size) => load(new Uint8Array(size)), file.length),
    readPage: (index: number) =>
      engine.evaluate(async ({ channel }, index) => {
        const size = { width: 59, height: 84, rotation: 0, devicePixelRatio: 1 }
        const pixels = pageEnd.pixelsOf(await channel.sendWithPromise('RenderPageImage', { index, ...size }))
        const text = await channel.sendWithPromise('GetTextContent', { pageIndex: index, index: 0, count: 20 })
        return { text, lastPixel: [...pixels.subarray(-4)] }
      }, index),
  }
}

const large = await scans(100)
const small = await scans(3)

describe.each([
  { mode: 'with shared memory', sharedMemory: true },
  { mode: 'without shared memory', sharedMemory: false },
])('$mode', ({ sharedMemory }) => {
  test('the first page of 100 MB appears after less than a tenth of them', async () => {
    const { server, load, readPage } = await startPage(large, sharedMemory)
    await load()
    expect(await readPage(0)).toEqual({ text: 'Page 1\n', lastPixel: SCAN_PIXEL })
    expect(server.rangeBytes).toBeLessThan(large.length / 10)
    expect(await readPage(99)).toEqual({ text: 'Page 100\n', lastPixel: SCAN_PIXEL })
  })

  const faults = [404, 500, 'half a range'] as const

  test.each(faults)('a server that answers %s fails the opening, and the worker ends', async (fault) => {
    const { page, server, load } = await startPage(small, sharedMemory)
    server.wrongAnswer = fault
    await expect(load()).rejects.toThrow(/DocumentFailed: .*(server|could not be loaded)/)
    await expect.poll(() => page.workers()).toEqual([])
  })

  test.each(faults)('a server that answers %s later fails that page, until it has recovered', async (fault) => {
    const { server, load, readPage } = await startPage(small, sharedMemory)
    await load()
    server.wrongAnswer = fault
    await expect(readPage(1)).rejects.toThrow(/server|could not be loaded/)
    server.wrongAnswer = undefined
    expect(await readPage(1)).toEqual({ text: 'Page 2\n', lastPixel: SCAN_PIXEL })
  })
})

test('without shared memory the page and the engine read from one copy, and the worker ends when told', async () => {
  const { page, engine, server, load, readPage } = await startPage(small, false)
  const getRange = (begin: number, end: number) =>
    engine.evaluate(
      async ({ channel }, range) => [...new Uint8Array(await channel.sendWithPromise('GetRange', range))],
      { begin, end },
    )
  const acrossChunks = [...small.subarray(65530, 65540)]
  expect(await getRange(65530, 65540)).toEqual(acrossChunks)
  expect(server.rangeBytes).toBe(2 * 65536)

  await load()
  for (const index of [0, 1, 2]) expect((await readPage(index)).text).toBe(`Page ${index + 1}\n`)
  expect(await getRange(0, 8)).toEqual([...small.subarray(0, 8)])
  expect(await getRange(small.length - 8, small.length + 8)).toEqual([...small.subarray(-8)])
  expect(server.rangeBytes).toBe(small.length)

  await engine.evaluate(({ channel }) => channel.sendWithPromise('DestroyDocument'))
  await expect.poll(() => page.workers()).toEqual([])
})
