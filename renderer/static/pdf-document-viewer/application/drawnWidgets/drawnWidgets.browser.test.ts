import { recordOf } from '@tests/fixtures/annotationRecords'
import { makePdf } from '@tests/fixtures/makePdf'
import { dragMouse } from '@tests/fixtures/mouse'
import { clientPoint, openViewer, showDocument } from '@tests/fixtures/openViewer'
import { AnnotationType, type Point } from '@viewer/core/viewerUtils'
import { afterEach, expect, test, vi } from 'vitest'
import type { PdfViewerApp } from '../PdfViewerApp'

afterEach(() => vi.restoreAllMocks())

const PAGE = { pages: [{ size: [450, 540] as const }] }

function drawSquare(app: PdfViewerApp, from: Point, to: Point) {
  app.changeAnnotationType('Square')
  dragMouse(clientPoint(app, 1, from), clientPoint(app, 1, to))
}

test('a drawing that ends with its document leaves nothing in the next', async () => {
  const app = await openViewer()
  const data = await makePdf(PAGE)
  const { promise: isValid, resolve } = Promise.withResolvers<boolean>()
  const validate = vi.spyOn(app.UIManager, 'validWiget').mockReturnValue(isValid)
  drawSquare(app, [50, 50], [150, 150])
  await expect.poll(() => validate.mock.calls.length).toBe(1)
  await showDocument(app, data)
  resolve(true)
  await new Promise(requestAnimationFrame)
  expect(app.annotationManager.filter()).toEqual([])
})

test('without automatic creation the caller hears of valid drawings only, and they stay widgets', async () => {
  const app = await openViewer(PAGE, { autoCreateAnnotation: false })
  const finished = vi.fn()
  app.addEventListener('widget-drawing-end', finished)
  const widgets = () => app.UIManager.widgetManager.getWidgetsByPage(1)
  drawSquare(app, [50, 50], [52, 52])
  await expect.poll(widgets).toEqual([])
  app.changeAnnotationType('Null')
  drawSquare(app, [50, 50], [150, 150])
  await expect.poll(() => finished.mock.calls.flat()).toHaveLength(1)
  expect([widgets(), app.annotationManager.filter()]).toEqual([finished.mock.calls[0], []])
})

test.each([true, false])('the next document keeps types but no annotations; closed first: %s', async (isClosed) => {
  const app = await openViewer(PAGE, { showAnnotationMenu: true })
  app.registerAnnotation(AnnotationType.Square, { customType: 'mark' })
  app.insertAnnotation([recordOf('Square', [10, 10, 50, 50], { customType: 'mark' })])
  app.widgetMenu?.handleUpdate('Ink')
  const heard = vi.fn()
  app.addEventListener('annot-removed', heard)
  app.addEventListener('annot-created', heard)

  if (isClosed) await app.close()
  await showDocument(app, { pages: ['second'] })
  expect([app.filterAnnotation(), app.currentAnnotType, app.widgetMenu?.selected]).toEqual([[], 'SelectText', null])
  expect([await app.getPageText(1), app.customAnnotClassMap.has('mark')]).toEqual(['second\n', true])
  drawSquare(app, [200, 200], [300, 300])
  await expect.poll(() => app.filterAnnotation().map(({ subtype }) => subtype)).toEqual(['Square', 'Popup'])
  expect(heard).toHaveBeenCalledOnce()
})
