import { readFileSync } from 'node:fs'
import type { OptionValues } from '@viewer/core/GlobalAppOptions'
import { PDFDocument } from 'pdf-lib'
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { makePdf, type PageSpec } from './fixtures/makePdf'
import { bundleForPage } from './harness/bundleForPage'
import { fileBrowser } from './harness/fileBrowser'
import { openBarePage } from './harness/openBarePage'
import { startReopening } from './harness/startReopening'

declare const fixture: typeof import('./fixtures/viewersSideBySide')

const RED = [220, 40, 40] as const
const BLUE = [40, 80, 220] as const
const WHITE = [255, 255, 255] as const

/** Pages with a coloured square in the top left corner, which tells whose page it is and how it is turned. */
const marked = (title: string, color: typeof RED | typeof BLUE, count: number, layer?: string): PageSpec[] =>
  Array.from({ length: count }, (_, page) => ({
    lines: [`${title} ${page + 1}`, page % 10 === 9 ? '第 9 条 违 约责任 penalty' : 'delivery'],
    rects: [{ box: [0, 0, 60, 60], color, layer }],
  }))

const FILES = {
  '/contract.pdf': await makePdf({
    title: 'Supply contract',
    pages: marked('Contract', RED, 30),
    outline: [
      { title: 'Terms', page: 0, children: [{ title: 'Payment', page: 4 }] },
      { title: 'Liability', page: 19 },
    ],
  }),
  '/offer.pdf': await makePdf({ pages: marked('Offer', BLUE, 3, 'Stamp'), layers: [{ name: 'Stamp', visible: true }] }),
  '/locked.pdf': await makePdf({ pages: marked('Secret', RED, 1), password: 'sesame' }),
  '/slides.pdf': await makePdf({ pages: [600, 600, 600, 600, 1800].map((width) => ({ size: [width, width] })) }),
  '/noise.pdf': new Uint8Array(5000).fill(65),
}

const script = await bundleForPage('tests/fixtures/viewersSideBySide.ts', 'fixture')
const browser = await fileBrowser()

/** The colour near the top left corner of a page's or a thumbnail's picture. */
const cornerOf = (holder: Locator) =>
  holder.locator('canvas').evaluate((canvas: HTMLCanvasElement) => {
    const inset = Math.floor(canvas.width / 30)
    const probe = new OffscreenCanvas(1, 1).getContext('2d')
    probe?.drawImage(canvas, -inset, -inset)
    return [...(probe?.getImageData(0, 0, 1, 1).data ?? [])].slice(0, 3)
  })

async function startPage() {
  const page = await openBarePage(browser, script, FILES)

  async function addViewer(id: string, defaultUrl: string, more: Partial<OptionValues> = {}) {
    const app = await page.evaluateHandle(({ id, options }) => fixture.addViewerBeside(id, options), {
      id,
      options: { defaultUrl, ...more },
    })
    const root = page.locator(`#${id}`)
    const find = (dataId: string) => root.locator(`[data-id="${dataId}"]`)
    const sheet = (number: number) => root.locator(`.page[data-page-number="${number}"]`)
    return {
      app,
      root,
      find,
      sheet,
      expectCorner: (number: number, color: readonly number[]) =>
        expect.poll(() => cornerOf(sheet(number))).toEqual(color),
      expectPage: (number: number) => expect.poll(() => find('pageNumber').inputValue()).toBe(String(number)),
      async pick(menuItem: string) {
        if (!(await find(menuItem).isVisible())) await find('secondaryToolbarToggle').click()
        await find(menuItem).click()
      },
    }
  }
  return { page, addViewer }
}

async function startTwoViewers() {
  const { page, addViewer } = await startPage()
  const left = await addViewer('left', '/contract.pdf')
  const right = await addViewer('right', '/offer.pdf')
  await left.expectCorner(1, RED)
  await right.expectCorner(1, BLUE)
  return { page, left, right }
}

test('two viewers scroll, zoom and rotate apart, and one goes on when the other is destroyed', async () => {
  const { page, left, right } = await startTwoViewers()
  const widthOf = async (sheet: Locator) => (await sheet.boundingBox())?.width ?? 0
  const fitted = await widthOf(right.sheet(1))

  await left.sheet(1).hover()
  await page.mouse.wheel(0, 5200)
  await left.expectPage(6)
  await left.expectCorner(6, RED)
  await left.find('scaleSelect').selectOption('2')
  await expect.poll(() => widthOf(left.sheet(6))).toBeGreaterThan(1580)
  await left.expectPage(6)
  await right.expectPage(1)
  expect(await widthOf(right.sheet(1))).toBe(fitted)

  await right.pick('pageRotateCw')
  await right.expectCorner(1, WHITE)
  await left.expectCorner(6, RED)

  // The keyboard and the wheel belong to the viewer under the pointer.
  await left.find('viewerContainer').click()
  await page.evaluate(() => new Promise(requestAnimationFrame))
  await page.keyboard.press('End')
  await left.expectPage(30)
  await page.keyboard.down('Control')
  await page.mouse.wheel(0, 100)
  await page.keyboard.up('Control')
  await expect.poll(() => left.find('customScaleOption').textContent()).toBe('180%')
  await right.expectPage(1)
  expect(await right.find('scaleSelect').inputValue()).toBe('auto')

  expect(page.workers()).toHaveLength(4)
  await left.app.evaluate((app) => app.destroy())
  await expect.poll(() => page.workers().length).toBe(2)
  await right.pick('pageRotateCcw')
  await right.pick('lastPage')
  await right.expectCorner(3, BLUE)
})

