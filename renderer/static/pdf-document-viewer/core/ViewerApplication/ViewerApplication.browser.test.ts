import { makePdf, numberedPages, type PdfSpec } from '@tests/fixtures/makePdf'
import { addViewerBeside } from '@tests/fixtures/viewersSideBySide'
import { type PDFDocument, PDFName, PDFString } from 'pdf-lib'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import type { OptionValues } from '../GlobalAppOptions'
import { injectIconSprite } from '../icons/injectIconSprite'
import { appManager, GlobalAppOptions, getActiveApp, getViewerConfiguration, viewerTemplate } from '../viewerBundle'
import { PREFERENCES_KEY, VIEWER_ROOT_CLASS } from '../viewerUtils'
import { forceCssTheme } from './forceCssTheme'

afterEach(() => {
  localStorage.clear()
  vi.restoreAllMocks()
})

function start(options: Partial<OptionValues> = {}) {
  const app = addViewerBeside('viewer', { renderEngine: 'pdfjs', ...options })
  onTestFinished(() => app.destroy())
  return app
}

async function show(spec: PdfSpec, app = start()) {
  await Promise.all([app.nextPageDrawn(), app.open(await makePdf(spec))])
  return app
}

type Entry = string | number | PDFString | Entry[] | { [key: string]: Entry | undefined }

function inCatalog(name: string, dictionary: { [key: string]: Entry | undefined }) {
  return ({ catalog, context }: PDFDocument) => catalog.set(PDFName.of(name), context.obj(dictionary))
}

const nextFrame = () => new Promise(requestAnimationFrame)

test.each([
  { name: 'roman front matter is shown', Nums: [0, { S: 'r' }, 2, { S: 'D' }], field: 'i', count: '(1 / 3)', typed: 3 },
  { name: 'plain numbers are not', Nums: [0, { S: 'D' }], field: '1', count: '/ 3', typed: 1 },
  { name: 'empty ones are not', Nums: [0, {}], field: '1', count: '/ 3', typed: 1 },
])('page labels: $name', async ({ Nums, field, count, typed }) => {
  const app = await show({ pages: numberedPages(3), edit: inCatalog('PageLabels', { Nums }) })
  await app.pdfDocument?.getPageLabels()
  const { pageNumber, numPages } = app.appConfig.toolbar
  expect([pageNumber.value, numPages.textContent]).toEqual([field, count])
  app.helper.webViewerPageNumberChanged({ value: '1' })
  expect(app.page).toBe(typed)
  // Callers count pages, whatever the labels say; a page that does not exist changes nothing.
  app.helper.webViewerPageNumberChanged({ value: 1 })
  app.helper.webViewerPageNumberChanged({ value: 4 })
  expect(app.page).toBe(1)
})

test.each([
  { name: 'its open action', OpenAction: { S: 'Named', N: 'Print' }, prints: true },
  { name: 'a script', OpenAction: { S: 'JavaScript', JS: PDFString.of('this.print (true);') }, prints: true },
  {
    name: 'a script about something else',
    OpenAction: { S: 'JavaScript', JS: PDFString.of('blueprint();') },
    prints: false,
  },
])('a document that opens with $name prints: $prints', async ({ OpenAction, prints }) => {
  const app = start()
  const triggerPrinting = vi.spyOn(app, 'triggerPrinting').mockResolvedValue()
  const autoPrint = vi.spyOn(app, '_initializeAutoPrint')
  await show({ pages: ['one'], edit: inCatalog('OpenAction', OpenAction) }, app)
  await expect.poll(() => autoPrint.mock.settledResults[0]?.type).toBe('fulfilled')
  expect(triggerPrinting).toHaveBeenCalledTimes(Number(prints))
})

test('with scripting enabled a document’s script runs in the sandbox', async () => {
  const app = start({ enableScripting: true, sandboxBundleSrc: '/static/pdf-document-viewer/worker/pdf.sandbox.js' })
  const script = { S: 'JavaScript', JS: PDFString.of('this.pageNum = 2') }
  await show({ pages: numberedPages(4), edit: inCatalog('OpenAction', script) }, app)
  await expect.poll(() => app.page).toBe(3)
})

