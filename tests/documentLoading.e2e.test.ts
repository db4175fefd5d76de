import { describe, expect, onTestFinished, test } from 'vitest'
import { makePdf } from './fixtures/makePdf'
import type { Opening } from './fixtures/openWithEngine'
import { bundleForPage } from './harness/bundleForPage'
import { fileBrowser } from './harness/fileBrowser'
import { type DocumentServerOptions, serveDocuments } from './harness/serveDocuments'

declare const fixture: typeof import('./fixtures/openWithEngine')

const PAGE_BYTES = 200_000
const scans = (title: string, password?: string) =>
  makePdf({
    password,
    pages: Array.from({ length: 10 }, (_, page) => ({
      lines: [`${title} ${page + 1}`],
      images: [{ box: [0, 0, 595, 842], bytes: PAGE_BYTES }],
    })),
  })
const scanned = (text: string) => ({ text, color: [200, 200, 200, 255] })

const file = await scans('Page')
const FILES = {
  '/file.pdf': file,
  '/other.pdf': await scans('Other'),
  '/locked.pdf': await scans('Secret', 'sesame'),
  '/noise.pdf': new Uint8Array(300_000).fill(65),
  // the table of objects, at the end, is lost
  '/cut.pdf': file.slice(0, Buffer.from(file).lastIndexOf('startxref')),
}

const script = await bundleForPage('tests/fixtures/openWithEngine.ts', 'fixture')
const browser = await fileBrowser()

async function startPage(options: DocumentServerOptions) {
  const server = await serveDocuments(FILES, options)
  const page = await browser.newPage()
  const uncaught: Error[] = []
  page.on('pageerror', (error) => uncaught.push(error))
  onTestFinished(async () => {
    await page.close()
    expect(uncaught).toEqual([])
  })
  await page.goto(server.address)
  // as in Safari, which can't loop over a stream
  await page.evaluate(() => Reflect.deleteProperty(ReadableStream.prototype, Symbol.asyncIterator))
  await page.addScriptTag({ content: script })

  async function open(opening: Opening = {}) {
    const viewer = await page.evaluateHandle((given) => fixture.openWithEngine(given), opening)
    return {
      viewer,
      read: (pageNumber: number) => viewer.evaluate(({ read }, number) => read(number), pageNumber),
      close: () => viewer.evaluate(({ close }) => close()),
      /** The name and message with which the opening fails. */
      failure: () =>
        viewer.evaluate(({ task }) =>
          task.promise.then(
            () => 'none',
            ({ name, message }) => `${name}: ${message}`,
          ),
        ),
    }
  }
  return { page, server, open, workersEnd: () => expect.poll(() => page.workers()).toEqual([]) }
}

