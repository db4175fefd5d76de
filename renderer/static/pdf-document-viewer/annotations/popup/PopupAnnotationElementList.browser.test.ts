import { recordOf, threadOf } from '@tests/fixtures/annotationRecords'
import { openViewer, showPage } from '@tests/fixtures/openViewer'
import { ScrollMode, SpreadMode } from '@viewer/core/library/chrome/viewModes'
import { PopupListExtension } from '@viewer/extensions/PopupListExtension'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { AnnotRelatedItem } from './AnnotRelatedItem'

const [PAGE, HIGH_PAGE] = [{ size: [450, 540] }, { size: [450, 740] }] as const
const PAGES = [PAGE, PAGE, PAGE, HIGH_PAGE, PAGE, PAGE, PAGE, PAGE]

const comments = (card = '') =>
  Array.from(document.querySelectorAll(`.list ${card} .popupContent`), (p) => p.textContent)
const press = (name: string) => page.getByRole('button', { name, exact: true }).click()

/** The list learns of an opened or closed card in the next frame. */
async function expectOpen(...expected: string[]) {
  await expect.poll(() => comments('.focus')).toEqual(expected)
  await new Promise(requestAnimationFrame)
}

/** One thread for each comment, from the top of the first page downward. */
async function setUp(...texts: string[]) {
  const host = new PopupListExtension()
  const app = await openViewer({ pages: PAGES }, { defaultScaleValue: 75, extensions: [host] })
  const threads = texts.map((text, row) => threadOf(recordOf('Square', [50, 80 + 40 * row, 150, 100 + 40 * row]), text))
  app.insertAnnotation(threads.flat())
  await expect.poll(() => comments()).toEqual(texts)
  return { app, host, marks: threads.map(([mark]) => mark) }
}

test('previous and next walk the list, and go on from where a removed thread stood', async () => {
  const { app, marks } = await setUp('a', 'b', 'c', 'd')
  const steps = [
    { button: '上一个', open: [] },
    { button: '下一个', open: ['a'] },
    { button: '下一个', open: ['b'] },
    { remove: 1, button: '下一个', open: ['c'] },
    { button: '下一个', open: ['d'] },
    { button: '下一个', open: ['d'] },
    { remove: 3, button: '下一个', open: ['c'] },
    { remove: 2, button: '上一个', open: ['a'] },
  ]
  for (const { remove, button, open } of steps) {
    if (remove) app.removeAnnotationById(marks[remove].id)
    await press(button)
    await expectOpen(...open)
  }
  expect(document.querySelector('.nav .total')?.textContent).toBe('共 1 个批注')
})

test('closing the list closes its thread, and focusing an annotation brings it back', async () => {
  const { app, marks } = await setUp('a', 'b')
  await press('下一个')
  await expectOpen('a')
  await press('关闭')
  await expect.element(page.getByText('共 2 个批注')).not.toBeVisible()
  expect(app.getFocusAnnotation()).toEqual([])

  app.scrollToAnnotation(1, marks[1].id)
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await expectOpen('b')
})

test('a thread that a host stores and focuses at once is open as soon as it is listed', async () => {
  const { app } = await setUp('a')
  const thread = threadOf(recordOf('Square', [50, 200, 150, 220]), 'new')
  app.insertAnnotation(thread)
  app.scrollToAnnotation(1, thread[0].id)
  await expectOpen('new')
  expect(app.getFocusAnnotation().map(({ subtype }) => subtype)).toEqual(['Square', 'Popup'])
  await expect.element(page.getByRole('textbox')).toHaveFocus()
})

test('all of a host’s many comments are listed, in the order of the document', async () => {
  const { app } = await setUp()
  const texts = Array.from({ length: 120 }, (_, index) => String(index))
  const threads = texts.map((text, index) => {
    const top = 20 + 30 * (index % 15)
    return threadOf(recordOf('Square', [50, top, 150, top + 20], { pageNumber: Math.floor(index / 15) + 1 }), text)
  })
  app.insertAnnotation(threads.toReversed().flat())
  await expect.poll(() => comments()).toEqual(texts)
})

test('a card follows its annotation down the list without losing the keyboard', async () => {
  const { app, marks } = await setUp('a', 'b', 'c')
  await press('下一个')
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  app.updateAnnotations([{ ...marks[0], rect: [50, 140, 150, 150] }])
  await expect.poll(() => comments()).toEqual(['b', 'a', 'c'])
  await expect.element(page.getByRole('textbox')).toHaveFocus()
})

