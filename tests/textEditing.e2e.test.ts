import { type Point, type Rect, rotatePoint, toPageRect } from '@viewer/core/viewerUtils'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { makePdf, type PageSpec } from './fixtures/makePdf'
import { prepareEditingPages } from './harness/editingPage'
import { boxOf } from './harness/hostPage'

declare const fixture: typeof import('./fixtures/annotatingPage')

const openEditor = await prepareEditingPages()

const CHINESE = [
  '甲方应当在收到全部货物之后的三十日内向乙方支付全部货款并且承担相应的运输',
  '费用以及保险费用，逾期支付的每日按照合同总价的千分之三计算违约金，双方另',
  '有约定的除外。本合同由买主会同那卖家遵守，任何一方不得擅自变更或解除合同。',
]
const LATIN = [
  'The supplier shall deliver the goods within thirty days of the order and shall bear all',
  'costs of transport and insurance until the goods have been accepted by the buyer at',
  'its plant, where box A is kept apart from box Z until the end of the warranty period.',
]
/** Characters are 12 wide, lines 24 apart. */
const chineseAt = (line: number, column: number): Point => [72 + 12 * column + 2, 96 + 24 * line]
const IN_LATIN: Point = [74, 316]

function contract(rotate: 0 | 90 = 0): PageSpec {
  const size = rotate ? ([842, 595] as const) : ([595, 842] as const)
  const lineAt = (top: number) => (text: string, line: number) => {
    const [x, y] = rotatePoint({ width: size[0], height: size[1], rotation: -rotate }, [72, top + 24 * line])
    return { text, x, y, angle: rotate }
  }
  return { size, rotate, texts: [...CHINESE.map(lineAt(100)), ...LATIN.map(lineAt(320))] }
}

type Editor = Awaited<ReturnType<typeof openEditor>>

const listed = (page: Page) => page.locator('#viewer .popup-annotation-list .popupContent').allTextContents()
const textBeforeCaret = ({ input }: Editor) =>
  input.evaluate(({ value, selectionStart }: HTMLTextAreaElement) => value.slice(0, selectionStart))

/** The box follows its paragraph a moment after the pages are laid out. */
async function expectBoxUnderFrame(page: Page) {
  const offset = async () => {
    const [frame, box] = [await boxOf(page.locator('.text-block-widget')), await boxOf(page.locator('.text-edit-box'))]
    return [box.x - frame.x, box.y - frame.y - frame.height]
  }
  await expect.poll(offset).toEqual([expect.closeTo(-5, 0), expect.closeTo(20, 0)])
}