describe.each([
  { mode: 'with shared memory', sharedMemory: true },
  { mode: 'without shared memory', sharedMemory: false },
])('$mode', ({ sharedMemory }) => {
  test('library and engine read only the ranges they need, and closing ends both workers', async () => {
    const { page, server, open, workersEnd } = await startPage({ sharedMemory })
    const { read, close } = await open()
    expect([await read(1), await read(7)]).toEqual([scanned('Page 1'), scanned('Page 7')])
    expect(server.rangeBytes).toBeGreaterThan(2 * PAGE_BYTES)
    expect(server.rangeBytes).toBeLessThan(file.length * 0.75)
    const ranges = server.requests.filter((request) => request.includes('bytes='))
    // the worker's blocking reads cannot join a request that is under way
    if (sharedMemory) expect(ranges).toEqual([...new Set(ranges)])
    // only the engine's worker asks for the size by itself, and only when it is the one that loads
    expect(server.requests.includes('HEAD')).toBe(!sharedMemory)

    expect(page.workers()).toHaveLength(2)
    await close()
    await workersEnd()
  })

  test('a document at another address than the default one is not mixed up with it', async () => {
    const { open } = await startPage({ sharedMemory })
    const { read } = await open({ url: '/other.pdf', options: { disableStream: false } })
    expect(await read(4)).toEqual(scanned('Other 4'))
  })

  test("a page's listed ranges are fetched before the page opens", async () => {
    const { page, server } = await startPage({ sharedMemory })
    await page.evaluate(async (end) => {
      const prefetchPageData = () => ({ ranges: { 5: [[0, end] as const] }, numPages: 5 })
      const options = { prefetchStrategy: 1, prefetchPageData, useHeadForStreamRequest: true }
      await (await fixture.openWithEngine({ options }).task.promise).getPage(5)
    }, file.length - 1)
    expect(server.rangeBytes).toBeGreaterThanOrEqual(file.length)
    expect(server.requests).not.toContain('GET')
  })

  test('a server that breaks off fails the opening and leaves no worker', async () => {
    const { server, open, workersEnd } = await startPage({ sharedMemory })
    server.fault = 'breaks off'
    expect(await (await open()).failure()).toMatch(/network|fetch/i)
    await workersEnd()
  })

  test('a server that breaks off later fails what needs it, until it is back', async () => {
    const { server, open } = await startPage({ sharedMemory })
    const { viewer, read } = await open()
    const download = () => viewer.evaluate(async ({ task }) => (await (await task.promise).getData()).length)
    await read(1)
    server.fault = 'breaks off'
    await expect(read(5)).rejects.toThrow()
    await expect(download()).rejects.toThrow(/network|fetch/i)
    expect(await viewer.evaluate(({ laterErrors }) => laterErrors)).not.toEqual([])

    server.fault = undefined
    expect(await read(5)).toEqual(scanned('Page 5'))
    expect(await download()).toBe(file.length)
  })

  test('a viewer whose engine waits for a silent server can still be closed', async () => {
    const { server, open, workersEnd } = await startPage({ sharedMemory })
    const { viewer, read, close } = await open()
    await read(1)
    await viewer.evaluate(async ({ task }) => (await (await task.promise).getPage(5)).pageNumber)
    server.fault = 'falls silent'
    const before = server.requests.length
    const waiting = viewer.evaluate(({ read }) => read(5).catch(String))
    await expect.poll(() => server.requests.length).toBeGreaterThan(before)
    await close()
    expect(await waiting).toMatch('Rendering cancelled, page 5')
    await workersEnd()
  })

  test('a protected document opens with the right password, after a wrong one', async () => {
    const { open } = await startPage({ sharedMemory })
    const { viewer, read } = await open({ url: '/locked.pdf', passwords: ['wrong', 'sesame'] })
    expect(await read(2)).toEqual(scanned('Secret 2'))
    const [needed, incorrect] = [1, 2]
    expect(await viewer.evaluate(({ passwordReasons }) => passwordReasons)).toEqual([needed, incorrect])
  })

  test('a damaged document is repaired where that is possible, and refused where not', async () => {
    const { open, workersEnd } = await startPage({ sharedMemory })
    expect(await (await open({ url: '/noise.pdf' })).failure()).toMatch(/^InvalidPDFException/)
    await workersEnd()
    expect(await (await open({ url: '/cut.pdf' })).read(3)).toEqual(scanned('Page 3'))
  })
})

test('a file comes whole from a server without ranges, and half of it is not taken for all', async () => {
  const { server, open } = await startPage({ ranges: false })
  expect(await (await open()).read(9)).toEqual(scanned('Page 9'))
  expect(server.requests).toEqual(['GET'])
  server.fault = 'breaks off'
  expect(await (await open()).failure()).toMatch(/network|fetch/i)
})

test('a cancelled password question ends the opening; a password that worked is not asked again', async () => {
  const { open, workersEnd } = await startPage({})
  const locked = { url: '/locked.pdf', options: { enableCachePassword: true } }
  expect(await (await open({ ...locked, passwords: ['wrong'] })).failure()).toMatch(/^PasswordException/)
  await workersEnd()
  await (await open({ ...locked, passwords: ['sesame'] })).read(1)
  expect(await (await open(locked)).read(1)).toEqual(scanned('Secret 1'))
  expect(await (await open({ url: locked.url })).failure()).toMatch(/^PasswordException/)
})

test('what is missing on the server fails the opening with a reason', async () => {
  const { open, workersEnd } = await startPage({})
  const failureOf = async (opening: Opening) => (await open(opening)).failure()
  expect(await failureOf({ url: '/gone.pdf' })).toMatch(/^ResponseException.*404/)
  expect(await failureOf({ options: { TormelWorkerSrc: '/gone.js' } })).toMatch('engine worker could not be started')
  expect(await failureOf({ options: { wasmPath: '/gone.wasm' } })).toMatch(/^Error: /)
  expect(await failureOf({ options: { workerSrc: '/gone.js' } })).toMatch("library's worker failed")
  await workersEnd()
})

test('documents closed while they are still opening leave no worker', async () => {
  const { server, open, workersEnd } = await startPage({})
  server.fault = 'falls silent'
  await (await open()).close()
  const { close, failure } = await open()
  await expect.poll(() => server.requests.some((request) => request.includes('bytes='))).toBe(true)
  await close()
  expect(await failure()).toMatch(/closed|aborted/)
  await workersEnd()
})
