import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { makePdf } from './fixtures/makePdf'
import { bundleForPage } from './harness/bundleForPage'
import { fileBrowser } from './harness/fileBrowser'
import { boxOf, mouseOn } from './harness/hostPage'
import { openBarePage } from './harness/openBarePage'

declare const fixture: typeof import('./fixtures/annotatingPage')

const script = await bundleForPage('tests/fixtures/annotatingPage.ts', 'fixture')
const browser = await fileBrowser()

const CLAUSES = Array.from({ length: 30 }, (_, index) => `第${index + 1}条 甲方应于收货后三十日内支付全部货款。`)

/** Mouse and keyboard are the browser's own. Points count from the top left of the first page as it is shown. */
async function openDocument(pdf: Uint8Array, { withList = false } = {}) {
  const page = await openBarePage(browser, script, { '/a.pdf': pdf })
  const app = await page.evaluateHandle((withList) => fixture.showViewer('/a.pdf', withList), withList)
  const { layer, drag, click } = mouseOn(page, 'viewer')
  await layer.locator('.annotation-bg').waitFor()

  async function exportPdf() {
    const [download] = await Promise.all([page.waitForEvent('download'), app.evaluate((app) => app.exportPdfFile())])
    return readFileSync(await download.path())
  }
  const records = () => app.evaluate((app) => app.annotationManager.filter().map(({ data }) => data))
  return { page, app, drag, click, records, exportPdf }
}

const focusedLabel = (page: Page) =>
  page.evaluate(() => `${document.activeElement?.localName} ${document.activeElement?.ariaLabel}`)

/** The path data of the lines that are shown, horizontal ones first, in whole pixels. */
const linesOf = (page: Page) =>
  page
    .locator('.table-widget .back-line')
    .evaluateAll((lines) => lines.map((line) => line.getAttribute('d')?.replace(/[\d.]+/g, (n) => Number(n).toFixed())))

test.each([
  { rotate: 0, hLines: [20, 50], vLines: [40, 80, 100], merged: ['0,0', '0,1', '1,0', '1,1'] },
  { rotate: 90, hLines: [20, 40, 80], vLines: [20, 50], merged: ['2,0', '2,1', '3,0', '3,1'] },
] as const)('a table on a page turned by $rotate degrees is drawn, edited, saved and reopened', async (expected) => {
  const viewer = await openDocument(await makePdf({ pages: [{ lines: CLAUSES.slice(0, 4), rotate: expected.rotate }] }))
  const { page, app, drag, click } = viewer
  const press = (title: string) => page.locator(`.control-bar-wrapper.show [title="${title}"]`).click()
  await app.evaluate((app) => app.changeAnnotationType('Table'))

  await drag([100, 200], [220, 280])
  await expect.poll(() => linesOf(page)).toEqual(['M0 20 H120', 'M0 40 H120', 'M0 60 H120', 'M40 0 V80', 'M80 0 V80'])
  await page.locator('.table-widget.annotation').waitFor()
  await click([110, 210])

  await press('增加竖线')
  await click([200, 230])
  await press('删除线')
  await click([120, 260])
  await press('删除线')
  // The pointer leaves the table on its way, and the line must not jump for that.
  await drag([120, 240], [400, 250])
  expect(await linesOf(page)).toEqual(['M0 20 H120', 'M0 50 H120', 'M40 0 V80', 'M80 0 V80', 'M100 0 V80'])

  await drag([110, 270], [190, 270])
  await press('合并单元格')
  await drag([110, 210], [160, 235])
  await press('合并单元格')
  await click([160, 270])
  await press('拆分单元格')
  const edited = ['M0 20 H0 M80 20 H120', 'M0 50 H120', 'M40 0 V0 M40 50 V80', 'M80 0 V80', 'M100 0 V80']
  expect(await linesOf(page)).toEqual(edited)

  // The comment is stored with the whole table, as it is now and not as it was when its popup opened.
  await page.locator('.popupTextarea').fill('金额有误')
  await page.keyboard.press('Control+Enter')
  const [table] = await viewer.records()
  expect(table.hLines?.map(Math.round)).toEqual(expected.hLines)
  expect(table.vLines?.map(Math.round)).toEqual(expected.vLines)
  expect(table.spanCellData?.map((group) => group.map(String).sort())).toEqual([expected.merged])

  const reopened = await openDocument(await viewer.exportPdf())
  await expect.poll(() => linesOf(reopened.page)).toEqual(edited)
  expect(await boxOf(reopened.page.locator('.table-widget'))).toEqual(await boxOf(page.locator('.table-widget')))
  await reopened.click([110, 210])
  expect(await reopened.page.locator('.popupContent').innerText()).toBe('金额有误')
})

