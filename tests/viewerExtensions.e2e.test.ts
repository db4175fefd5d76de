import type { Point, Rect } from '@viewer/core/viewerUtils'
import type { StyleInfo } from '@viewer/extensions/ShowStyleInfo'
import { expect, test } from 'vitest'
import { makeCommentedPdf } from './fixtures/commentedPdf'
import { makePdf } from './fixtures/makePdf'
import { boxOf, mouseOn, prepareHostPages } from './harness/hostPage'

const { openHostPage } = await prepareHostPages()

test.each(['with the viewer', 'later'])('the comment list, installed %s, holds near and far threads', async (when) => {
  const pdf = await makeCommentedPdf(20, [
    { page: 1, top: 100, text: '文件里的批注' },
    { page: 20, top: 200, text: '末页的批注' },
  ])
  const page = await openHostPage({ '/a.pdf': pdf })
  const app = await page.evaluateHandle(
    (when) => host.openInColumn('a', { extensions: when === 'later' ? [] : [new host.PopupListExtension()] }),
    when,
  )
  const cards = page.locator('.popupAnnotation')
  const listed = () => page.locator('.popup-annotation-list .popupContent').allTextContents()
  await cards.waitFor({ state: 'attached' })
  if (when === 'later') await app.evaluate((app) => app.installExtension(new host.PopupListExtension()))
  await expect.poll(listed).toEqual(['文件里的批注'])

  const farReply = await app.evaluateHandle((app) => {
    const mark = host.recordOf('Square', [60, 300, 160, 330], { pageNumber: 20 })
    const [, , reply] = host.threadOf(mark, '', '远处的回复')
    // As a host's store may give them back: the last reply first, and the comment before what it is about.
    for (const record of host.threadOf(mark, '远处的新批注', '一', '二').reverse()) app.insertAnnotation([record])
    app.changeAnnotationType('Square')
    return reply
  })
  await mouseOn(page, 'a').drag([60, 300], [200, 340])
  await page.locator('.popupAnnotation.focus .popupTextarea').fill('新画的批注')
  await page.keyboard.press('Control+Enter')
  await app.evaluate((app, reply) => void app.insertAnnotation([reply]), farReply)
  await expect.poll(listed).toEqual(['文件里的批注', '新画的批注', '远处的新批注', '一', '二', '远处的回复'])
  expect([await cards.count(), await page.locator('.nav .total').innerText()]).toEqual([3, '共 3 个批注'])

  await page.getByLabel('下一个').click()
  await expect
    .poll(listed)
    .toEqual(['文件里的批注', '新画的批注', '末页的批注', '远处的新批注', '一', '二', '远处的回复'])
  const mark = mouseOn(page, 'a', 20).layer.locator('.annotation.focus')
  await expect
    .poll(async () => Math.abs((await boxOf(page.locator('.popupAnnotation.focus'))).y - (await boxOf(mark)).y))
    .toBeLessThan(12)
  await page.locator('.control-bar-wrapper.show [title="删除"]').click()
  await expect.poll(listed).toEqual(['文件里的批注', '新画的批注', '末页的批注'])
})

