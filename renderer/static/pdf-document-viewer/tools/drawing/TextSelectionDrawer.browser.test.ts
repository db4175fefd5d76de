/*
 * Drives text selection in a real browser with mouse events, and reads back the selected text, the
 * focus, the toolbar and the scroll position. Places are given as page, line and column, and a
 * selection takes the columns from its start up to, but not including, its end. Events are sent
 * without waiting for the engine, so a test first waits for the gesture to be over, or polls,
 * before it looks at the outcome. Several tests delay or fail the engine's answers on purpose.
 */
import { recordOf, threadOf } from '@tests/fixtures/annotationRecords'
import { dragMouse, mouse } from '@tests/fixtures/mouse'
import { clientPoint, insert, openViewer, showPage, zoomHostPage } from '@tests/fixtures/openViewer'
import {
  atChar,
  click,
  dragSelect,
  dragThrough,
  gestureOver,
  pressKey,
  selectedTexts,
  selectionSettled,
  textPage,
} from '@tests/fixtures/selectText'
import { createCapability } from '@viewer/core/viewerUtils'
import { AnnotationType, type PdfViewerApp } from '@viewer/index'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'

const FIRST = textPage('甲方应当支付货款。乙方应当按期交付货', '物。', '', '双方应当保守商业秘密。')
const PAGES = [FIRST, textPage('第二页的全部文字'), textPage('第三页的全部文字')]

async function openPages() {
  const app = await openViewer({ pages: PAGES })
  // Page 1 comes last so that it is the one in view, with the other two already shown once.
  for (const pageNumber of [3, 2, 1]) await showPage(app, pageNumber)
  return app
}

test('a click leaves a caret on text and nothing beside it', async () => {
  const app = await openViewer({ pages: [FIRST] })
  const { div } = await showPage(app, 1)
  const selected = vi.fn()
  app.addEventListener('text-selected', selected)
  async function clickAt(point: [number, number], cursor: string) {
    mouse('mousemove', point)
    // The cursor is set only after the engine has answered, so even "unset" shows that the look is
    // finished; before the first look the style is empty.
    await expect.poll(() => div.style.cursor).toBe(cursor)
    click(point)
    await gestureOver(app)
    return [...app.UIManager.selectTextWidgets].map(({ selection }) => [selection.anchor, selection.head])
  }
  expect(await clickAt(clientPoint(app, 1, [200, 140]), 'unset')).toEqual([])
  expect(await clickAt(atChar(app, 1, 0, 3), 'text')).toEqual([[3, 3]])
  // A caret is a selection whose two ends are equal, here 3 and 3. It must neither be announced as
  // selected text nor bring up a toolbar.
  expect(selected).not.toHaveBeenCalled()
  expect(document.querySelector('.control-bar-wrapper.show')).toBeNull()

  app.changeAnnotationType(AnnotationType.Square)
  // Another tool removes the style altogether, where a look beside text would have left "unset".
  expect(div.style.cursor).toBe('')
})

test('a drag ends where it was released, however fast it was and wherever the pointer goes next', async () => {
  const app = await openPages()
  const selected = vi.fn()
  app.addEventListener('text-selected', selected)
  // Nothing waits between these events, so the release comes before the engine can have answered
  // for the moves. Columns 2 up to 8 are the six characters expected below.
  dragMouse(atChar(app, 1, 0, 8), atChar(app, 1, 0, 7), atChar(app, 1, 0, 2))
  // Comes after the release, so page 2 must stay out of the selection.
  mouse('mousemove', atChar(app, 2, 0, 4))
  await gestureOver(app)
  expect(selectedTexts(app)).toEqual(['应当支付货款'])
  expect(selected).toHaveBeenCalledOnce()
})

test('a drag that begins in the margin selects from the first character it meets', async () => {
  const app = await openViewer({ pages: [FIRST] })
  mouse('mousedown', clientPoint(app, 1, [8, 90]))
  await dragThrough(app, [1, 3, 0], [1, 3, 4])
  // Released in the margin again: the selection stays at the last character the drag had reached,
  // column 4.
  mouse('mouseup', clientPoint(app, 1, [290, 150]))
  await gestureOver(app)
  expect(selectedTexts(app)).toEqual(['双方应当'])
})