test('search, outline, thumbnails, layers and properties each act on their own document', async () => {
  const { left, right } = await startTwoViewers()
  for (const viewer of [left, right]) {
    await viewer.find('viewFind').click()
    await viewer.find('findInput').fill('9条违约')
  }
  await expect.poll(() => left.find('findResultsCount').textContent()).toBe('第 1 项，共 3 项')
  await expect.poll(() => right.find('findMsg').textContent()).toBe('未找到该内容')
  await left.find('findInput').press('Enter')
  await expect.poll(() => left.sheet(20).locator('.highlight.selected').textContent()).toBe('9 条 违 约')
  await left.find('findInput').fill('第 9 ')
  await expect.poll(() => left.sheet(20).locator('.highlight.selected').textContent()).toBe('第 9 ')
  await left.find('findEntireWord').check()
  await left.find('findInput').fill('违')
  await expect.poll(() => left.sheet(20).locator('.highlight.selected').textContent()).toBe('违')
  await left.find('findInput').press('Escape')

  await left.find('sidebarToggle').click()
  await left.find('viewOutline').click()
  await left.root.getByText('Payment').click()
  await left.expectPage(5)
  await left.find('pageNumber').fill('25')
  await left.find('pageNumber').press('Enter')
  await left.find('currentOutlineItem').click()
  await expect.poll(() => left.find('outlineView').locator('[aria-current]').textContent()).toBe('Liability')
  await left.find('viewThumbnail').click()
  await expect.poll(() => cornerOf(left.root.locator('.thumbnail[aria-current][data-page-number="25"]'))).toEqual(RED)
  await left.root.getByTitle('第 24 页').click()
  await left.expectPage(24)

  await right.expectPage(1)
  await right.find('sidebarToggle').click()
  expect(await right.find('viewOutline').isDisabled()).toBe(true)
  await right.find('viewLayers').click()
  await right.root.getByLabel('Stamp').uncheck()
  await right.expectCorner(1, WHITE)
  await right.find('viewLayers').dblclick()
  await right.expectCorner(1, BLUE)

  await left.pick('documentProperties')
  await expect.poll(() => left.find('titleField').textContent()).toBe('Supply contract')
  expect(await left.find('pageSizeField').textContent()).toBe('210 × 297 毫米（A4, 纵向）')
  expect(await right.find('overlayContainer').isVisible()).toBe(false)
})

test('a larger page that is turned to before it is loaded fills the screen of a presentation', async () => {
  const { page, addViewer } = await startPage()
  const { app, find, sheet } = await addViewer('slides', '/slides.pdf', { disableAutoFetch: true })
  await app.evaluate((app) => app.readyPromise)
  await find('presentationMode').click()
  const screen = page.locator('.pdfPresentationMode')
  await screen.evaluate((element: HTMLElement) => {
    for (let turn = 0; turn < 4; turn++) element.click()
  })
  const heightOf = async (locator: Locator) => (await locator.boundingBox())?.height ?? 0
  await sheet(5).locator('canvas').waitFor()
  await expect.poll(async () => (await heightOf(sheet(5))) / (await heightOf(screen))).toBeCloseTo(1)
})

test('printing and downloading give one viewer’s whole document and nothing else of the page', async () => {
  const { page, left, right } = await startTwoViewers()
  // As hosts do that lock the page behind their dialogs.
  await page.addStyleTag({ content: 'html { position: fixed; width: 100%; height: 100% }' })
  // The browser's dialog is replaced by printing into a file, which sends the same events.
  const asked = await page.evaluateHandle(() => ({
    promise: new Promise<void>((resolve) => Object.assign(window, { print: resolve })),
  }))
  await right.find('print').click()
  await asked.evaluate(({ promise }) => promise)
  const paper = await PDFDocument.load(await page.pdf({ preferCSSPageSize: true }))
  expect(paper.getPages().map((sheet) => Math.round(sheet.getHeight()))).toEqual([842, 842, 842])
  await expect.poll(() => right.find('printContainer').innerHTML()).toBe('')
  expect(await left.app.evaluate((app) => app.printService)).toBeNull()

  // Cancelled in the step in which it starts, or it might be over before the click.
  const wasPrinting = await left.app.evaluate(async (app) => {
    await app.triggerPrinting()
    const started = app.printService !== null
    app.appConfig.printServiceOverlay.querySelector('button')?.click()
    return started
  })
  expect(wasPrinting).toBe(true)
  await expect.poll(() => left.app.evaluate((app) => app.printService)).toBeNull()
  expect(await page.locator('.printedPage').count()).toBe(0)

  const [download] = await Promise.all([page.waitForEvent('download'), left.find('download').click()])
  expect(download.suggestedFilename()).toBe('contract.pdf')
  expect(readFileSync(await download.path()).equals(FILES['/contract.pdf'])).toBe(true)
})

