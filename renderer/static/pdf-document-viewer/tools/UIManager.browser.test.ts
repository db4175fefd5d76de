import { centerOf, dragMouse, mouse } from '@tests/fixtures/mouse'
import { clientPoint, openViewer, showDocument, showPage } from '@tests/fixtures/openViewer'
import { atChar, dragSelect, dragThrough, gestureOver, selectedTexts, textPage } from '@tests/fixtures/selectText'
import { AnnotationType, type PdfViewerApp } from '@viewer/index'
import { expect, onTestFinished, test, vi } from 'vitest'

const PAGES = [
  textPage('甲方应当按期支付全部货款'),
  textPage('乙方应当按期交付全部货物2'),
  textPage('3双方应当保守秘密'),
]

function pressButton(type: string) {
  const button = centerOf(document.querySelector(`.control-bar-wrapper.show li[data-type="${type}"]`))
  dragMouse(button)
}

function watchClipboard() {
  const texts: string[] = []
  const write = vi.spyOn(navigator.clipboard, 'write').mockImplementation(async ([item]) => {
    texts.push(await (await item.getType('text/plain')).text())
  })
  onTestFinished(() => write.mockRestore())
  return texts
}

const marksOf = (app: PdfViewerApp) => app.getAnnotations(({ isPopup }) => !isPopup)

test.each([
  { button: 'highlight', subtype: 'Highlight', subj: 'Highlight' },
  { button: 'square-highlight', subtype: 'Highlight', subj: 'Rect' },
  { button: 'underline', subtype: 'Underline', subj: 'Underline' },
  { button: 'strike-out', subtype: 'StrikeOut', subj: 'StrikeOut' },
])('the button $button marks the selected text and ends the selection', async ({ button, subtype, subj }) => {
  const app = await openViewer({ pages: [PAGES[0]] })
  await dragSelect(app, atChar(app, 1, 0, 2), atChar(app, 1, 0, 6))
  pressButton(button)
  await expect.poll(() => marksOf(app).map(({ data }) => data)).toMatchObject([{ subtype, subj }])
  expect(await marksOf(app)[0].getText()).toBe('应当按期')
  expect(document.querySelector('.selection-widget, .control-bar-wrapper[data-subtype="SelectText"]')).toBeNull()
})

test('a selection over pages is copied as one text and marked as one annotation', async () => {
  const app = await openViewer({ pages: PAGES })
  for (const pageNumber of [3, 2, 1]) await showPage(app, pageNumber)
  const clipboard = watchClipboard()
  async function select() {
    mouse('mousedown', atChar(app, 1, 0, 8))
    // The second page is crossed below its text, and is selected all the same.
    await dragThrough(app, [2, 4, 3], [3, 0, 2])
    mouse('mouseup', atChar(app, 3, 0, 2))
    await gestureOver(app)
  }

  await select()
  expect(document.querySelectorAll('.control-bar-wrapper.show')).toHaveLength(1)
  pressButton('copy-text')
  await expect.poll(() => clipboard).toEqual(['全部货款乙方应当按期交付全部货物2\n3双方'])
  expect(selectedTexts(app)).toEqual([])

  await select()
  pressButton('highlight')
  await expect.poll(() => marksOf(app).map(({ pageNumber }) => pageNumber)).toEqual([1, 2, 3])
  expect(new Set(marksOf(app).map(({ data }) => data.popupId)).size).toBe(1)

  // Without a selection it is the focused annotation that is copied.
  marksOf(app)[1].focus = true
  expect(await app.UIManager.getSelectedText()).toBe('全部货款乙方应当按期交付全部货物2\n3双方')
})

test('a deleted selection is neither copied nor marked', async () => {
  const app = await openViewer({ pages: [PAGES[0]] })
  const copied = vi.fn()
  app.addEventListener('text-copied', copied)
  const clipboard = watchClipboard()
  await dragSelect(app, atChar(app, 1, 0, 2), atChar(app, 1, 0, 6))
  pressButton('delete')
  app.UIManager.highlightText()
  await app.UIManager.copy()
  expect([clipboard, marksOf(app), copied.mock.calls]).toEqual([[], [], [[[]]]])
})

test('a widget that goes while its toolbar is being made leaves no toolbar', async () => {
  const app = await openViewer({ pages: [PAGES[0]] })
  await dragSelect(app, atChar(app, 1, 0, 2), atChar(app, 1, 0, 6))
  const [widget] = app.UIManager.sortedTextWidgets
  const making = app.UIManager.createWidgetToolbar(widget)
  app.UIManager.removeWidget(widget)
  await making
  expect(document.querySelector('.control-bar-wrapper')).toBeNull()
})

test('the tool decides what a drag makes, and every new document starts with selecting text', async () => {
  const app = await openViewer({ pages: [PAGES[0]] })
  const drag = async () => {
    dragMouse(atChar(app, 1, 0, 2), clientPoint(app, 1, [115, 46]))
    await gestureOver(app)
  }
  await drag()
  expect(selectedTexts(app)).toEqual(['应当按期'])

  app.changeAnnotationType(AnnotationType.Null)
  await drag()
  expect(document.querySelector('.widget')).toBeNull()

  app.registerAnnotation(AnnotationType.Square, { customType: 'region' })
  app.changeAnnotationType('region')
  await drag()
  expect(marksOf(app).map(({ data }) => data)).toMatchObject([{ subtype: 'Square', customType: 'region' }])

  await showDocument(app, { pages: [PAGES[1]] })
  await drag()
  expect([selectedTexts(app), marksOf(app)]).toEqual([['应当按期'], []])
})

test('widgets are stacked page by page in the order of their z-index', async () => {
  const app = await openViewer({ pages: PAGES.slice(0, 2) })
  for (const pageNumber of [2, 1]) await showPage(app, pageNumber)
  app.changeAnnotationType(AnnotationType.Square)
  for (const [pageNumber, x] of [
    [1, 20],
    [2, 20],
    [1, 120],
  ]) {
    dragMouse(clientPoint(app, pageNumber, [x, 60]), clientPoint(app, pageNumber, [x + 50, 100]))
    await gestureOver(app)
  }
  const [first, , last] = marksOf(app)
  expect(marksOf(app).map(({ zIndex }) => zIndex)).toEqual([1, 1, 2])
  first.zIndex = 3
  app.UIManager.widgetManager.sortedWidgetDom(1)
  expect([...(first.layer?.querySelectorAll('.widget') ?? [])]).toEqual([last.container, first.container])
})
