import type { ContainerCustomType, ContainerMark } from '@viewer/index'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { makeCommentedPdf } from './fixtures/commentedPdf'
import { makePdf, numberedPages } from './fixtures/makePdf'
import { boxOf, prepareHostPages } from './harness/hostPage'

const { openHostPage } = await prepareHostPages()

const files = { '/a.pdf': await makePdf({ pages: numberedPages(30, 30) }) }

const markOn = (docId: string | number, page: number, top: number): ContainerMark => ({
  id: `mark of ${docId}`,
  docId,
  customType: 'clause',
  pages: [page],
  boxes: { [page]: [{ left: 70, top, right: 300, bottom: top + 18 }] },
})

/** Makes a container away from the window's corner, whose host shows the counterpart of a mark that is clicked. */
function createContainer(page: Page) {
  const clause: ContainerCustomType = {
    type: 5,
    customType: 'clause',
    isAlwaysShow: true,
    dataset: [{ key: 'origin', value: 'host' }],
    style: { fill: 'rgba(255, 0, 0, 0.2)', stroke: 'red', strokeWidth: '1', ':hover': { stroke: 'green' } },
  }
  const marks = [markOn('main', 0, 185), markOn(2, 24, 401)]
  return page.evaluateHandle(
    ({ clause, marks }) => {
      const el = host.addColumn('host')
      el.style.cssText = 'flex: 1; height: 740px; margin: 40px 20px 0 100px'
      const documents = ['main', 1, 2].map((id) => ({
        id,
        url: '/a.pdf',
        isMain: id === 'main',
        registWidgets: [clause],
      }))
      const container = new host.PdfViewerContainer({ el, documents, options: host.OPTIONS })
      container.setData([{ id: 'pair', marks }])
      container.initRelationLine()
      container.eventBus.on('annotation-click', ({ data, document }) => {
        const [pair] = container.dataStore.getCorrelationsByMarkId(data.annotation.container.dataset.markId ?? '')
        if (document.isMain) void container.drawSubDocumentMark(pair.marks[1])
      })
      return container
    },
    { clause, marks },
  )
}

const viewerOf = (page: Page, id: string | number) => page.locator(`.pdf-document-viewer[data-id="${id}"]`)

test('a click on a mark shows its counterpart, and a line joins the two while both are in view', async () => {
  const page = await openHostPage(files)
  const sheetsOfPage = await page.locator('style').count()
  const container = await createContainer(page)
  const [start, end] = ['main', 2].map((id) => viewerOf(page, id).locator('.annotation.clause[data-origin="host"]'))
  const line = page.locator('.collection-line polyline')
  const scroll = (id: string | number, top: number) =>
    viewerOf(page, id)
      .locator('[data-id="viewerContainer"]')
      .evaluate((pages, top) => pages.scrollBy({ top }), top)
  /** How far the line's vertices lie from the marks, and its bends from the inner edges of their pages. */
  async function greatestError() {
    const points = (await line.getAttribute('points'))?.split(/[ ,]/).map(Number) ?? []
    const [from, to] = [await boxOf(start), await boxOf(end)]
    const [left, right] = [await boxOf(start.locator('..')), await boxOf(end.locator('..'))]
    const [x1, y1, x2, y2] = [from.x + from.width / 2, from.y + from.height, to.x + to.width / 2, to.y]
    const wanted = [x1, y1, x1, y1 + 8, left.x + left.width, y1 + 8, right.x, y2 - 8, x2, y2 - 8, x2, y2]
    return Math.max(...wanted.map((value, at) => Math.abs(value - points[at]) / (at === 4 || at === 6 ? 5 : 1)))
  }
  const stroke = () => start.locator('.widget-content').evaluate((rect) => getComputedStyle(rect).stroke)

  await viewerOf(page, 1).locator('.annotation-bg').first().waitFor()
  expect(await stroke()).toBe('rgb(255, 0, 0)')
  await start.locator('.widget-content').click()
  expect(await stroke()).toBe('rgb(0, 128, 0)')
  await expect.poll(greatestError).toBeLessThan(1)
  expect([await viewerOf(page, 1).isVisible(), await end.isVisible()]).toEqual([false, true])

  await scroll('main', 60)
  await scroll(2, -90)
  await expect.poll(greatestError).toBeLessThan(1)
  await scroll(2, 3000)
  await line.waitFor({ state: 'detached' })
  await scroll(2, -3000)
  await expect.poll(greatestError).toBeLessThan(1)

  await scroll('main', 9000)
  await line.waitFor({ state: 'detached' })
  // Destroys a page, as the viewer does when that has been out of sight for long.
  await container.evaluate((container) => container.mainDocumentApp?.pages[0].destroy())
  await start.waitFor({ state: 'detached' })
  await scroll('main', -9000)
  await expect.poll(greatestError).toBeLessThan(1)

  await container.evaluate((container) => container.changeSubDocument('1').then(() => {}))
  await scroll('main', 10)
  expect(await line.count()).toBe(0)
  await container.evaluate((container, id) => container.clickAnnotation(id ?? ''), await start.getAttribute('data-id'))
  await expect.poll(greatestError).toBeLessThan(1)

  await container.evaluate((container) => container.destroy())
  expect(await page.locator('#host > *, .collection-line').count()).toBe(0)
  expect(await page.locator('style').count()).toBe(sheetsOfPage)
  await expect.poll(() => page.workers().length).toBe(0)
})