/** Each mark on the screen as its kind, the page's text under it (for a caret: the 2 characters behind it) and its box. */
async function readMarks({ app, mouse, getView }: Editor): Promise<string[]> {
  const view = await getView()
  const shown = await mouse.layer.evaluate((layer) => {
    const page = layer.getBoundingClientRect()
    const measure = (shape: Element): Rect => {
      const { left, top, right, bottom } = shape.getBoundingClientRect()
      return [left - page.left, top - page.top, right - page.left, bottom - page.top]
    }
    return [...layer.querySelectorAll('.text-diff-mark')].map((mark) => {
      const leader = mark.querySelector('polyline')
      const foot = leader?.points[0].matrixTransform(leader.getScreenCTM() ?? undefined)
      const [x1, y1, x2, y2] = measure(mark.querySelector('foreignObject') ?? mark)
      return {
        kind: mark.classList[1],
        frames: [...mark.querySelectorAll('rect, path:not(.delete-line)')].map(measure),
        foot: foot && [foot.x - page.left, foot.y - page.top],
        text: mark.textContent,
        isOnPage: x1 > -1 && y1 > -1 && x2 < page.width + 1 && y2 < page.height + 1,
      }
    })
  })
  const chars = await app.evaluate(async (app) => {
    const page = app.pages[0].pdfPage
    const infos: { text: string; rects: Rect[] }[] = await page.getEachCharInfo([0, await page.getCharCount()])
    return infos.filter(({ text }) => text.trim())
  })
  // Measured as the text is read, which on a page with a rotation of its own is not along the x of the page.
  const upright = { ...view, rotation: await app.evaluate((app): number => app.pages[0].pdfPage.rotate) }
  const toUpright = ([x1, y1, x2, y2]: Rect) => [...rotatePoint(upright, [x1, y1]), ...rotatePoint(upright, [x2, y2])]
  const centres = chars.map(({ text, rects }) => {
    const [x1, y1, x2, y2] = toUpright(rects[0])
    return { text, x: (x1 + x2) / 2, y: (y1 + y2) / 2 }
  })
  const marks = shown.map(({ kind, frames, foot, text, isOnPage }) => {
    const areas = frames.map((frame) => toUpright(toPageRect(view, frame)))
    const [footX, footY] = foot ? toUpright(toPageRect(view, [foot[0], foot[1], foot[0], foot[1]])) : []
    const under = areas.length
      ? centres.filter(({ x, y }) =>
          areas.some(([x1, y1, x2, y2]) => (x - x1) * (x - x2) < 0 && (y - y1) * (y - y2) < 0),
        )
      : centres.filter(({ x, y }) => x > footX && y < footY && y > footY - 12).slice(0, 2)
    return `${kind} ${under.map((char) => char.text).join('')} ${text}${isOnPage ? '' : ' OFF THE PAGE'}`.trim()
  })
  return marks.sort()
}

test.each([0, 90] as const)('marks stand on their characters, on a page with a rotation of %i', async (rotate) => {
  const editor = await openEditor({ '/a.pdf': await makePdf({ pages: [contract(rotate)] }) })
  const { page, app, openAt, retype, input, getView } = editor
  const onPage = async (point: Point) => rotatePoint({ ...(await getView()), rotation: -rotate }, point)
  const wrap = rotate ? '' : ' '

  await openAt(await onPage(chineseAt(0, 3)))
  await retype('甲方应当', '', '务必')
  await retype('的', `运输${wrap}费用`, '')
  await retype('每日', '按照', '照按')
  await retype('由', '买主会同那卖家', '卖家会同那买主')
  await retype('不得', '擅自', '单独地')
  await openAt(await onPage(IN_LATIN))
  await expect.poll(() => input.inputValue()).toMatch(/^The supplier/)
  await retype('The sup', 'pl', 'lp')
  await retype('bear ', 'all costs ', '')
  await retype('have been ', '', 'fully ')
  await retype('box ', 'A is kept apart from box Z', 'Z is kept apart from box A')
  await retype('the ', 'warranty', '24 h')

  const expected = [
    'add-mark ac fully',
    'add-mark 在收 务必',
    'remove-mark allcosts',
    'remove-mark 运输费用',
    'replace-mark warranty 24 h',
    'replace-mark 擅自 单独地',
    'swap-mark AiskeptapartfromboxZ',
    'swap-mark 买主会同那卖家',
    'swap-mark 按照',
    'swap-mark pl',
  ].sort()
  for (const [scale, turn] of [
    [1, 0],
    [0.5, 0],
    [3, 0],
    [1, 90],
  ]) {
    await app.evaluate(
      (app, [scale, turn]) => {
        app.toolbarControl.setViewerScale(scale)
        if (turn) app.toolbarControl.rotate()
      },
      [scale, turn],
    )
    await expect.poll(() => readMarks(editor), { message: `${scale} ${turn}` }).toEqual(expected)
    await expectBoxUnderFrame(page)
  }
})