test.each([
  { name: 'upright', turn: 0, rotate: 0 },
  { name: 'in a turned view', turn: 90, rotate: 0 },
  { name: 'turned by its file', turn: 0, rotate: 90 },
  { name: 'turned by its file and by the view', turn: 90, rotate: 270 },
] as const)('recognised text is selected and copied on a scan, $name', async ({ turn, rotate }) => {
  const size = rotate ? ([300, 400] as const) : ([400, 300] as const)
  const page = await openHostPage({
    '/a.pdf': await makePdf({ pages: [{ size, rotate, images: [{ box: [0, 0, ...size] }] }] }),
  })
  const ocr = await page.evaluateHandle(() => new host.SelectOcrTextService())
  const app = await page.evaluateHandle((ocr) => host.openInColumn('a', { extensions: [ocr] }), ocr)
  const { layer, moveTo, drag, click } = mouseOn(page, 'a')
  await click([50, 50])
  // The page has counted its own characters before the recognised ones arrive.
  await expect.poll(() => app.evaluate((app) => app.pages[0].pdfPage.charCount)).toBe(0)
  await app.evaluate((app, turn) => {
    app.loadTextSegment()
    if (turn) app.toolbarControl.rotate()
  }, turn)
  await ocr.evaluate((ocr) => {
    const blocks = ['甲方 A B 支付违约金。', '乙方应当交付全部货物'].map((str, line) => ({
      str,
      chars: [...str].map((text, column) => {
        const box: Rect = [40 + 20 * column, 40 + 40 * line, 60 + 20 * column, 60 + 40 * line]
        return { text, box }
      }),
    }))
    ocr.insertTextBlocks(0, blocks)
  })
  await expect.poll(async () => Math.round((await layer.boundingBox())?.width ?? 0)).toBe(turn ? 300 : 400)
  await expect.poll(() => app.evaluate((app) => app.tormelTransport?.getWordSegment('支付违约金'))).toBe('支付 违约金')

  const at = (line: number, column: number): Point => {
    const [x, y] = [44 + 20 * column, 50 + 40 * line]
    return turn ? [300 - y, x] : [x, y]
  }
  const selected = () =>
    app.evaluate(({ UIManager: tools }) => {
      const isBusy = tools.currentDrawer?.session || [...tools.selectTextWidgets].some((part) => part.drawingTask.size)
      return isBusy ? null : tools.getSelectedText()
    })

  await drag(at(0, 7), at(1, 2))
  await expect.poll(selected).toBe('支付违约金。乙方')
  await page.keyboard.press('Control+c')
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe('支付违约金。乙方')

  await moveTo(at(0, 9))
  await page.mouse.down()
  await page.mouse.up()
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  await expect.poll(selected).toBe('违约金')

  await moveTo(at(0, 0))
  await expect.poll(() => layer.evaluate(({ style }) => style.cursor)).toBe('text')
  await click(at(0, 0))
  await expect.poll(selected).toBe('')
  await page.keyboard.press('Shift+ArrowRight')
  await expect.poll(selected).toBe('甲')
  await page.keyboard.press('Shift+ArrowDown')
  await expect.poll(selected).toBe('甲方 A B 支付违约金。乙')
})

test("answers of the host's for a closed document are dropped, and its failures are logged", async () => {
  const page = await openHostPage({ '/a.pdf': await makePdf({ pages: ['text'] }) }, /could not be (loaded|shown)/)
  const logged: string[] = []
  page.on('console', (message) => logged.push(message.text()))
  const viewer = await page.evaluateHandle(async () => {
    const waiting: (() => void)[] = []
    const answerLate = <Answer>(answer: Answer) => {
      if (waiting.length >= 2) throw new Error('out of order')
      return new Promise<Answer>((resolve) => waiting.push(() => resolve(answer)))
    }
    const box: Rect = [72, 60, 84, 72]
    const ocr = new host.SelectOcrTextService(() => answerLate([{ str: '旧', chars: [{ text: '旧', box }] }]))
    const ner = new host.NERExtension({ getNERData: () => answerLate([{ rect: box, fullName: '旧' }]) })
    return { waiting, ocr, app: await host.openInColumn('a', { extensions: [ocr, ner] }) }
  })
  await expect.poll(() => viewer.evaluate(({ waiting }) => waiting.length)).toBe(2)
  await viewer.evaluate(({ app }) => app.open('/a.pdf'))
  await expect.poll(() => logged.filter((text) => text.includes('out of order')).length).toBeGreaterThanOrEqual(2)
  await viewer.evaluate(({ waiting }) => waiting.map((answer) => answer()))
  expect(await viewer.evaluate(({ app, ocr }) => [app.annotationManager.filter(), ocr.getPageChars(0)])).toEqual([
    [],
    [],
  ])
})

