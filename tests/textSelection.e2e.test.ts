import { expect, test } from 'vitest'
import { makePdf } from './fixtures/makePdf'
import { bundleForPage } from './harness/bundleForPage'
import { fileBrowser } from './harness/fileBrowser'
import { openBarePage } from './harness/openBarePage'

declare const viewer: typeof import('@viewer/index')

// What only real input shows: the focus that a press moves, the keys that follow it, and the clipboard.

const script = await bundleForPage('renderer/static/pdf-document-viewer/index.ts', 'viewer')
const browser = await fileBrowser()

const PAGE_WIDTH = 300

/** Two pages of Chinese lines, whose characters are 12 points wide. */
async function openContract() {
  const pages = [['甲方应当按期支付全部货款。乙方应当按期', '交付全部货物。'], ['双方应当保守商业秘密。']].map(
    (lines) => ({
      size: [PAGE_WIDTH, 160] as const,
      texts: lines.map((text, line) => ({ text, x: 40, y: 40 + line * 18 })),
    }),
  )
  const page = await openBarePage(browser, script, { '/contract.pdf': await makePdf({ pages }) })
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const app = await page.evaluateHandle(async () => {
    const container = document.body.appendChild(document.createElement('div'))
    container.style.cssText = 'position: fixed; inset: 0'
    const options = { resourcePath: '/static/pdf-document-viewer', defaultUrl: '/contract.pdf', defaultScaleValue: 100 }
    const created = viewer.createViewer(container, options)
    await created.readyPromise
    return created
  })
  const layer = (pageNumber: number) => page.locator(`.page[data-page-number="${pageNumber}"] .annotationLayer`)
  for (const pageNumber of [1, 2]) await layer(pageNumber).locator('canvas').waitFor()

  async function pointAt(pageNumber: number, line: number, column: number) {
    const { x = 0, y = 0, width = 0 } = (await layer(pageNumber).boundingBox()) ?? {}
    const scale = width / PAGE_WIDTH
    await page.mouse.move(x + (43 + column * 12) * scale, y + (36 + line * 18) * scale, { steps: 4 })
  }

  /** Waits for the gesture to end with this text selected. */
  async function expectSelected(text: string) {
    const read = () =>
      app.evaluate(async ({ UIManager: tools }) => {
        const isBusy =
          tools.currentDrawer?.session || [...tools.selectTextWidgets].some(({ drawingTask }) => drawingTask.size)
        return isBusy ? null : tools.getSelectedText()
      })
    await expect.poll(read).toBe(text)
  }

  async function expectCopied(text: string) {
    await expectSelected(text)
    await page.keyboard.press('Control+c')
    await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe(text)
    await expect.poll(() => page.locator('.selection-widget').count()).toBe(0)
  }
  return { page, app, layer, pointAt, expectSelected, expectCopied }
}

test('what the pointer selects is what Ctrl+C copies', async () => {
  const { page, pointAt, expectCopied } = await openContract()
  await pointAt(1, 1, 2)
  await page.mouse.down()
  await pointAt(2, 0, 4)
  await page.mouse.up()
  await expectCopied('全部货物。双方应当')

  await pointAt(1, 0, 10)
  await page.keyboard.down('Alt')
  await page.mouse.down()
  await page.mouse.up()
  await page.keyboard.up('Alt')
  await expectCopied('甲方应当按期支付全部货款。')

  // A host may zoom the page that its viewer stands in.
  await page.evaluate(() => document.body.style.setProperty('zoom', '1.25'))
  await pointAt(1, 0, 2)
  await page.mouse.down()
  await pointAt(1, 0, 6)
  await page.mouse.up()
  await expectCopied('应当按期')
})

test('a click gives its page the keyboard, with which a selection is made and then marked', async () => {
  const { page, app, layer, pointAt, expectSelected } = await openContract()
  await pointAt(1, 0, 2)
  await expect.poll(() => layer(1).evaluate(({ style }) => style.cursor)).toBe('text')
  await page.mouse.down()
  await page.mouse.up()
  await page.locator('.selection-widget.selected').waitFor()
  await expectSelected('')
  for (const text of ['应', '应当']) {
    await page.keyboard.press('Shift+ArrowRight')
    await expectSelected(text)
  }

  await pointAt(1, 0, 6)
  await page.keyboard.down('Shift')
  await page.mouse.down()
  await page.mouse.up()
  await page.keyboard.up('Shift')
  await expectSelected('应当按期')
  expect(await page.evaluate(() => getSelection()?.toString())).toBe('')

  await page.getByTitle('高亮').click()
  const readMarks = () =>
    app.evaluate((opened) =>
      Promise.all(opened.getAnnotations(({ isPopup }) => !isPopup).map((mark) => mark.getText())),
    )
  await expect.poll(readMarks).toEqual(['应当按期'])
})
