import { makePdf } from '@tests/fixtures/makePdf'
import { addViewer } from '@tests/fixtures/openViewer'
import { setBuildSettings } from '@tests/setBuildSettings'
import { TormelDocumentProxy } from '@viewer/core/TormelDocumentProxy'
import { afterEach, expect, test, vi } from 'vitest'
import { createViewer } from './createViewer'
import { buildAppOptions } from './options/buildAppOptions'
import type { ViewerAppOptions } from './options/ViewerAppOptions'

afterEach(() => vi.restoreAllMocks())

const shipped = (path: string) => `${location.origin}/${path}?version=0.8.87`

test.each<{ options: ViewerAppOptions; error: string }>([
  { options: {}, error: 'TormelWorkerSrc is required when renderEngine is pdfium' },
  {
    options: { TormelWorkerSrc: 'worker.js', enableAutoRotateScannedPage: true, apiDocId: '7' },
    error: 'apiDocId and apiPrefix are required when enableAutoRotateScannedPage is true',
  },
  { options: { renderEngine: 'pdfjs', enableAutoRotateScannedPage: true }, error: 'appContainer不存在' },
])('without a container: $error', ({ options, error }) => {
  expect(() => createViewer(null, options)).toThrow(error)
})

test.each<{ name: string; given: ViewerAppOptions; stored: Record<string, unknown> }>([
  {
    name: 'a folder counts from the origin, and its files replace the caller’s',
    given: { resourcePath: 'static/viewer', workerSrc: '/mine.js' },
    stored: {
      workerSrc: shipped('static/viewer/worker/pdf.worker.js'),
      TormelWorkerSrc: shipped('static/viewer/worker/tormel.worker.js'),
      wordsFileSrc: shipped('static/viewer/assets/words.txt'),
    },
  },
  {
    name: 'a record’s path stands as it is',
    given: { resourcePath: { resourcePath: 'static/viewer' } },
    stored: { wasmPath: shipped('static/assets/tormel.wasm') },
  },
  {
    name: 'a resolver has the last word',
    given: { resourcePath: { resourcePath: 'v/', resolveResourcePath: (...parts) => parts.join(' in ') } },
    stored: { wasmPath: 'assets/tormel.wasm', sandboxBundleSrc: `worker/pdf.sandbox.js in ${location.origin}/v/` },
  },
  {
    name: 'the library alone needs no engine files',
    given: { resourcePath: 'v', renderEngine: 'pdfjs' },
    stored: { workerSrc: shipped('v/worker/pdf.worker.js'), TormelWorkerSrc: undefined },
  },
  {
    name: 'an alias, a key without a value and a false one',
    given: { disableAnnotationList: true, locale: undefined, autoCreateAnnotation: false },
    stored: { disablePopupList: true, disableAnnotationList: undefined, locale: 'zh-CN', autoCreateAnnotation: false },
  },
])('options: $name', ({ given, stored }) => {
  const options = buildAppOptions(given)
  expect(Object.fromEntries(Object.keys(stored).map((key) => [key, options.get(key)]))).toEqual(stored)
})

test('the removed option still decides, with an error', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const options = buildAppOptions({ showPdfSelfAnnotation: false, disableDocAnnotation: false })
  expect(options.get('disableDocAnnotation')).toBe(true)
  expect(log).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('disableDocAnnotation'))
})

test('the build’s switches win over the caller', async () => {
  setBuildSettings({ SDK_DISABLE_ANNOTATION: 'true', SDK_DISABLE_TEXT_SELECTION: 'true' })
  const app = addViewer({ showAnnotationMenu: true, annotationMode: 1 })
  expect([app.widgetMenu, app.disableAnnotation, app.AppOptions.get('disableDocAnnotation')]).toEqual([
    null,
    true,
    true,
  ])
  expect(() => app.changeAnnotationType('Square')).toThrow('allowed: SelectText, Null，but "Square" is passed in')
  await app.open(await makePdf({ pages: ['one'] }))
  await app.onePageRendered
  expect([app.getMountedPages().length, app.getPageLayer(1)]).toEqual([1, undefined])
})

test.each([true, false])(
  'of two viewers made in one turn each keeps its preferences; storage works: %s',
  async (works) => {
    await addViewer({ viewOnLoad: 1, textLayerMode: 1 }).initializedPromise
    if (!works) {
      vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
        throw new DOMException('Full', 'QuotaExceededError')
      })
    }
    const apps = [addViewer({ viewOnLoad: 0, disableAutoFetch: false }), addViewer({ disableRange: true })]
    await Promise.all(apps.map((app) => app.initializedPromise))
    expect(apps.map(({ AppOptions }) => AppOptions.userOptions)).toMatchObject([
      { viewOnLoad: 0, textLayerMode: 0, disableAutoFetch: true },
      { viewOnLoad: 1, textLayerMode: 0, disableRange: true },
    ])
    expect(apps[0].enableRangeRequest).toBe(true)
  },
)

test('a document opens at the top of its first page, at the caller’s zoom, and leaves the page’s title alone', async () => {
  const { title } = document
  const app = addViewer({ defaultScaleValue: 150 })
  await app.open(await makePdf({ pages: ['one', 'two'] }))
  await app.onePageRendered
  expect([app.page, app.pdfViewer?.currentScale, document.title]).toEqual([1, 1.5, title])
  expect(app.appConfig.mainContainer.scrollTop).toBeLessThan(20)
})

test.each([
  { name: 'its first page', pageNumber: 1 },
  { name: 'the sizes of the other pages', pageNumber: 30 },
])('a viewer that is closed while it waits for $name logs nothing', async ({ pageNumber }) => {
  const logged = vi.spyOn(console, 'error')
  // a file that comes whole has all its pages asked for at once
  const app = addViewer({ disableRange: true })
  const { getPage } = TormelDocumentProxy.prototype
  const closed = new Promise((resolve) => {
    vi.spyOn(TormelDocumentProxy.prototype, 'getPage').mockImplementation(function (this: TormelDocumentProxy, asked) {
      if (asked === pageNumber) queueMicrotask(() => resolve(app.destroy()))
      return getPage.call(this, asked)
    })
  })
  await app.open(await makePdf({ pages: Array(30).fill({}) }))
  await closed
  expect(logged.mock.calls).toEqual([])
})

test('after a host has emptied the page, the next viewer has its icons', () => {
  document.querySelector('symbol')?.parentElement?.remove()
  addViewer()
  expect(document.querySelectorAll('symbol')).toHaveLength(44)
})

test('a worker script that cannot be fetched is reported, and nothing is started', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('Offline'))
  const app = addViewer({ resourcePath: 'https://files.example/viewer' })
  const failure = await new Promise((resolve) => app.addEventListener('documenterror', resolve))
  expect([failure, app.tormelWorker]).toMatchObject([{ reason: { message: 'Offline' } }, null])
})