test('the caret lands at the click, and each paragraph keeps one record with its last text', async () => {
  const editor = await openEditor({ '/a.pdf': await makePdf({ pages: [contract()] }) })
  const { page, openAt, retype, records, input } = editor
  await openAt(chineseAt(1, 4))
  expect(await textBeforeCaret(editor)).toBe(`${CHINESE[0]} 费用以及`)
  const original = await input.inputValue()

  // From here the pause after which typing is stored never passes by itself.
  await page.evaluate(() => {
    const { setTimeout } = window
    Object.assign(window, { setTimeout: (run: () => void, delay = 0) => setTimeout(run, delay === 300 ? 1e6 : delay) })
  })
  await retype('甲方应当', '', '😀😀')
  await openAt(IN_LATIN)
  await expect.poll(() => input.inputValue()).toMatch(/^The supplier/)
  await page.keyboard.type('1. ')
  await page.keyboard.press('Control+s')
  expect(await records()).toHaveLength(2)
  await openAt(chineseAt(0, 6))
  await expect.poll(() => textBeforeCaret(editor)).toBe('甲方应当😀😀在收')
  // Undo and redo reach neither another paragraph's typing nor a box that is closed.
  await page.keyboard.press('Control+z')
  await page.keyboard.press('Control+Shift+z')
  await page.keyboard.type('!')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Control+Enter')
  await input.waitFor({ state: 'hidden' })
  await page.keyboard.press('Control+z')
  await page.getByText('编辑', { exact: true }).click()
  await input.waitFor()
  const starts = async () => (await records()).map(({ diffTextList }) => diffTextList?.[1].slice(0, 13))
  expect(await starts()).toEqual(['甲方应当😀😀在收!到全', '1. The suppli'])

  await input.fill(original)
  await page.getByLabel('完成').click()
  await expect.poll(() => readMarks(editor)).toEqual(['add-mark Th 1.'])
  expect((await records())[0].diffTextList).toEqual([`${original}\n`, `${original}\n`])
})

test("the list holds the user's and the host's edits, and nothing outlives the document", async () => {
  const pdf = await makePdf({ pages: Array.from({ length: 20 }, () => contract()) })
  const editor = await openEditor({ '/a.pdf': pdf, '/b.pdf': await makePdf({ pages: [contract()] }) })
  const { page, app, openAt, retype, records, input } = editor
  await openAt(chineseAt(0, 3))
  await retype('甲方应当', '', '一')
  await expect.poll(() => listed(page)).toEqual([expect.stringMatching(/^甲方应当一在/)])
  await page.keyboard.type('二')
  await expect.poll(() => listed(page)).toEqual([expect.stringMatching(/^甲方应当一二在/)])

  const [record] = await records()
  const other = await page.evaluateHandle(async (record) => {
    const other = fixture.addAnnotator('other', '60% 70% 0 0', { defaultUrl: '/a.pdf' })
    await other.readyPromise
    other.installExtension(new fixture.TextDiff())
    other.insertAnnotation([record])
    return other
  }, record)
  await page.locator('#other .add-mark').waitFor({ state: 'attached' })
  await app.evaluate((app, record) => {
    const copyTo = (pageNumber: number) => ({
      ...record,
      id: `copy-${pageNumber}`,
      pageNumber,
      markedId: record.markedId?.replace(/^0/, String(pageNumber - 1)),
    })
    app.insertAnnotation([copyTo(19), copyTo(10)])
  }, record)
  await expect.poll(() => listed(page)).toHaveLength(3)
  await app.evaluate((app) => app.removeAnnotationById('copy-10'))
  await expect.poll(() => page.locator('#viewer .nav .total').innerText()).toBe('共 2 个编辑')

  // The frame that an entry makes opens on a click, whichever tool is chosen.
  for (const [tool, entry, pageNumber] of [
    ['TextDiff', 1, 19],
    ['SelectText', 0, 1],
  ] as const) {
    await app.evaluate((app, tool) => app.changeAnnotationType(tool), tool)
    await page.locator('#viewer .popupAnnotation').nth(entry).dispatchEvent('click')
    const shown = page.locator(`#viewer .page[data-page-number="${pageNumber}"]`)
    await shown.locator('.focus .add-mark').waitFor()
    const frame = await boxOf(shown.locator('.text-block-widget'))
    expect(frame.y).toBeGreaterThan(0)
    expect(frame.y).toBeLessThan(480)
    await page.mouse.click(frame.x + 300, frame.y + 32)
    await expect.poll(() => input.inputValue()).toMatch(/^甲方应当一二在/)
  }
  const [VERTICAL, HORIZONTAL] = [0, 1]
  for (const mode of [HORIZONTAL, VERTICAL]) {
    await app.evaluate((app, mode) => app.eventBus.dispatch('switchscrollmode', { mode }), mode)
    await expectBoxUnderFrame(page)
  }

  await page.locator('.edit-box-input:focus').waitFor()
  await app.evaluate(async (app) => {
    document.execCommand('insertText', false, '未存')
    await app.open('/b.pdf')
  })
  await expect.poll(() => app.evaluate((app) => app.isInitialViewSet && app.pagesCount)).toBe(1)
  const leftovers = '.text-diff-mark, .text-block-widget, .edit-text-operation, .text-edit-box, .popupAnnotation'
  expect(await page.locator('#viewer').locator(leftovers).count()).toBe(0)
  await page.locator('#viewer .marker-icon').click()
  await page.locator('#viewer [title="编辑文本"]').click()
  await openAt(IN_LATIN)
  await page.keyboard.type('1. ')
  await expect.poll(() => listed(page)).toEqual([expect.stringMatching(/^1\. The/)])
  expect(await records()).toHaveLength(1)
  expect(await page.locator('#other .text-diff-mark').allTextContents()).toEqual(['一二'])
  await other.evaluate((other) => other.destroy())
})

