import { recordOf } from '@tests/fixtures/annotationRecords'
import type { PdfSpec } from '@tests/fixtures/makePdf'
import { addViewer, insert, openViewer, showDocument, showPage } from '@tests/fixtures/openViewer'
import type { CollaborationExtension } from '@viewer/application/extensions/KnownExtensions'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { createCapability, type Rect } from '@viewer/core/viewerUtils'
import { expect, onTestFinished, test, vi } from 'vitest'

const BOX: Rect = [100, 100, 200, 160]
const MANY_PAGES: PdfSpec = { pages: Array.from({ length: 30 }, () => ({ size: [300, 700], lines: ['some text'] })) }
const CROPPED_WITH_SQUARE: PdfSpec = {
  pages: [{ size: [400, 500], cropBox: [20, 50, 300, 400] }],
  edit(document) {
    const square = document.context.obj({ Type: 'Annot', Subtype: 'Square', Rect: [30, 300, 90, 380], C: [1, 0, 0] })
    document.getPage(0).node.addAnnot(document.context.register(square))
  },
}

/** A viewer whose page is about to be asked for its stored annotations once more. */
async function openUnreadPage() {
  const app = await openViewer()
  const layer = await showPage(app, 1)
  app.annotationManager.reset()
  return {
    app,
    manager: app.annotationManager,
    getAnnotations: vi.spyOn(layer.options.pdfPage, 'getAnnotations'),
    render: () => layer.render(layer.pageInfo),
  }
}

test('a cropped page shows the annotations stored in the document, and one that was deleted stays away', async () => {
  const app = await openViewer(CROPPED_WITH_SQUARE)
  await showPage(app, 1, { zoom: 0.75 })
  const [{ el, data }] = app.annotationManager.getByPage(1)
  expect(el?.outline).toEqual([10, 20, 70, 100])
  app.removeAnnotationById(data.id)
  const layer = await showPage(app, 1, { zoom: 1.5 })
  expect(layer.div.querySelector('.widget')).toBeNull()
})

test("without the engine the PDF library's description of an annotation is not taken for a record", async () => {
  const app = await openViewer(CROPPED_WITH_SQUARE, { renderEngine: 'pdfjs' })
  expect(app.annotationManager.filter()).toEqual([])
})

test('marks can be drawn as soon as the page has been', async () => {
  const app = addViewer()
  const isShown: boolean[] = []
  app.eventBus.on('pagerendered', () => isShown.push(insert(app, recordOf('Square', BOX)).container.isConnected))
  await showDocument(app, { pages: ['one'] })
  expect(isShown).toEqual([true])
})

test('a page that was dropped comes back with its image, its text layer and the same elements in the same order', async () => {
  const app = await openViewer(MANY_PAGES, { textLayerMode: 1 })
  const firstLayer = await showPage(app, 1)
  const square = insert(app, recordOf('Square', BOX, { tags: ['price'] }))
  const below = insert(app, recordOf('Square', BOX))
  app.setAnnotationToFront(square.id)
  await expect.poll(() => firstLayer.pageView.div.querySelector('.textLayer')).not.toBeNull()
  for (let page = 3; app.pages[0].annotationLayer; page += 2) await showPage(app, page)

  const layer = await showPage(app, 1, { zoom: 1.5 })
  expect(layer).not.toBe(firstLayer)
  for (const node of [layer.pageInfo.canvas, square.container, square.tagUL, square.controlBar?.wrapper]) {
    expect(layer.div.contains(node ?? null)).toBe(true)
  }
  expect([...layer.div.querySelectorAll('.widget')].map((node) => node.getAttribute('data-id'))).toEqual([
    below.id,
    square.id,
  ])
  expect(square.outline).toEqual([200, 200, 400, 320])
  expect(layer.pageView.div.querySelectorAll('.canvasWrapper, .annotationLayer')).toHaveLength(2)
  await expect.poll(() => layer.div.querySelector('.textLayer')?.textContent).toBe('some text')
})

