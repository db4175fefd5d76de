/*
 * Runs the drawer in a real viewer against a mocked service, so that what the extension is told
 * can be read from the calls. The one test follows a whole use: the tool is chosen, a move marks a
 * block, one click misses it and one edits it, and a change of tool ends the drawer.
 */
import { mouse } from '@tests/fixtures/mouse'
import { clientPoint, openViewer, showPage } from '@tests/fixtures/openViewer'
import { atChar, charPoint, textPage } from '@tests/fixtures/selectText'
import { AnnotationData } from '@viewer/core/annotationRecords'
import { AnnotationType } from '@viewer/index'
import { expect, test, vi } from 'vitest'
import { createWidgetOnPage } from './createWidgetOnPage'
import type { TextDiffUIService } from './TextDiffUIService'

test('it tells the extension the block under the pointer, in points of the unrotated page', async () => {
  const app = await openViewer({ pages: [textPage('甲方应当按期支付全部货款。', '', '', '乙方应当交货。')] })
  await showPage(app, 1, { rotation: 90 })
  const record = new AnnotationData({ rect: [38, 82, 126, 98], pageNumber: 1 }, AnnotationType.Square)
  const block = createWidgetOnPage(app.UIManager, record, app.pages[0])
  const service = {
    currentFrame: block,
    showEditBox: vi.fn(),
    identifyText: vi.fn(async () => block),
    checkHighlightMark: vi.fn(),
    cancelHighlightMarks: vi.fn(),
    handleEditText: vi.fn(),
    destroyEditingTextAnnot: vi.fn(),
    hiddenTextInputWidget: vi.fn(),
  } satisfies TextDiffUIService
  const extension = { name: 'text-diff', install() {}, activate: vi.fn(), textDiffUIService: service }
  app.installExtension(extension)
  app.changeAnnotationType(AnnotationType.TextDiff)
  expect(extension.activate).toHaveBeenCalledOnce()

  // A precision of -0.3 lets each coordinate be off by just under one point (10 ** 0.3 / 2).
  const point = charPoint(3, 2).map((value) => expect.closeTo(value, -0.3))
  mouse('mousemove', atChar(app, 1, 3, 2))
  // The service hears of the move at once; the block has to be polled for, as it waits for the
  // engine.
  expect(service.checkHighlightMark).toHaveBeenCalledWith(1, point)
  await expect.poll(() => app.UIManager.currentDrawer?.currentDrawing).toBe(block)
  expect(service.identifyText).toHaveBeenCalledWith(1, [14, 22])

  // 4 points past the block's edge at y 98: within the tolerance for marking but outside the
  // rectangle, so only the second click edits.
  mouse('click', clientPoint(app, 1, [60, 102]))
  mouse('click', atChar(app, 1, 3, 2))
  expect(service.handleEditText.mock.calls).toEqual([[block, point]])
  expect(service.cancelHighlightMarks).toHaveBeenCalledTimes(2)

  app.changeAnnotationType(AnnotationType.SelectText)
  expect([block.destroyed, service.hiddenTextInputWidget.mock.calls]).toEqual([true, [[]]])
})
