/*
 * Draws pages of a real two-page document through `PageImageRenderer` while `fetch` is replaced,
 * and tells by the bitmap's width who made it: 612 is the engine's drawing, 7 the server's image.
 * The cases take away the image, the page list or the whole server, and the engine's drawing has
 * to remain.
 */
import { TormelSDK } from '@engine/TormelSDK'
import { makePdf } from '@tests/fixtures/makePdf'
import { VIEWER_FILES } from '@tests/fixtures/startEngineWorker'
import { afterEach, expect, test, vi } from 'vitest'
import { PageImageRenderer } from './PageImageRenderer'
import { STALL_LIMIT_MS } from './ranges/fetchUnlessStalled'

const document = await new TormelSDK().loadDocument({
  data: await makePdf({ pages: ['Straight', 'Turned'] }),
  moduleOptions: { locateFile: () => `${VIEWER_FILES}assets/tormel.wasm` },
})
/**
 * The context is requested because Chromium does not encode an `OffscreenCanvas` that has none.
 */
const canvas = new OffscreenCanvas(7, 7)
canvas.getContext('2d')
const serverImage = await canvas.convertToBlob()

const PAGE_INFO = '/api/documents/12/page-info?doclet_type=prospectus'
/**
 * The server is asked for device pixels, 612.5 * 2 = 1225, while the engine's width is cut to 612.
 */
const IMAGE = '/api/documents/12/pages/1/image/1225.png?doclet_type=prospectus'
/**
 * Page 0 has no rotation, so its image is not requested even when the list loads.
 */
const pageInfo = JSON.stringify({ data: [{ rotate: 0 }, { rotate: 90 }] })

const options = { enableAutoRotateScannedPage: true, apiDocId: '12:34', apiPrefix: '/api' }
const size = { width: 612.5, height: 866, rotation: 0, devicePixelRatio: 2 }

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test.each<{ name: string; files: Record<string, BodyInit>; widths: number[] }>([
  {
    name: 'a turned page comes from the server',
    files: { [PAGE_INFO]: pageInfo, [IMAGE]: serverImage },
    widths: [612, 7],
  },
  { name: 'the engine draws it when its image is missing', files: { [PAGE_INFO]: pageInfo }, widths: [612, 612] },
  { name: 'the engine draws it without the page list', files: { [IMAGE]: serverImage }, widths: [612, 612] },
])('$name', async ({ files, widths }) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    const body = files[String(address)]
    return new Response(body, { status: body ? 200 : 404 })
  })
  const renderer = new PageImageRenderer(options)
  const render = (index: number) => renderer.render(document, { index, ...size })

  expect([(await render(0)).width, (await render(1)).width]).toEqual(widths)
  // The list is requested in the constructor and its promise is shared by both renders.
  expect(fetched.mock.calls.filter(([address]) => address === PAGE_INFO)).toHaveLength(1)
})

test('the engine draws a page whose server never answers', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Like the real `fetch`, this one rejects with the signal's reason on abort, which is its only
  // way to settle.
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    (_address, init) =>
      new Promise((_resolve, reject) => init?.signal?.addEventListener('abort', () => reject(init.signal?.reason))),
  )
  const drawing = new PageImageRenderer(options).render(document, { index: 1, ...size })
  // One limit is enough: the failed page list counts as empty, so no image request follows.
  await vi.advanceTimersByTimeAsync(STALL_LIMIT_MS)
  expect((await drawing).width).toBe(612)
})