test('a record that cannot be drawn leaves no trace and keeps no other from being drawn', async () => {
  const { app, manager, render } = await openUnreadPage()
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => log.mockRestore())
  manager.setData(recordOf('Square', BOX, { customType: 'unknown' }), false, false)
  manager.setData(recordOf('Ink', BOX, { inkLists: '{' }), false, false)
  manager.setData(recordOf('Square', BOX, { id: 'sound' }), false, false)
  await expect(render()).rejects.toThrow('the custom type "unknown" is not registered, please check')
  expect(app.UIManager.widgetManager.getWidgetsByPage(1).map(({ id }) => id)).toEqual(['sound'])
})

test('stored annotations are asked for once, but again after a failure', async () => {
  const { manager, getAnnotations, render } = await openUnreadPage()
  getAnnotations.mockRejectedValueOnce(new Error('Lost')).mockResolvedValue([recordOf('Square', BOX, { id: 'stored' })])
  await expect(render()).rejects.toThrow('Lost')
  await Promise.all([render(), render()])
  expect([getAnnotations.mock.calls.length, manager.has('stored', true)]).toEqual([2, true])
})

test('annotations that arrive after their document was closed are dropped', async () => {
  const { manager, getAnnotations, render } = await openUnreadPage()
  const answer = createCapability<AnnotationData[]>()
  getAnnotations.mockReturnValue(answer.promise)
  const rendering = render()
  manager.reset()
  answer.resolve([recordOf('Square', BOX)])
  await rendering
  expect(manager.filter()).toEqual([])
})

test.each([
  { where: 'a collaboration', isShared: true, expected: ['changed new', 'kept old', 'grouped old'] },
  {
    where: 'a viewer of its own',
    isShared: false,
    expected: ['changed new', 'deleted by others old', 'kept old', 'grouped old'],
  },
])("in $where the document's annotations yield to what was done before they were read", async (given) => {
  const { app, manager, getAnnotations, render } = await openUnreadPage()
  const collaboration: CollaborationExtension = {
    name: 'collaboration',
    getPageRef: () => ({}),
    hasAnnotation: ({ id }) => id !== 'deleted by others',
  }
  if (given.isShared) app.extensionsMap.set(collaboration.name, collaboration)
  const record = (id: string, subj: string, fields?: Partial<AnnotationData>) =>
    recordOf('Square', BOX, { id, subj, ...fields })
  app.insertAnnotation([record('changed', 'new'), record('deleted', 'new')])
  app.removeAnnotationById('deleted')
  getAnnotations.mockResolvedValue([
    ...['deleted', 'changed', 'deleted by others', 'kept'].map((id) => record(id, 'old')),
    record('popup', 'old', { parentId: 'deleted' }),
    recordOf('Text', BOX, { id: 'reply', inReplyTo: 'deleted' }),
    // as programs tie together marks that were made as one
    record('grouped', 'old', { inReplyTo: 'deleted' }),
  ])
  await render()
  expect(manager.filter().map(({ data }) => `${data.id} ${data.subj}`)).toEqual(given.expected)
})

test.each([0, 1])(
  'pages are drawn as they come into sight when visibility is observed, spread mode %i',
  async (mode) => {
    const app = await openViewer(MANY_PAGES, { overrideWatchScroll: true, defaultSpreadMode: mode })
    expect(app.pdfViewer?.spreadMode).toBe(mode)
    app.pages[20].div.scrollIntoView()
    await expect.poll(() => app.pages[20].div.querySelector('.annotation-bg canvas')).not.toBeNull()
    await expect.poll(() => app.pdfViewer?.currentPageNumber).toBe(21)
  },
)

test('observed pages are leafed through one by one, and one half hidden by its host is not the current one', async () => {
  const slides = { pages: Array(5).fill({ size: [960, 540] }) }
  const app = await openViewer(slides, { overrideWatchScroll: true, defaultScaleValue: 50 })
  // The observers report in a frame after the jump.
  const observed = () => new Promise((resolve) => setTimeout(resolve, 300))
  for (const pageNumber of [2, 3]) {
    app.toolbarControl.goNextPage()
    await observed()
    expect(app.page).toBe(pageNumber)
  }

  const host = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => host.remove())
  host.style.cssText = 'position: fixed; inset: 200px 0 0; overflow: auto'
  host.append(app.appContainer)
  app.appContainer.style.cssText = 'position: relative; height: 2000px'
  host.scrollTop = 0
  await expect.poll(() => app.page).toBe(1)
  host.scrollTop = app.pages[0].div.offsetTop + 180
  await expect.poll(() => app.page).toBe(2)
})