test('saving twice at once downloads once, and falls back to the file as loaded', async () => {
  const app = await show({ pages: ['one'] })
  const { downloadManager, pdfDocument } = app
  if (!downloadManager || !pdfDocument) throw new Error('No document is open')
  const download = vi.spyOn(downloadManager, 'download').mockReturnValue()
  vi.spyOn(pdfDocument, 'saveDocument').mockRejectedValue(new Error('refused'))
  await Promise.all([app.save(), app.save()])
  expect(download.mock.calls.map(([bytes]) => bytes)).toEqual([await makePdf({ pages: ['one'] })])
  await app.save()
  expect(download).toHaveBeenCalledTimes(2)
})

test('a place that was gone to at "documentinit" stays, although the pages turn out to differ in size', async () => {
  const app = start({ defaultZoomValue: '100', disableRange: true })
  app.eventBus.on('documentinit', () => app.pdfViewer?.container.scrollTo(0, 300))
  await show({ pages: ['one', 'two', 'three', 'four', { size: [900, 300] }] }, app)
  await app.pdfViewer?.pagesPromise
  await nextFrame()
  expect(app.pdfViewer?.container.scrollTop).toBe(300)
})

test('a document opens where it was left, although its pages differ in size', async () => {
  const spec = { pages: [{ size: [595, 400] } as const, ...numberedPages(11)] }
  const open = async () => {
    const app = await show(spec, start({ defaultZoomValue: '100', disableRange: true }))
    await app.pdfViewer?.pagesPromise
    await nextFrame()
    return app
  }
  const first = await open()
  first.pdfViewer?.container.scrollTo(0, 12_000)
  await expect.poll(() => first.store?.view.page).toBe(12)
  await first.destroy()
  const again = await open()
  expect(Math.abs((again.pdfViewer?.container.scrollTop ?? 0) - 12_000)).toBeLessThan(3)
})

test('the application’s routes and the page’s own printing leave the viewer alone', async () => {
  const app = await show({ pages: numberedPages(4) })
  app.eventBus.dispatch('hashchange', { hash: '/list?size=10&page=3' })
  window.dispatchEvent(new Event('beforeprint'))
  expect([app.page, app.printService]).toEqual([1, null])
  app.eventBus.dispatch('hashchange', { hash: 'page=3' })
  expect(app.page).toBe(3)
})

test('each viewer reads the preferences stored when it was made, and only real preferences', async () => {
  const store = (values: object) => localStorage.setItem(PREFERENCES_KEY, JSON.stringify(values))
  // The core alone: the application above it stores preferences of its own before they are read.
  function startCore(values: Partial<OptionValues> = {}) {
    const container = document.body.appendChild(document.createElement('div'))
    container.className = VIEWER_ROOT_CLASS
    container.innerHTML = viewerTemplate
    const options = new GlobalAppOptions()
    options.setAll({ workerSrc: '/pdf.worker.js', ...values })
    const app = appManager.createApp(getViewerConfiguration(container), options)
    onTestFinished(() => {
      app.dispose()
      container.remove()
    })
    return app
  }
  store({ spreadModeOnLoad: 1, textLayerMode: 'none', workerSrc: '/elsewhere.js' })
  const first = startCore()
  store({ spreadModeOnLoad: 2 })
  const apps = [first, startCore(), startCore({ disablePreferences: true })]
  await Promise.all(apps.map((app) => app.initializedPromise))
  expect(apps.map((app) => app.AppOptions.get('spreadModeOnLoad'))).toEqual([1, 2, -1])
  expect(first.AppOptions.get('textLayerMode')).toBe(1)
  expect(first.AppOptions.get('workerSrc')).toContain('pdf.worker')
})

test('keys reach only the viewer touched last, not while typing, and none once it has ended', async () => {
  const [a, b] = await Promise.all([show({ pages: numberedPages(4) }), show({ pages: numberedPages(4) })])
  const press = (target: EventTarget) => target.dispatchEvent(new KeyboardEvent('keydown', { key: 'j', bubbles: true }))
  a.appConfig.mainContainer.dispatchEvent(new MouseEvent('mousemove', { bubbles: true }))
  b.appConfig.mainContainer.click()
  await nextFrame()
  press(document.body)
  press(b.appConfig.findBar.findField)
  expect([a.page, b.page]).toEqual([1, 2])
  b.dispose()
  expect(getActiveApp()).toBeNull()
})