test('odd edits are marked, markup stays text, and a page without text is left alone', async () => {
  const editor = await openEditor({ '/a.pdf': await makePdf({ pages: [{ ...contract(), size: [595, 450] }, {}] }) })
  const { page, app, openAt, retype, records, input, mouse } = editor
  const markup = '<img src=x onerror="console.error(1)">'
  await openAt(chineseAt(0, 3))
  await retype('甲方应当', '', markup)
  await retype('运输', ' ', '')
  await retype('解除合同。', '', '😀')
  await expect.poll(() => readMarks(editor)).toEqual(['add-mark  😀', `add-mark 在收 ${markup}`, 'remove-mark'])
  await expect.poll(() => listed(page)).toEqual([expect.stringContaining(markup)])

  // Enter belongs to the input method while it composes a word.
  const isSwallowed = (isComposing: boolean) =>
    input.evaluate(
      (box, isComposing) =>
        !box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing, cancelable: true })),
      isComposing,
    )
  expect([await isSwallowed(true), await isSwallowed(false)]).toEqual([false, true])

  await openAt(IN_LATIN)
  await expect.poll(() => input.inputValue()).toMatch(/^The supplier/)
  // The letters that spell a word are no edit yet. Opening the box again stores whatever waits.
  const devTools = await page.context().newCDPSession(page)
  const storeNow = () =>
    app.evaluate(async (app) => {
      const service = app.textDiffExtension?.textDiffUIService
      if (service?.currentFrame) await service.handleEditText(service.currentFrame)
    })
  await devTools.send('Input.imeSetComposition', { text: 'wu bi', selectionStart: 5, selectionEnd: 5 })
  await storeNow()
  expect(await records()).toHaveLength(1)
  await devTools.send('Input.insertText', { text: '务必' })
  await expect.poll(() => listed(page)).toContainEqual(expect.stringMatching(/^务必The/))

  await input.fill('')
  await expect.poll(() => readMarks(editor)).toContain(`remove-mark ${LATIN.join('').replaceAll(' ', '')}`)

  // What older versions stored has two spaces at the end of each line.
  const stored = `${LATIN.join('  ')}\n`
  await app.evaluate((app, [record, ...diffTextList]) => app.insertAnnotation([{ ...record, diffTextList }]), [
    (await records())[1],
    stored,
    stored.replace('warranty', '24 h'),
  ] as const)
  await expect.poll(() => readMarks(editor)).toContain('replace-mark warranty 24 h')

  await mouse.moveTo([300, 650], 5)
  await mouse.click([300, 650])
  expect(await mouse.layer.locator('.text-block-widget').count()).toBe(1)
})