test("marks give way to the next mark; the readers' comments and the file's own stay", async () => {
  const page = await openHostPage({
    '/a.pdf': await makeCommentedPdf(25, [{ page: 25, top: 100, text: 'of the file' }]),
  })
  const container = await createContainer(page)
  const shown = () =>
    container.evaluate(({ subDocumentApps: { 2: app } }) =>
      app
        ?.getAnnotations(({ subtype }) => subtype === 'Square')
        .map(({ data }) => data.markId ?? data.contentsObj?.str),
    )
  const drawLooseMark = () =>
    container.evaluate(
      async (container, mark) => void (await container.drawMarks(container.subDocumentApps[2], [mark])),
      { ...markOn(2, 24, 300), id: 'loose' },
    )
  const clickMark = () => viewerOf(page, 'main').locator('.clause .widget-content').click()

  await clickMark()
  await expect.poll(shown).toEqual(['mark of 2', 'of the file'])
  await container.evaluate(({ subDocumentApps: { 2: app } }) => {
    const contentsObj = { str: 'of a reader', dir: 'ltr' }
    app.updateAnnotations([host.recordOf('Square', [60, 200, 160, 230], { pageNumber: 25, contentsObj })])
  })
  for (const showNext of [
    clickMark,
    () =>
      container.evaluate(async (container) => void (await container.drawSubDocumentMark(container.dataStore.marks[1]))),
  ]) {
    await drawLooseMark()
    expect(await shown()).toContain('loose')
    await showNext()
    await expect.poll(shown).toEqual(['of the file', 'of a reader', 'mark of 2'])
  }
})

test('quick and wrong changes of the sub document, a second rendering and an end during the third', async () => {
  const page = await openHostPage(files, /没有找到文档/)
  const container = await createContainer(page)
  const outcome = await container.evaluate(async (container) => {
    const [one, other, unknown] = await Promise.all([2, '2', 9].map((id) => container.changeSubDocument(id)))
    return { isSame: one === other && one === container.subDocumentApps[2], unknown }
  })
  expect(outcome).toEqual({ isSame: true, unknown: null })
  await viewerOf(page, 'main').locator('.clause').waitFor()
  expect(await page.locator('.sub-document > *').evaluateAll((all) => all.map((one) => one.className))).toEqual([
    'pdf-document-viewer',
  ])

  await container.evaluate((container) => container.rerender())
  const main = viewerOf(page, 'main')
  await viewerOf(page, 1).locator('.annotation-bg').first().waitFor()
  await main.locator('[data-id="viewFind"]').click()
  await main.locator('[data-id="findInput"]').click()
  await page.mouse.click(10, 10)
  await main.locator('[data-id="findbar"]').waitFor({ state: 'hidden' })

  await container.evaluate(async (container) => {
    const rendering = container.render(document.body)
    container.destroy()
    await rendering
  })
  expect(await page.locator('.pdf-document-viewer').count()).toBe(0)
  await expect.poll(() => page.workers().length).toBe(0)
})

test("the host's panel is resized by the split line and can end the line; marks are drawn outside the store", async () => {
  const page = await openHostPage(files)
  const container = await createContainer(page)
  await viewerOf(page, 1).locator('.annotation-bg').first().waitFor()
  await container.evaluate((container) => {
    const box = (id: string, cssText: string, innerHTML: string) => {
      const element = Object.assign(document.createElement('div'), { id, innerHTML })
      element.style.cssText = cssText
      return element
    }
    container.setCenterSlot(box('centre', 'width: 60px', '中栏'))
    container.setTabSlot(box('tabs', 'height: 30px', '投标文件'))
    container.setRightTopSlot(
      box('panel', 'height: 100px; overflow: auto', '<p style="margin: 40px 90px 600px">交货期</p>'),
    )
  })
  const [panel, split, target] = ['#panel', '.split-line', '#panel p'].map((selector) => page.locator(selector))
  const grip = await boxOf(split)
  await page.mouse.move(grip.x + 50, grip.y + 3)
  await page.mouse.down()
  await page.mouse.move(grip.x + 50, 240, { steps: 5 })
  await page.mouse.up()
  await expect.poll(async () => (await boxOf(split)).y).toBe(240)
  const shown = await boxOf(viewerOf(page, 1))
  expect([shown.y, shown.y + shown.height]).toEqual([240 + 6 + 30, 780])

  const inserted = await container.evaluate(
    async (container, marks) => {
      const { mainDocumentApp: main, subDocumentApps } = container
      const near = await container.drawMarks(main, [marks[0]])
      await container.drawMarksAndScrollFirstMark(subDocumentApps[1], marks.slice(1))
      const panel = container.rightTopSlot?.querySelector('div')
      const [start, end] = [near?.[0]?.container, panel?.querySelector('p')]
      if (!start || !panel || !end) return false
      container.relationLine?.setStartPoint({ el: start, container: container.leftDocumentContainer })
      container.setLineEndPointToRightTop(panel, panel, end)
      return true
    },
    [markOn('main', 0, 300), markOn(1, 27, 100), markOn(1, 19, 700)],
  )
  expect(inserted).toBe(true)
  const far = viewerOf(page, 1).locator('.page[data-page-number="20"] .clause')
  const pages = await boxOf(viewerOf(page, 1).locator('[data-id="viewerContainer"]'))
  await expect.poll(async () => Math.abs((await boxOf(far)).y + 9 - pages.y - pages.height / 2)).toBeLessThan(20)

  const line = page.locator('.collection-line polyline')
  const { x, y, width, height } = await boxOf(target)
  expect((await line.getAttribute('points'))?.split(' ').at(-1)).toBe(`${x + width / 2},${y + height}`)
  await panel.evaluate((panel) => panel.scrollBy({ top: 200 }))
  await line.waitFor({ state: 'detached' })
})
