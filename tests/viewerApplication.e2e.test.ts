import { readFileSync } from 'node:fs'
import type { Rect } from '@viewer/core/viewerUtils'
import type { PdfViewerApp, ViewerAppOptions } from '@viewer/index'
import type { JSHandle, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { makePdf } from './fixtures/makePdf'
import { bundleForPage } from './harness/bundleForPage'
import { fileBrowser } from './harness/fileBrowser'
import { openBarePage } from './harness/openBarePage'

declare const viewerPackage: typeof import('@viewer/index')

const PAGE = { size: [600, 700], lines: ['甲方应当于十日内付款', 'The buyer pays within ten days'] } as const
const CONTRACT = await makePdf({ pages: [PAGE, PAGE] })

const script = await bundleForPage('renderer/static/pdf-document-viewer/index.ts', 'viewerPackage')
const browser = await fileBrowser()

/** A page with the viewer package and one empty element, and nothing else. More files can be added later. */
async function startPage() {
  const files: Record<string, Uint8Array> = { '/contract.pdf': CONTRACT }
  const page = await openBarePage(browser, script, files)
  await page.evaluate(() => document.body.insertAdjacentHTML('afterbegin', '<main style="position: fixed; inset: 0">'))
  return { page, files }
}

/** At 75 % a pixel is a point. */
const OPTIONS: ViewerAppOptions = {
  resourcePath: 'static/pdf-document-viewer',
  defaultUrl: '/contract.pdf',
  defaultScaleValue: 75,
  showAnnotationMenu: true,
}

function createViewer(page: Page, more: ViewerAppOptions = {}) {
  const create = (options: ViewerAppOptions) => viewerPackage.createViewer(document.querySelector('main'), options)
  return page.evaluateHandle(create, { ...OPTIONS, ...more })
}

type Point = readonly [x: number, y: number]

/** The mouse, in points of the first page, and the menu. */
async function useTools(page: Page) {
  const layer = page.locator('.annotationLayer:has(canvas)').first()
  const { x: left = 0, y: top = 0 } = (await layer.boundingBox()) ?? {}
  await page.locator('.marker-icon').click()
  const moveTo = ([x, y]: Point) => page.mouse.move(left + x, top + y, { steps: 3 })
  return {
    pick: (title: string) => page.locator('.mark-buttons-wrapper').getByTitle(title, { exact: true }).click(),
    click: ([x, y]: Point) => page.mouse.click(left + x, top + y),
    async press(from: Point, ...path: Point[]) {
      await moveTo(from)
      await page.mouse.down()
      for (const point of path) await moveTo(point)
    },
  }
}

/** What the viewer shows, popups apart. */
function listAnnotations(app: JSHandle<PdfViewerApp>) {
  return app.evaluate((app) =>
    app
      .filterAnnotation(({ isPopup }) => !isPopup)
      .map(({ subtype, outline, data }) => ({
        subtype,
        rect: data.lineCoordinates ?? outline,
        comment: data.contentsObj?.str,
        hasPopup: Boolean(data.popupId),
      })),
  )
}

/** Within a point and a half: the mouse moves by whole pixels. */
const near = (rect: Rect) => rect.map((value) => expect.closeTo(value, -0.5))

test('what is drawn, moved and commented on a bare page is found again in the exported file', async () => {
  const { page, files } = await startPage()
  const app = await createViewer(page)
  const { pick, click, press } = await useTools(page)
  const kinds = async () => (await listAnnotations(app)).map(({ subtype }) => subtype)
  const drawn: string[] = []
  const expectNew = async (kind: string) => {
    drawn.push(kind)
    await expect.poll(kinds).toEqual(drawn)
  }

  await press([73, 68], [190, 68])
  await page.mouse.up()
  await page.locator('.control-bar-wrapper.show [data-type="underline"]').click()
  await expectNew('Underline')
  const drags: [title: string, kind: string, from: Point, ...path: Point[]][] = [
    ['矩形', 'Square', [60, 160], [160, 220]],
    ['直线', 'Line', [60, 340], [200, 380]],
    ['画笔', 'Ink', [260, 340], [300, 390], [340, 340]],
    ['表格', 'Table', [60, 450], [260, 520]],
    ['Note', 'Text', [420, 600]],
  ]
  for (const [title, kind, ...path] of drags) {
    await pick(title)
    await press(...path)
    await page.mouse.up()
    await expectNew(kind)
  }
  await pick('多边形')
  for (const vertex of [
    [80, 580],
    [180, 580],
    [130, 660],
    [80, 580],
  ] as const)
    await click(vertex)
  await expectNew('Polygon')

  await pick('多边形')
  await click([110, 160])
  await page.locator('.control-bar-wrapper.show [data-type="move"]').hover()
  const grip = await page.locator('.control-bar-wrapper.show [data-type="move"]').boundingBox()
  await page.mouse.down()
  if (grip) await page.mouse.move(grip.x + grip.width / 2 + 40, grip.y + grip.height / 2 + 30, { steps: 3 })
  await page.mouse.up()
  await page.locator('textarea:focus').fill('期限太短')
  await page.keyboard.press('Control+Enter')
  await expect.poll(async () => JSON.stringify(await listAnnotations(app))).toContain('期限太短')

  const before = await listAnnotations(app)
  expect(before[1].rect).toEqual(near([100, 190, 200, 250]))
  const [download] = await Promise.all([page.waitForEvent('download'), app.evaluate((app) => app.exportPdfFile())])
  expect(download.suggestedFilename()).toBe('contract.pdf')
  files['/exported.pdf'] = readFileSync(await download.path())

  await app.evaluate((app) => app.destroy())
  const reopened = await createViewer(page, { defaultUrl: '/exported.pdf' })
  const byKind = (a: { subtype: string }, b: { subtype: string }) => a.subtype.localeCompare(b.subtype)
  await expect
    .poll(async () => (await listAnnotations(reopened)).sort(byKind))
    .toEqual(before.toSorted(byKind).map((each) => ({ ...each, rect: near(each.rect) })))

  // Another reader, for which a table is a square.
  await reopened.evaluate((app) => app.destroy())
  const library = await createViewer(page, { defaultUrl: '/exported.pdf', renderEngine: 'pdfjs' })
  const found = await library.evaluate(async (app): Promise<{ subtype: string; contentsObj: { str: string } }[]> => {
    await app.onePageRendered
    return (await app.pdfDocument?.getPage(1))?.getAnnotations() ?? []
  })
  const subtypes = found.map(({ subtype }) => subtype).filter((subtype) => subtype !== 'Popup')
  expect(subtypes.sort()).toEqual(before.map(({ subtype }) => subtype.replace('Table', 'Square')).sort())
  expect(found.map(({ contentsObj }) => contentsObj.str)).toContain('期限太短')
})

test('a viewer destroyed in any state leaves no listener, worker or element', async () => {
  const { page } = await startPage()
  const devtools = await page.context().newCDPSession(page)
  const shown = (app: JSHandle<PdfViewerApp>) => app.evaluate(async (app) => void (await app.onePageRendered))
  const states: Record<string, (app: JSHandle<PdfViewerApp>) => Promise<unknown>> = {
    async loading(app) {
      await shown(app)
      await page.route('**/unanswered.pdf', () => {})
      await Promise.all([
        page.waitForRequest('**/unanswered.pdf'),
        app.evaluate((app) => void app.open('/unanswered.pdf')),
      ])
    },
    starting: async () => {},
    async drawing() {
      const { pick, press } = await useTools(page)
      await pick('矩形')
      await press([60, 160], [160, 220])
      await page.mouse.up()
      await page.locator('.annotation').waitFor()
      await press([260, 160], [360, 220])
      await page.locator('.widget.drawing').waitFor()
    },
    async selecting() {
      await (await useTools(page)).press([73, 68], [190, 86])
      await page.locator('.text-box').first().waitFor()
    },
    async closed(app) {
      await shown(app)
      await app.evaluate((app) => app.close())
    },
  }

  async function destroyIn(state: string) {
    const app = await createViewer(page, { disableViewerToolbar: true })
    await states[state](app)
    await app.evaluate((app) => app.destroy())
    await app.dispose()
    await expect.poll(() => page.workers(), { message: state }).toEqual([])
    const left = await page.evaluate(() => {
      const host = document.querySelector('main')
      return [host?.innerHTML, host?.className, document.body.style.userSelect]
    })
    expect(left, state).toEqual(['', 'pdf-document-viewer', expect.not.stringMatching('none')])
  }
  async function countListeners() {
    // What the first collection finalises, the second frees.
    await devtools.send('HeapProfiler.collectGarbage')
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Memory.getDOMCounters')).jsEventListeners
  }

  // The first round brings what a page needs only once, the driver's own listeners among it.
  await destroyIn('drawing')
  await page.mouse.up()
  const listeners = await countListeners()
  for (const state of Object.keys(states)) {
    await destroyIn(state)
    // Before the button is released, which would clear up after a gesture that was still running.
    await expect.poll(countListeners, { message: state }).toBeLessThanOrEqual(listeners)
    await page.mouse.up()
  }

  await page.evaluate(async (options) => {
    const [first, second] = [0, 1].map(() =>
      viewerPackage.createViewer(document.body.appendChild(document.createElement('div')), options),
    )
    await Promise.all([first.destroy(), second.initializedPromise.then(() => second.destroy())])
  }, OPTIONS)
  await expect.poll(() => page.workers()).toEqual([])
  await expect.poll(countListeners).toBeLessThanOrEqual(listeners)
})