test('a viewer that is destroyed at once opens nothing', async () => {
  const app = start({ defaultUrl: '/file.pdf' })
  const getDocument = vi.spyOn(app, 'getDocument')
  await app.destroy()
  await nextFrame()
  expect(getDocument).not.toHaveBeenCalled()
})

test('a document that is closed right after its opening was asked for stays closed', async () => {
  const app = await show({ pages: ['one'] })
  const [next, last] = await Promise.all([makePdf({ pages: ['two'] }), makePdf({ pages: ['three', 'four'] })])
  await Promise.all([app.open(next), app.close()])
  expect(app.pdfDocument).toBeNull()
  // an opening asked for after that counts, whatever was still being closed
  await Promise.all([app.open(next), app.close(), app.open(last)])
  expect(app.pagesCount).toBe(2)
})

test.each([
  { theme: 0, rules: ['a', '@media', 'b'] },
  { theme: 1, rules: ['a', 'b'] },
  { theme: 2, rules: ['a', ':root', 'b'] },
])('theme $theme leaves the rules $rules', ({ theme, rules }) => {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync('a { top: 0 } @media (prefers-color-scheme: dark) { :root { color: white } } b { top: 0 }')
  forceCssTheme(theme, sheet)
  expect([...sheet.cssRules].map(({ cssText }) => cssText.split(' ')[0])).toEqual(rules)
})

test('the page holds each icon once, however often the sprite is put in', () => {
  injectIconSprite()
  const ids = [...document.querySelectorAll('symbol')].map(({ id }) => id)
  expect([ids.length, new Set(ids).size]).toEqual([44, 44])
})

test('the images of pages that are scrolled far away are hidden, and come back with their pages', async () => {
  const app = await show({ pages: numberedPages(12) })
  const visibilityOf = (pageNumber: number) => {
    const canvas = app.pages[pageNumber - 1].div.querySelector('canvas')
    return canvas && getComputedStyle(canvas).visibility
  }
  await expect.poll(() => visibilityOf(1)).toBe('visible')
  app.page = 6
  await expect.poll(() => [visibilityOf(1), visibilityOf(6)]).toEqual(['hidden', 'visible'])

  const inFirstFrame = new Promise((resolve) => {
    const look = () => requestAnimationFrame(() => resolve(visibilityOf(1)))
    app.appConfig.mainContainer.addEventListener('scroll', look, { once: true })
  })
  app.page = 1
  expect(await inFirstFrame).toBe('visible')
  await expect.poll(() => [visibilityOf(1), visibilityOf(6)]).toEqual(['visible', 'hidden'])
})

test('a document opened in a hidden viewer fits its width as soon as that is shown', async () => {
  const app = start()
  app.appContainer.style.height = '50vh'
  app.appContainer.hidden = true
  const opened = new Promise((resolve) => app.addEventListener('documentinit', resolve, { once: true }))
  await Promise.all([opened, app.open(await makePdf({ pages: ['one'] }))])
  app.appContainer.hidden = false
  dispatchEvent(new Event('resize'))
  const [page, { clientWidth }] = [app.pages[0].div, app.appConfig.mainContainer]
  expect(page.offsetWidth).toBeGreaterThan(0.9 * clientWidth)
})

test.each([
  { name: 'below the fold', style: 'margin-top: 200vh; height: 50vh', pages: 1 },
  { name: 'as high as its document', style: 'height: 1200vh', pages: 12 },
])('every page of a viewer $name is seen when only its host scrolls', async ({ style, pages }) => {
  const app = start({ renderEngine: 'pdfium', disableAutoFocus: true })
  app.appContainer.style.cssText += style
  await show({ pages: numberedPages(pages) }, app)
  await expect.poll(() => app.getMountedPages().length).toBe(pages)
  for (const { id, div, canvas } of app.pages) {
    scrollBy(0, div.getBoundingClientRect().top)
    await nextFrame()
    expect(canvas?.checkVisibility({ visibilityProperty: true }), `page ${id}`).toBe(true)
  }
})