test('a file chosen with the "Open" button takes the place of the document, in that viewer alone', async () => {
  const { page, left, right } = await startTwoViewers()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), right.find('openFile').click()])
  const name = '合同 #2.pdf'
  await chooser.setFiles({ name, mimeType: 'application/pdf', buffer: Buffer.from(FILES['/contract.pdf']) })
  await right.expectCorner(1, RED)
  expect(await right.find('numPages').textContent()).toBe('/ 30')
  await expect.poll(() => page.workers().length).toBe(4)
  await left.expectCorner(1, RED)

  const [download] = await Promise.all([page.waitForEvent('download'), right.find('download').click()])
  expect(download.suggestedFilename()).toBe(name)
})

test("a document server's images of straightened pages show in its own document and in no other", async () => {
  const { page, addViewer } = await startPage()
  const image = await page.screenshot()
  await page.context().route('**/api/documents/**', (route) => {
    const isList = route.request().url().includes('page-info')
    return route.fulfill(isList ? { json: { data: [{ rotate: 90 }] } } : { contentType: 'image/png', body: image })
  })
  const server = { enableAutoRotateScannedPage: true, apiDocId: '12:34', apiPrefix: '/api' }
  const { app, expectCorner } = await addViewer('scan', '/contract.pdf', server)
  await expectCorner(1, WHITE)
  await app.evaluate((app) => app.open('/offer.pdf'))
  await expectCorner(1, BLUE)
  await app.evaluate((app) => app.open('/contract.pdf'))
  await expectCorner(1, WHITE)
})

test('a protected document asks until the password is right, and says so when the user gives up', async () => {
  const { page, addViewer } = await startPage()
  const left = await addViewer('left', '/locked.pdf')
  const right = await addViewer('right', '/locked.pdf')
  await right.find('passwordOverlay').waitFor()
  await left.find('password').fill('guess')
  await left.find('password').press('Enter')
  await expect.poll(() => left.find('passwordText').textContent()).toBe('密码错误，请重试。')
  expect(await left.find('password').inputValue()).toBe('')
  await left.find('password').fill('sesame')
  await left.find('passwordSubmit').click()
  await left.expectCorner(1, RED)

  await right.find('password').press('Escape')
  await expect.poll(() => right.find('errorMessage').textContent()).toBe('未输入密码，无法打开此 PDF 文件。')
  await expect.poll(() => page.workers().length).toBe(2)

  // A prompt does not outlive its document.
  await right.app.evaluate((app) => void app.open('/locked.pdf'))
  await right.find('passwordOverlay').waitFor()
  await right.app.evaluate((app) => app.open('/offer.pdf'))
  await right.expectCorner(1, BLUE)
  expect(await right.root.locator('.dialog, [role="alert"]').filter({ visible: true }).count()).toBe(0)
})

test('failures are shown and rejected, the last of several documents wins, and each opens where it was left', async () => {
  const { page, addViewer } = await startPage()
  const { app, find, expectCorner, expectPage } = await addViewer('only', '')
  const failures = { '/noise.pdf': 'PDF 文件无效或已损坏。', '/missing.pdf': '找不到该 PDF 文件。' }
  for (const [url, message] of Object.entries(failures)) {
    await expect(app.evaluate((app, url) => app.open(url), url)).rejects.toThrow()
    expect(await find('errorMessage').innerText()).toBe(message)
    expect(await find('loadingBar').isVisible()).toBe(false)
  }

  await app.evaluate((app) => Promise.all(['/offer.pdf', '/locked.pdf', '/contract.pdf'].map((url) => app.open(url))))
  await expectCorner(1, RED)
  expect(await find('numPages').textContent()).toBe('/ 30')
  await expect.poll(() => page.workers().length).toBe(2)

  await find('scaleSelect').selectOption('1.5')
  await find('pageNumber').fill('12')
  await find('pageNumber').press('Enter')
  await expectCorner(12, RED)
  await app.evaluate((app) => app.open('/offer.pdf'))
  await expectCorner(1, BLUE)
  await app.evaluate((app) => app.open('/contract.pdf'))
  await expectPage(12)
  expect(await find('scaleSelect').inputValue()).toBe('1.5')
})

test.each([
  { name: 'a document in one viewer', newViewers: false },
  { name: 'one viewer after the other', newViewers: true },
])('opening and closing $name leaves memory, workers and listeners as they were', async ({ newViewers }) => {
  const { page } = await startPage()
  const measureAfter = await startReopening(page, '/contract.pdf', newViewers)
  const before = await measureAfter(2)
  const after = await measureAfter(5)
  expect(after.nodes).toBeLessThanOrEqual(before.nodes)
  expect(after.listeners).toBeLessThanOrEqual(before.listeners)
  expect(after.bufferBytes).toBeLessThan(before.bufferBytes + FILES['/contract.pdf'].length)
})