test.each([0, 90])('clicks select a word, a paragraph or a sentence on a page turned by %i', async (rotation) => {
  const app = await openViewer({ pages: [FIRST] })
  await showPage(app, 1, { rotation })
  app.loadTextSegment()
  // Words need the text segments loaded above. Polling until the word at index 0 is known keeps
  // the double click from racing that load.
  await expect.poll(() => app.tormelTransport?.getExpandWord({ pageIndex: 0, startIndex: 0 })).toEqual([0, 2])
  async function select(times: number, init?: MouseEventInit) {
    // On the right half of "货", where the caret would go behind it.
    click(clientPoint(app, 1, [121, 36]), times, init)
    await gestureOver(app)
    return app.UIManager.getSelectedText()
  }
  expect(await select(2)).toBe('货款')
  // The paragraph runs on from the first line into the second, and its text is joined without a
  // line break.
  expect(await select(3)).toBe('甲方应当支付货款。乙方应当按期交付货物。')
  expect(await select(5)).toBe('')
  expect(await select(1, { altKey: true })).toBe('甲方应当支付货款。')
  app.configMouseBehavior({ dbClick: 'SelectElement', thriceClick: 'SelectWord' })
  expect(await select(2)).toBe('甲方应当支付货款。乙方应当按期交付货物。')
  // Four clicks do what is set for three, which is now to select a word. Five, as seen above,
  // select nothing.
  expect(await select(4)).toBe('货款')
})

test('Shift and a press move the head, also over a mark, and leave the window selectable', async () => {
  const app = await openViewer({ pages: [FIRST] })
  await dragSelect(app, atChar(app, 1, 3, 2), atChar(app, 1, 3, 8))
  app.UIManager.highlightText()
  await dragSelect(app, atChar(app, 1, 0, 16), atChar(app, 1, 0, 17))
  // Column 4 lies inside the highlight over columns 2 to 8, so the press lands on the mark. The
  // anchor stays at column 16 of the first line, and the head jumps here, which adds the four
  // characters before it.
  click(atChar(app, 1, 3, 4), 1, { shiftKey: true })
  await gestureOver(app)
  expect(await app.UIManager.getSelectedText()).toBe('付货物。\n双方应当')
  // A gesture that is over must not leave the window's own text selection switched off.
  expect(document.body.style.userSelect).toBe('unset')
})

test('a drag over pages takes all between its ends, and gives pages up on its way back', async () => {
  const app = await openPages()
  mouse('mousedown', atChar(app, 1, 3, 6))
  await dragThrough(app, [1, 3, 8], [2, 0, 3], [2, 0, 5], [3, 0, 3])
  // Page 1 gives its text from column 6 to the end, page 2 all of its text, and page 3 its first
  // three characters.
  await expect.poll(() => selectedTexts(app)).toEqual(['商业秘密。', '第二页的全部文字', '第三页'])
  mouse('mouseup', atChar(app, 2, 0, 2))
  await gestureOver(app)
  // The release lies on page 2 before column 2, so page 3 drops out and page 2 shrinks from all
  // its text to two characters. The keyboard goes to the page of the release.
  expect(selectedTexts(app)).toEqual(['商业秘密。', '第二'])
  expect(document.activeElement).toBe(app.getPageLayer(2)?.div)

  // The same backwards: the anchor is now on the later page, yet the texts are expected in page
  // order.
  mouse('mousedown', atChar(app, 3, 0, 3))
  await dragThrough(app, [2, 0, 6])
  mouse('mouseup', atChar(app, 2, 0, 4))
  await gestureOver(app)
  expect(selectedTexts(app)).toEqual(['全部文字', '第三页'])
})

test('a page between is selected whether the pointer passed its margin or never touched it', async () => {
  const app = await openPages()
  // The first round sends one move through the margin of page 2, where there is no text; the
  // second jumps from page 1 straight to page 3.
  for (const passed of [[clientPoint(app, 2, [290, 150])], []]) {
    mouse('mousedown', atChar(app, 1, 3, 6))
    await dragThrough(app, [1, 3, 8])
    for (const point of passed) mouse('mousemove', point)
    await dragThrough(app, [3, 0, 3])
    mouse('mouseup', atChar(app, 3, 0, 3))
    await gestureOver(app)
    expect(selectedTexts(app)).toEqual(['商业秘密。', '第二页的全部文字', '第三页'])
  }
})

test.each([1, 1.5])('the toolbar of a selection in the last visible line is in sight, zoomed by %f', async (zoom) => {
  zoomHostPage(zoom)
  const app = await openPages()
  // Leaves 20 pixels below the pointer's place in the line, less than the 58 a bar needs
  // underneath. The place is measured after zooming but the style is set before it, hence the
  // division.
  app.appContainer.style.height = `${atChar(app, 1, 3, 6)[1] / zoom + 20}px`
  await dragSelect(app, atChar(app, 1, 3, 0), atChar(app, 1, 3, 6))
  const bar = await vi.waitUntil(() => app.appContainer.querySelector('.show > .annotation-control-bar'))
  expect(bar.getBoundingClientRect().bottom).toBeLessThan(app.appContainer.getBoundingClientRect().bottom)
})