test('entities show their tooltip in their own viewer, and report a click once, also to a host that fails', async () => {
  const lines = ['甲方：北京星河科技有限公司', '', '乙方：上海远航贸易有限公司']
  const page = await openHostPage({ '/a.pdf': await makePdf({ pages: [{ lines }] }) }, /could not be reported/)
  const clicks = await page.evaluateHandle(async () => {
    const clicks: unknown[] = []
    for (const id of ['a', 'b']) {
      const entities = [
        { rect: [108, 60, 228, 75] satisfies Rect, fullName: `星河 <b>${id}</b>`, code: 7 },
        {
          rect: [108, 96, 228, 111] satisfies Rect,
          fullName: '远航',
          desc: '成立于 2009 年，主营进出口贸易与仓储服务。',
        },
      ]
      const options = {
        getNERData: async () => entities,
        onClick(entity: unknown) {
          clicks.push(entity)
          throw new Error('out of order')
        },
        tooltipClassNames: ['mine'],
      }
      const app = await host.openInColumn(id)
      await app.onePageRendered
      app.installExtension(new host.NERExtension(options))
    }
    return clicks
  })
  const tooltips = () =>
    page
      .locator('.ner-tooltip:visible')
      .evaluateAll((all) => all.map((one) => [one.closest('body > div')?.id, one.className, one.textContent]))
  await expect.poll(() => page.locator('[data-custom-type="NER"].underline-widget').count()).toBe(4)
  const [a, b] = [mouseOn(page, 'a'), mouseOn(page, 'b')]

  await a.moveTo([150, 75])
  await expect.poll(tooltips).toEqual([['a', 'ner-tooltip top mine', '星河 <b>a</b>']])
  await b.moveTo([150, 75])
  await expect.poll(tooltips).toEqual([['b', 'ner-tooltip top mine', '星河 <b>b</b>']])
  await b.click([150, 75])
  expect(await clicks.jsonValue()).toMatchObject([{ fullName: '星河 <b>b</b>', code: 7 }])

  await b.moveTo([120, 110])
  await b.moveTo([120, 125], 8)
  expect(await tooltips()).toEqual([['b', 'ner-tooltip left mine', expect.stringContaining('成立于')]])
  await b.moveTo([120, 400])
  await expect.poll(tooltips).toEqual([])
})

test('a selection reports its font and the spacing of its paragraph', async () => {
  const body = 'The supplier shall deliver the goods within thirty days of the order, and'
  const texts = [
    { text: 'Delivery', x: 72, y: 80, size: 20, bold: true, color: [200, 0, 0] as const },
    ...[0, 1, 2].map((line) => ({ text: body, x: 72, y: 130 + 15 * line })),
    { text: 'Payment follows.', x: 72, y: 220 },
  ]
  const rects = [{ box: [300, 400, 400, 500] as const, color: [0, 128, 255] as const }]
  const page = await openHostPage({ '/a.pdf': await makePdf({ pages: [{ texts, rects }, ''] }) })
  const viewer = await page.evaluateHandle(async () => {
    const reports: StyleInfo[] = []
    const style = new host.ShowStyleInfo({ onSelection: (info) => reports.push(info) })
    await host.openInColumn('a', { extensions: [style] })
    return { reports, style }
  })
  const { drag } = mouseOn(page, 'a')
  const last = () => viewer.evaluate(({ reports }) => reports.at(-1))
  const points = (expected: number) => expect.toSatisfy((value: number) => Math.abs(value - expected) < 5)

  await drag([73, 73], [152, 73])
  await expect.poll(last).toMatchObject({ text: 'Delivery', fontSize: 20, bold: true, color: [200, 0, 0] })
  expect(await last()).toMatchObject({ lineSpacing: points(22), afterParagraph: points(35) })
  expect(await last()).not.toHaveProperty('beforeParagraph')

  await drag([140, 141], [73, 141])
  await expect.poll(last).toMatchObject({ text: expect.stringContaining('The supplier'), fontSize: 12, bold: false })
  expect(await last()).toMatchObject({
    lineSpacing: points(13),
    beforeParagraph: points(35),
    afterParagraph: points(47),
  })

  await drag([73, 216], [120, 216])
  await expect.poll(last).toMatchObject({ text: expect.stringContaining('Payment'), beforeParagraph: points(47) })
  expect(await last()).not.toHaveProperty('afterParagraph')
  expect(await viewer.evaluate(({ style }) => style.getColorAtPoint(1, 350, 450))).toEqual({ color: [0, 128, 255] })
})