test('marks can be held back, and of two that overlap the one under the pointer comes to the front', async () => {
  const pdf = await makePdf({ pages: [contract()] })
  const editor = await openEditor({ '/a.pdf': pdf }, { autoRender: false, showEditedTextList: false })
  const { page, app, openAt, retype, records, mouse } = editor
  await openAt(chineseAt(0, 3))
  const isStored = (text: string) => expect.poll(async () => (await records())[0]?.diffTextList?.[1]).toContain(text)
  await retype('甲方', '', '一二三四五六七八九十')
  await isStored('甲方一二')
  expect(await page.locator('.text-diff-mark, .popup-annotation-list').count()).toBe(0)

  await app.evaluate((app) => app.startTextDiffAnnotRender())
  for (const scale of [2, 0.75]) {
    await app.evaluate((app, scale) => app.toolbarControl.setViewerScale(scale), scale)
    await expect.poll(() => readMarks(editor)).toEqual(['replace-mark 甲方 甲方一二三四五六七八九十'])
  }
  await retype('到全部', '货物', '')
  await isStored('到全部之后')
  await expect.poll(() => readMarks(editor)).toEqual([])

  await app.evaluate((app) => app.startTextDiffAnnotRender(true))
  const classes = () =>
    page.locator('.text-diff-mark').evaluateAll((marks) => marks.map((mark) => [...mark.classList].slice(1).join(' ')))
  await expect.poll(classes).toEqual(['replace-mark', 'remove-mark overlapped-mark'])
  await expect
    .poll(async () => {
      await mouse.moveTo([240, 80])
      return classes()
    })
    .toEqual(['remove-mark overlapped-mark', 'replace-mark overlapped-mark highlight'])
  await mouse.click([240, 80])
  expect((await classes())[1]).toBe('replace-mark overlapped-mark active')
})

test('the open tool menu leaves the button of the box free', async () => {
  const { page, app, openAt } = await openEditor({ '/a.pdf': await makePdf({ pages: [contract()] }) })
  await app.evaluate((app) => {
    app.toolbarControl.setViewerScale(2.2)
    app.widgetMenu?.setOpen(true)
  })
  await openAt(chineseAt(0, 3))
  const [button, tools] = [await boxOf(page.getByLabel('完成')), await boxOf(page.locator('.mark-opened > ul'))]
  expect(button.x + button.width).toBeLessThan(tools.x)
})

test('a framed paragraph is not read again, and a late answer does not replace a newer frame', async () => {
  const { app } = await openEditor({ '/a.pdf': await makePdf({ pages: [contract()] }) })
  const outcome = await app.evaluate(async (app) => {
    const { pdfPage } = app.pages[0]
    const service = app.textDiffExtension?.textDiffUIService
    const [slow, quick] = await Promise.all([96, 316].map((y) => pdfPage.getElementBlockIndexesByPoint(80, y)))
    const read = pdfPage.getEachCharInfo.bind(pdfPage)
    let reads = 0
    pdfPage.getEachCharInfo = async (range: number[], repairSpace: boolean) => {
      reads++
      if (range === slow) await newer
      return read(range, repairSpace)
    }
    const late = service?.identifyText(1, slow)
    const newer = service?.identifyText(1, quick)
    const frames = [await late, await newer, await service?.identifyText(1, quick)]
    return { reads, given: frames.map(Boolean), keepsNewer: service?.currentFrame === frames[1] }
  })
  expect(outcome).toEqual({ reads: 2, given: [false, true, false], keepsNewer: true })
})