/** A commented highlight over the first line of the first page, and a drag in it that selects six characters. */
function addMark(app: PdfViewerApp) {
  app.insertAnnotation(threadOf(recordOf('Highlight', [40, 28, 240, 44]), '请核对'))
  const mark = app.appContainer.querySelector('.annotation-quad')
  if (!mark) throw new Error('The mark is not drawn')
  const at = (x: number) => ({ x, y: 8 })
  return { mark, at, drag: () => userEvent.dragAndDrop(mark, mark, { sourcePosition: at(5), targetPosition: at(100) }) }
}

test('a drag inside a mark keeps the keyboard; each plain click gives it to the editor, a press on the thread to that', async () => {
  const app = await openPages()
  const { mark, at, drag } = addMark(app)
  await drag()
  await gestureOver(app)
  expect(selectedTexts(app)).toEqual(['甲方应当支付'])
  expect(document.activeElement).toBe(app.getPageLayer(1)?.div)

  // Both spots lie within the stretch that the drag has selected, so a selection under the pointer
  // must not keep a plain click from opening the editor, the first time or the second.
  for (const x of [30, 60]) {
    await userEvent.click(mark, { position: at(x) })
    await gestureOver(app)
    await expect.poll(() => document.activeElement?.className).toBe('popupTextarea')
  }
  await userEvent.click(page.getByText('请核对'))
  expect(pressKey('c', { ctrlKey: true })).toBe(true)
})

test.each(['Text', 'Line', 'Table'] as const)(
  'a %s opens at a click while text selected by a drag is on its page',
  async (kind) => {
    const app = await openViewer({ pages: [FIRST] })
    const mark = insert(app, recordOf(kind, [200, 110, 240, 130]))
    await dragSelect(app, atChar(app, 1, 0, 2), atChar(app, 1, 0, 8))
    await userEvent.click(mark.container)
    // The selected line and the mark lie apart on the page: the click gives the mark the focus,
    // and the selection stays as it was.
    expect([mark.focus, selectedTexts(app)]).toEqual([true, ['应当支付货款']])
  },
)

/** Lets the engine tell of no character of the first page until the function is called that this gives. */
function holdEngine({ pages: [{ pdfPage }] }: PdfViewerApp) {
  const { promise, resolve } = createCapability<void>()
  // Taken before the spy replaces the method, and bound to its page, so that a held question can
  // still reach the real engine.
  const ask = pdfPage.getNearPointExactIndexes.bind(pdfPage)
  vi.spyOn(pdfPage, 'getNearPointExactIndexes').mockImplementation((...query) => promise.then(() => ask(...query)))
  return resolve
}

test('the selection reaches a resting pointer as soon as a busy engine answers', async () => {
  const app = await openViewer({ pages: [FIRST] })
  const release = holdEngine(app)
  mouse('mousedown', atChar(app, 1, 0, 0))
  // All three moves come while the engine is silent, and none follows. The selection must still
  // end at the last one, column 6, without a release to prompt it.
  for (const column of [2, 4, 6]) mouse('mousemove', atChar(app, 1, 0, column))
  release()
  await expect.poll(() => selectedTexts(app)).toEqual(['甲方应当支付'])
})

test('a drag inside a mark keeps the keyboard when the engine answers only after the release', async () => {
  const app = await openViewer({ pages: [FIRST] })
  const { drag } = addMark(app)
  const release = holdEngine(app)
  // Press, moves and release are all over before the first answer, so the mark sees a finished
  // gesture that has selected nothing yet.
  await drag()
  release()
  await gestureOver(app)
  expect(selectedTexts(app)).toEqual(['甲方应当支付'])
  expect(document.activeElement === app.getPageLayer(1)?.div).toBe(true)
})

test('released in the margin of the next page, the selection keeps its toolbar and the keyboard', async () => {
  const app = await openPages()
  mouse('mousedown', atChar(app, 1, 3, 6))
  await dragThrough(app, [1, 3, 8])
  mouse('mouseup', clientPoint(app, 2, [150, 8]))
  await gestureOver(app)
  const layer = app.getPageLayer(1)
  // The drag had reached only column 8 on page 1. Released beyond that page, the selection runs to
  // the end of its text, while the margin of page 2 adds nothing.
  expect(selectedTexts(app)).toEqual(['商业秘密。'])
  // Page 2 has no selected text to carry them, so both the toolbar and the focus belong to page 1.
  expect(layer?.div.querySelector('.control-bar-wrapper.show')).not.toBeNull()
  expect(document.activeElement).toBe(layer?.div)
})