test('a comment is written by an input method, then answered, edited and deleted with the keyboard alone', async () => {
  const viewer = await openDocument(await makePdf({ pages: [{ lines: CLAUSES }] }))
  const { page } = viewer
  const { keyboard } = page
  const stored = async () => (await viewer.records()).flatMap(({ contentsObj }) => contentsObj?.str || [])
  const shown = () => page.locator('.popupContent').allInnerTexts()
  const tabBack = async (count: number) => {
    for (let step = 0; step < count; step++) await keyboard.press('Shift+Tab')
  }

  await viewer.drag([110, 68], [220, 68])
  await page.locator('.control-bar-wrapper.show [title="高亮"]').click()
  await page.locator('[data-subtype="Highlight"].annotation').waitFor()
  // A caret on the page claims its keys, and must leave those of the popup alone.
  await viewer.click([150, 140])
  await viewer.click([150, 68])
  await expect.poll(() => focusedLabel(page)).toBe('textarea 批注')

  const ime = await page.context().newCDPSession(page)
  for (const text of ['f', 'fu', "fu'kuan"]) {
    await ime.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
    // The popup is refreshed from outside, as when a colleague's avatar arrives.
    await viewer.app.evaluate((app) => app.updateAnnotations(app.getAnnotations().map((element) => element.toJSON())))
  }
  await ime.send('Input.insertText', { text: '付款期限' })
  await keyboard.press('Enter')
  await keyboard.type('<b>30</b>')
  await keyboard.press('Control+Enter')
  expect(await shown()).toEqual(['付款期限\n<b>30</b>'])

  for (const reply of ['agreed', 'wrong thread']) {
    await keyboard.type(reply)
    await keyboard.press('Control+Enter')
  }
  await tabBack(1)
  expect(await focusedLabel(page)).toBe('button 删除')
  await keyboard.press('Enter')
  await expect.poll(() => focusedLabel(page)).toBe('textarea 追加批注')

  await tabBack(2)
  await keyboard.press('Space')
  await expect.poll(() => focusedLabel(page)).toBe('textarea 编辑')
  await keyboard.press('End')
  await keyboard.type(', 45 days')
  await keyboard.press('Tab')
  await keyboard.press('Enter')
  const thread = ['付款期限\n<b>30</b>', 'agreed, 45 days']
  expect([await shown(), await stored()]).toEqual([thread, thread])

  await expect.poll(() => focusedLabel(page)).toBe('textarea 追加批注')
  for (const key of ['Tab', 'Tab', 'Enter']) await keyboard.press(key)
  await page.locator('.popupAnnotation').waitFor({ state: 'hidden' })

  const reopened = await openDocument(await viewer.exportPdf())
  await expect.poll(() => reopened.page.locator('.popupContent').allTextContents()).toEqual(thread)
})

test('twenty threads of one page stand in the list without covering each other', async () => {
  const { page, app } = await openDocument(await makePdf({ pages: [{ lines: CLAUSES }, '', ''] }), { withList: true })
  await app.evaluate((app) => {
    for (let index = 19; index >= 0; index--) {
      const mark = fixture.recordOf('Highlight', [72, 62 + 18 * index, 200, 75 + 18 * index], { color: [250, 205, 90] })
      const replies = index % 3 ? [] : ['同意', '已修改']
      app.insertAnnotation(
        fixture.threadOf(mark, `${index + 1}. ${'请核对本条。'.repeat(1 + (index % 5))}`, ...replies),
      )
    }
  })
  const cards = page.locator('.popup-annotation-list .popupAnnotation')
  const open = cards.and(page.locator('.focus'))
  const overlaps = () =>
    cards.evaluateAll((all) => {
      const boxes = all.map((card) => card.getBoundingClientRect())
      return boxes.slice(1).filter(({ top }, index) => top < boxes[index].bottom + 9).length
    })
  const offsetFromMark = async () =>
    Math.abs((await boxOf(open)).y - (await boxOf(page.locator('.widget.annotation.focus'))).y)

  await expect.poll(() => page.locator('.nav .total').innerText()).toBe('共 20 个批注')
  await expect.poll(overlaps).toBe(0)
  const numbers = (await cards.locator('[data-id="main"] .popupContent').allInnerTexts()).map(Number.parseFloat)
  expect(numbers).toEqual(Array.from({ length: 20 }, (_, index) => index + 1))

  await page.locator('.annotation-quad').nth(10).click()
  await expect.poll(() => focusedLabel(page)).toBe('textarea 追加批注')
  for (const key of 'a Enter b Enter c'.split(' ')) await page.keyboard.press(key)
  await expect.poll(overlaps).toBe(0)
  expect(await offsetFromMark()).toBeLessThan(12)

  await page.getByLabel('下一个').press('Enter')
  await expect.poll(() => open.locator('.popupContent').first().innerText()).toMatch(/^11\./)
  await app.evaluate((app) => app.eventBus.dispatch('scalechanged', { source: app, value: '1.25' }))
  await expect.poll(async () => (await boxOf(page.locator('.page').first())).width).toBeGreaterThan(990)
  await expect.poll(offsetFromMark).toBeLessThan(12)
  await expect.poll(overlaps).toBe(0)
})