test('the card of a plain annotation is read-only and leads to its page, which need not be drawn', async () => {
  const { app, host } = await setUp()
  const annotData = recordOf('Square', [50, 80, 150, 100], { pageNumber: 8, contentsObj: { str: '改', dir: 'ltr' } })
  app.insertAnnotation([annotData])
  await host.popupList?.addAnnotRelatedItem(new AnnotRelatedItem({ annotData, app }))
  await press('下一个')
  await expectOpen('改')
  expect([app.page, document.querySelector('.list :is(textarea, button)')]).toEqual([8, null])
  app.removeAnnotationById(annotData.id)
  expect(comments()).toEqual([])
})

test.each([
  { name: 'all pages', view: {}, order: '123456' },
  { name: 'single pages', view: { scrollMode: ScrollMode.PAGE }, order: '123456' },
  { name: 'single pairs', view: { scrollMode: ScrollMode.PAGE, spreadMode: SpreadMode.ODD }, order: '124356' },
  { name: 'a cover and pairs', view: { scrollMode: ScrollMode.PAGE, spreadMode: SpreadMode.EVEN }, order: '132456' },
  { name: 'a row of pages', view: { scrollMode: ScrollMode.HORIZONTAL }, order: '123456' },
  { name: 'turned single pages', view: { scrollMode: ScrollMode.PAGE, pagesRotation: 180 }, order: '123465' },
])('in a view of $name, previous and next reach all comments in the order of the pages', async ({ view, order }) => {
  const { app } = await setUp()
  const places = [
    { pageNumber: 1, top: 200 },
    { pageNumber: 2, top: 300 },
    { pageNumber: 3, top: 100 },
    { pageNumber: 4, top: 150 },
    { pageNumber: 8, top: 200 },
    { pageNumber: 8, top: 400 },
  ]
  const threads = places.map(({ pageNumber, top }, index) =>
    threadOf(recordOf('Square', [50, top, 150, top + 20], { pageNumber }), String(index + 1)),
  )
  Object.assign(app.pdfViewer ?? {}, view)
  app.insertAnnotation(threads.toReversed().flat())
  await expect.poll(() => comments().join('')).toBe(order)
  for (const comment of order) {
    await press('下一个')
    await expectOpen(comment)
  }
  for (const comment of [...order].reverse().slice(1)) {
    await press('上一个')
    await expectOpen(comment)
  }
})

test.each([
  { name: 'single pages', scrollMode: ScrollMode.PAGE },
  { name: 'a row of pages', scrollMode: ScrollMode.HORIZONTAL },
])('in a view of $name, a card stands beside its mark, below however many of other pages', async ({ scrollMode }) => {
  const { app } = await setUp('a', 'b', 'c')
  const thread = threadOf(recordOf('Square', [50, 90, 150, 110], { pageNumber: 3 }), 'd')
  app.insertAnnotation(thread)
  Object.assign(app.pdfViewer ?? {}, { scrollMode })
  await showPage(app, 3)
  const topOf = (element?: Element | null) => element?.getBoundingClientRect().top ?? Number.NaN
  const measureGap = () => {
    const card = document.querySelectorAll('.popupAnnotation')[comments().indexOf('d')]
    return Math.abs(topOf(card) - topOf(app.getAnnotationById(thread[0].id)?.container))
  }
  await expect.poll(measureGap).toBeLessThan(12)
})

test.each([
  { name: 'one page at a time', scrollMode: ScrollMode.PAGE },
  { name: 'pages in pairs', spreadMode: SpreadMode.ODD },
  { name: 'a cover, then pages in pairs', spreadMode: SpreadMode.EVEN },
])('the list stands clear of the text in a view of $name', async ({ name: _, ...modes }) => {
  const { app } = await setUp('a')
  await showPage(app, 3)
  Object.assign(app.pdfViewer ?? {}, modes)
  const boxOf = (element?: Element | null) => element?.getBoundingClientRect() ?? new DOMRect()
  const measureGap = () => {
    const { parentElement: row } = app.pages[app.page - 1].div
    return Math.abs(boxOf(document.querySelector('.nav')).left - boxOf(row?.lastElementChild).right)
  }
  for (const [pageNumber, zoom] of [
    [3, 0.6],
    [1, 0.7],
    [3, 0.7],
  ]) {
    await showPage(app, pageNumber, { zoom })
    await expect.poll(measureGap).toBeLessThan(1)
  }
})
