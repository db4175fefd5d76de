/*
 * Runs drags, key presses, zooming and rotation against a viewer opened on small pages, and
 * compares the resulting text, toolbar and geometry. The first four cases start from the same two
 * selected characters and, where they press arrow keys, wait for one key's work to end before the
 * next. That wait matters because a key that arrives while another is being carried out is
 * dropped.
 */
import type { PageSpec } from '@tests/fixtures/makePdf'
import { clientPoint, openViewer, showPage } from '@tests/fixtures/openViewer'
import { atChar, dragSelect, pressKey, selectedTexts, textPage } from '@tests/fixtures/selectText'
import { type Point, rotatePoint } from '@viewer/core/viewerUtils'
import { expect, test, vi } from 'vitest'

/**
 * Each line has twelve characters, so a move one line down or up can be checked by its column.
 */
const LINES = ['甲方应当按期支付全部货款', '乙方应当按期交付全部货物', '双方应当保守对方商业秘密']

/** Selects "应当" in the first line. */
async function openSelection() {
  const app = await openViewer({ pages: [textPage(...LINES)] })
  await dragSelect(app, atChar(app, 1, 0, 2), atChar(app, 1, 0, 4))
  const [widget] = app.UIManager.sortedTextWidgets
  // The line stops are read only after the widget is built, and Up and Down have nowhere to go
  // until they are there.
  await vi.waitUntil(() => widget.indexes.length, { timeout: 15_000 })
  async function move(key: string, shiftKey = false) {
    pressKey(key, { shiftKey })
    await widget.settled()
    // `loading` is cleared after the tracked task has resolved, so `settled()` alone could return
    // while the next key would still be dropped.
    await vi.waitUntil(() => !widget.loading, { timeout: 15_000, interval: 1 })
    return widget.text
  }
  const isToolbarShown = () => app.appConfig.appContainer.querySelector('.control-bar-wrapper.show') !== null
  return { app, widget, move, isToolbarShown }
}

test('the keys extend and collapse it, and the toolbar is there while it has text', async () => {
  const { widget, move, isToolbarShown } = await openSelection()
  expect(await move('ArrowRight', true)).toBe('应当按')
  // Right has read the stops afresh from behind the fifth character, so Down lands behind the
  // fifth character of the second line.
  expect(await move('ArrowDown', true)).toBe('应当按期支付全部货款乙方应当按')
  expect(isToolbarShown()).toBe(true)
  expect(await move('ArrowRight')).toBe('')
  // A caret's outline has no width, and the widget then falls back to the 2 pixels of its caret.
  expect([widget.isCursor, widget.dom.offsetWidth, isToolbarShown()]).toEqual([true, 2, false])
  // The head goes up to the same column and now stands before the anchor, so the text runs from
  // the sixth character of the first line.
  expect(await move('ArrowUp', true)).toBe('期支付全部货款乙方应当按')
  expect(isToolbarShown()).toBe(true)
})

test('it takes its own keys, unless they are typed into a comment, and gives them back when it ends', async () => {
  const { app, widget } = await openSelection()
  const layer = await showPage(app, 1)
  expect(document.activeElement).toBe(layer.div)
  // Keeps the keys whose default action was not prevented; Space, PageDown and Home are taken
  // although they move nothing.
  const leftToBrowser = [' ', 'PageDown', 'Home', 'Tab', 'F5', 'f'].filter((key) =>
    pressKey(key, { ctrlKey: key === 'f' }),
  )
  expect(leftToBrowser).toEqual(['Tab', 'F5', 'f'])
  const field = layer.popupContainer.appendChild(document.createElement('textarea'))
  // `loading` is set during the key event itself, so false here shows that ArrowLeft began no
  // move.
  expect([pressKey(' ', {}, field), pressKey('ArrowLeft', {}, field), widget.loading]).toEqual([true, true, false])

  app.UIManager.removeWidget(widget)
  expect([pressKey(' ', {}, layer.div), layer.div.hasAttribute('tabindex')]).toEqual([true, false])
  expect(selectedTexts(app)).toEqual([])
})

test('a question that fails blocks neither the keys nor the pointer', async () => {
  const { widget, move } = await openSelection()
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  // Finding the line stops needs these blocks, and a sideways key does that before it moves the
  // head, so the text stays at two characters.
  vi.spyOn(widget.selection.pdfPage, 'getElementBlockInfos').mockRejectedValueOnce(new Error('engine'))
  expect(await move('ArrowRight', true)).toBe('应当')
  expect(logged).toHaveBeenCalledOnce()
  logged.mockRestore()
  expect(await move('ArrowRight', true)).toBe('应当按')
})

test('it stays on its text, with its toolbar, when the page is zoomed and turned', async () => {
  const { app, widget } = await openSelection()
  const before = widget.getViewBoxRects().flat()
  await showPage(app, 1, { zoom: 1.5, rotation: 90 })
  await widget.settled()
  // These rects are in points of the unrotated page, so zoom and rotation may shift them by
  // rounding only.
  expect(widget.getViewBoxRects().flat()).toEqual(before.map((value) => expect.closeTo(value, 0)))
  const box = widget.dom.getBoundingClientRect()
  // A quarter turn makes the length of the text the height of the box: 2 characters of 16 pixels
  // at zoom 1.5 give 48.
  expect(box.height).toBeCloseTo(48, 0)
  // The text now runs downwards, so the caret lies across its lower end.
  expect(widget.cursor.getBBox()).toMatchObject({ y: expect.closeTo(48, 0), height: 0 })
  const bar = app.UIManager.widgetToolbars.get(widget)?.wrapper
  await expect.poll(() => bar?.getBoundingClientRect().top).toBeCloseTo(box.top, 0)
})

test.each([0, 90, 180, 270] as const)(
  'on a page with a rotation of %i, marks lie on the dragged text',
  async (rotate) => {
    // Points of the page as shown, where its text stands upright.
    const unrotated = (point: Point) => rotatePoint({ width: 260, height: 260, rotation: -rotate }, point)
    const [x, y] = unrotated([40, 60])
    // The text is turned along with the page, so that it reads upright once the page's rotation is
    // applied.
    const page: PageSpec = { size: [260, 260], rotate, texts: [{ text: LINES[0], x, y, angle: rotate }] }
    const app = await openViewer({ pages: [page] })
    // The press is low in the first character and the release high in the fifth: only left and right may count.
    await dragSelect(app, clientPoint(app, 1, unrotated([42, 59])), clientPoint(app, 1, unrotated([90, 52])))
    expect(selectedTexts(app)).toEqual(['甲方应当'])

    app.UIManager.underline()
    const underline = await vi.waitUntil(() => app.getAnnotations(({ subtype }) => subtype === 'Underline').at(0))
    expect(await underline.getText()).toBe('甲方应当')
    const lines = underline.container.querySelectorAll('.annotation-line:not(.front)')
    const [left, baseline] = clientPoint(app, 1, unrotated([40, 60]))
    const drawn = lines[0].getBoundingClientRect()
    expect(lines).toHaveLength(1)
    // Left edge, width and height on the page may each be off by less than 5 pixels; four
    // characters of 16 pixels make the 64.
    expect([drawn.left - left, drawn.width - 64, drawn.top - baseline].map(Math.abs)).toSatisfy((errors: number[]) =>
      errors.every((error) => error < 5),
    )
  },
)