test.each([1, 0.8])('a drag that rests at an edge scrolls the view until its release, zoomed by %f', async (zoom) => {
  zoomHostPage(zoom)
  const app = await openViewer({ pages: [...PAGES, ...PAGES] })
  const view = app.appConfig.mainContainer
  const [x] = atChar(app, 1, 0, 2)
  const { top, bottom } = view.getBoundingClientRect()
  async function restAt(y: number, isThere: () => boolean) {
    let wobble = 0
    await vi.waitUntil(
      () => {
        // Each step of 2 pixels is more than the tremor of 1, so it counts as a move towards the
        // edge. Once the place is clamped one pixel inside the view, the pointer rests.
        wobble += 2
        mouse('mousemove', [x, y > 400 ? Math.min(y + wobble, bottom - 1) : Math.max(y - wobble, top + 1)])
        return isThere()
      },
      { timeout: 15_000, interval: 30 },
    )
  }
  mouse('mousedown', atChar(app, 1, 0, 2))
  const start = view.scrollTop
  // At a zoom of 0.8, the first move is 17 pixels from the edge, which is 21.25 unzoomed and too
  // far to repeat; the second, at 15, is 18.75 and within the zone of 20.
  await restAt(bottom - 19, () => view.scrollTop > start)
  // No more moves are sent from here on, so the view gets to its end by repeated scrolling alone.
  // The one pixel allows for fractional scroll positions.
  await expect.poll(() => view.scrollTop + view.clientHeight).toBeGreaterThanOrEqual(view.scrollHeight - 1)

  const end = view.scrollTop
  await restAt(top + 19, () => view.scrollTop < end)
  // More than 100 pixels takes at least six steps of 18. The short interval catches the view while
  // it is still on its way, so that the release has a running scroll to stop.
  await expect.poll(() => view.scrollTop, { interval: 5 }).toBeLessThan(end - 100)
  mouse('mouseup', [x, top + 5])
  const released = view.scrollTop
  await gestureOver(app)
  expect(view.scrollTop).toBe(released)
})

test('the pages that scroll by under a resting pointer join the selection', async () => {
  const app = await openViewer({ pages: [...PAGES, ...PAGES] })
  for (const pageNumber of [3, 2, 1]) await showPage(app, pageNumber)
  const rest = atChar(app, 1, 3, 4)
  mouse('mousedown', atChar(app, 1, 3, 2))
  await dragThrough(app, [1, 3, 4])
  async function scrollUnderPointer(pageNumber: number, selected: string[]) {
    await selectionSettled(app.UIManager)
    // Moves column 4 of that page's first line to the height where the pointer rests. No mouse
    // event is sent: the scrolling alone has to extend the selection.
    app.appConfig.mainContainer.scrollTop += atChar(app, pageNumber, 0, 4)[1] - rest[1]
    await expect.poll(() => selectedTexts(app)).toEqual(selected)
  }
  await scrollUnderPointer(2, ['应当保守商业秘密。', '第二页的'])
  await scrollUnderPointer(3, ['应当保守商业秘密。', '第二页的全部文字', '第三页的'])
})

test('a release over the pages of another viewer ends the selection where it was', async () => {
  const [app, other] = [await openPages(), await openPages()]
  app.appContainer.style.cssText = 'position: fixed; inset: 0 50% 0 0'
  other.appContainer.style.cssText = 'position: fixed; inset: 0 0 0 50%'
  mouse('mousedown', atChar(app, 1, 0, 2))
  await dragThrough(app, [1, 0, 4])
  // The other viewer has a page 2 as well, so a page number taken from this event would wrongly
  // carry the selection on to this viewer's own page 2.
  mouse('mouseup', atChar(other, 2, 0, 3))
  await gestureOver(app)
  expect(selectedTexts(app)).toEqual(['应当'])
})

test('a press whose question fails ends, and the next one selects', async () => {
  const app = await openViewer({ pages: [FIRST] })
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(app.pages[0].pdfPage, 'getNearPointExactIndexes').mockRejectedValueOnce(new Error('engine'))
  mouse('mousedown', atChar(app, 1, 0, 2))
  // There is no release: the failed question itself has to end the gesture, otherwise this would
  // go on waiting.
  await gestureOver(app)
  expect([document.body.style.userSelect, logged.mock.calls.length]).toEqual(['unset', 1])
  logged.mockRestore()
  await dragSelect(app, atChar(app, 1, 0, 2), atChar(app, 1, 0, 4))
  expect(selectedTexts(app)).toEqual(['应当'])
})

test('an answer that comes after the tool has been put down brings no caret', async () => {
  const app = await openViewer({ pages: [FIRST] })
  const asked = vi.spyOn(app.pages[0].pdfPage, 'getNearPointExactIndexes')
  mouse('mousedown', atChar(app, 1, 0, 2))
  app.changeAnnotationType(AnnotationType.Null)
  // Waits until the engine has really answered; checked any earlier, the missing caret would prove
  // nothing.
  await expect.poll(() => asked.mock.settledResults[0]?.type).toBe('fulfilled')
  expect([document.querySelector('.widget'), document.body.style.userSelect]).toEqual([null, 'unset'])
})
