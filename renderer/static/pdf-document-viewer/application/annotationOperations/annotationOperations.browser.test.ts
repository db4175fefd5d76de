import { recordOf, threadOf } from '@tests/fixtures/annotationRecords'
import { numberedPages } from '@tests/fixtures/makePdf'
import { centerOf, dragMouse } from '@tests/fixtures/mouse'
import { addViewer, clientPoint, openViewer, showPage } from '@tests/fixtures/openViewer'
import { AnnotationType, type Rect } from '@viewer/core/viewerUtils'
import { afterEach, expect, test, vi } from 'vitest'
import type { PdfViewerApp } from '../PdfViewerApp'

afterEach(() => vi.restoreAllMocks())

const BOX: Rect = [100, 100, 200, 160]
const operation = (type: string) => ({ type, render: () => document.createElement('li') })
const announceLayer = ({ eventBus, pages }: PdfViewerApp, pageNumber: number) =>
  eventBus.dispatch('annotationlayerrendered', { source: pages[pageNumber - 1], pageNumber, error: null })
const near = (rect: Rect) => rect.map((value) => expect.closeTo(value, -0.3))

test.each<[error: string, call: (app: PdfViewerApp) => unknown]>([
  [
    'Only the following types are allowed: SelectText, Table, Text, Ink, Square, Line, Null, TextDiff, Polygon, PolyLine，but "Highlight" is passed in',
    (app) => app.changeAnnotationType(AnnotationType.Highlight),
  ],
  ['Type "mark" is not registered, please check', (app) => app.changeAnnotationType('mark')],
  ['"16" is invalid as an Annotation type', (app) => app.registerAnnotationOperation(16, 'top', operation('x'))],
  ['"" is invalid as an Annotation type', (app) => app.registerAnnotationOperation('', 'top', operation('x'))],
  ['"Ink"不能作为', (app) => app.registerAnnotation(AnnotationType.Square, { customType: 'Ink' }, true)],
  ['Outline not ready!', (app) => app.getOutline()],
  ['Outline not ready!', (app) => app.getLayer()],
])('refused: %s', async (error, call) => {
  const app = addViewer()
  await expect(async () => call(app)).rejects.toThrow(error)
  expect([app.currentAnnotType, app.nativeTypeReplacements.size, app.customOperations]).toEqual(['SelectText', 0, {}])
})

test('operations follow the built-in ones of a kind, and stand alone for a custom type', () => {
  const app = addViewer()
  for (const type of [AnnotationType.Square, 'Link', 'mark'])
    app.registerAnnotationOperation(type, 'top', operation('own'))
  const list = (query: Parameters<PdfViewerApp['getToolbarOperations']>[0]) =>
    Object.values(app.getToolbarOperations(query)).flatMap((options) => options.map(({ type }) => type))
  expect(list({ subtype: 'Square', editable: true }).sort()).toEqual(['delete', 'highlight', 'move', 'own'])
  expect(list({ subtype: 'Square' })).toEqual(['own'])
  expect(list({ subtype: 'Square', customType: 'mark', editable: true })).toEqual(['own'])
  expect(list({ subtype: 'Link', editable: true })).toEqual([])
})

test('a drawn square becomes the user’s annotation with a popup, which follows when it is moved', async () => {
  const app = await openViewer()
  app.changeAuthorDefaultInfo({ author: 'Mei' })
  const created = new Promise<{ id: string }>((resolve) => app.addEventListener('annot-created', resolve))
  app.changeAnnotationType(AnnotationType.Square)
  dragMouse(clientPoint(app, 1, [100, 100]), clientPoint(app, 1, [200, 160]))
  const { id } = await created
  const stored = () => app.annotationManager.filter().map(({ data }) => data)
  const [square, popup] = stored()
  expect(square).toMatchObject({ id, rect: near(BOX), titleObj: { str: 'Mei' }, popupId: popup.id })
  expect(popup).toMatchObject({ parentId: id, parentType: 'Square', rect: square.rect })
  expect(app.appContainer.querySelectorAll('.widget')).toHaveLength(1)

  const [element] = app.filterAnnotation()
  element.focus = true
  const [x, y] = centerOf(element.controlBar?.wrapper.querySelector('[data-type="move"]'))
  dragMouse([x, y], [x + 40, y + 80])
  const moved = { rect: near([130, 160, 230, 220]) }
  expect(stored()).toMatchObject([{ ...moved, modificationDate: square.modificationDate }, moved])

  expect([app.removeAnnotationById(id), app.removeAnnotationById(id), stored()]).toEqual([true, false, []])
  expect(app.appContainer.querySelector('.widget, .control-bar-wrapper, .popup-container > *')).toBeNull()
})

test('a custom type can be drawn in place of its kind, and gets no popup', async () => {
  const app = await openViewer()
  app.registerAnnotation(AnnotationType.Square, { customType: 'mark' }, true)
  app.changeAnnotationType('Square')
  dragMouse(clientPoint(app, 1, [100, 100]), clientPoint(app, 1, [200, 160]))
  await expect.poll(() => app.annotationManager.filter().map(({ data }) => data.customType)).toEqual(['mark'])
})

test('updates are stamped, drawn and shared unless told otherwise, and a new type brings its own bar', async () => {
  const collaboration = {
    name: 'collaboration',
    getPageRef: () => null,
    collabState: { objects: { a: '{"n":1}', b: { n: 2 } } },
  }
  const app = await openViewer(undefined, { extensions: [collaboration], defaultScaleValue: 75 })
  expect(app.collabState).toEqual([{ n: 1 }, { n: 2 }])
  const shared: boolean[] = []
  app.addEventListener('annot-updated', ({ triggerRemote }) => shared.push(triggerRemote))
  const record = recordOf('Square', BOX, { modificationDate: 5 })
  const [element] = app.insertAnnotation([record])

  const quiet = { ...record, rect: [0, 0, 50, 50] satisfies Rect }
  app.updateAnnotations([quiet], { forceRender: false, updateModificationDate: false })
  expect([quiet.modificationDate, element?.outline]).toEqual([5, BOX])

  app.registerAnnotationOperation('mark', 'top', operation('own'))
  app.registerAnnotation(AnnotationType.Square, { customType: 'mark' })
  app.updateAnnotations([recordOf('Square', BOX, { identification: true }), { ...quiet, customType: 'mark' }])
  expect(element?.outline).toEqual([0, 0, 50, 50])
  expect(element?.data.modificationDate).toBeGreaterThan(5)
  expect(app.appContainer.querySelectorAll(`[data-target-id="${record.id}"] li`)).toHaveLength(1)
  expect(shared).toEqual([false, true, false, true])
})

test('annotations are brought to the front by id and by type, and renamed by author', async () => {
  const app = await openViewer()
  const byMei = { authorID: 'mei', titleObj: { str: 'Mei', dir: 'ltr' } }
  app.insertAnnotation([
    recordOf('Square', BOX, { id: 'a', ...byMei }),
    recordOf('Square', BOX, { id: 'b' }),
    recordOf('Line', BOX, { id: 'c' }),
  ])
  const order = () =>
    Array.from(app.appContainer.querySelectorAll<HTMLElement>('.widget'), (el) => el.dataset.id).join('')
  app.setAnnotationToFront('a')
  expect(order()).toBe('bca')
  app.setAnnotationToFrontViaType('Square')
  expect(order()).toBe('cab')
  app.changeAnnotationProps('mei', { author: 'Mei Lin' })
  expect(app.filterAnnotation().map(({ data }) => data.titleObj?.str)).toEqual(['Mei Lin', undefined, undefined])
})

test('a change to an annotation that has been out of sight for long outlives the renaming of its author', async () => {
  const app = await openViewer({ pages: numberedPages(30) }, { extensions: [{ name: 'collaboration' }] })
  const saying = (str: string) => ({ contentsObj: { str, dir: 'ltr' } })
  const record = recordOf('Square', BOX, { authorID: 'mei', ...saying('before') })
  app.insertAnnotation([record])
  for (let pageNumber = 2; app.getPageLayer(1); pageNumber += 2) await showPage(app, pageNumber)

  // as it arrives from a colleague
  const changed = { ...record, ...saying('after'), rect: [0, 0, 50, 50] satisfies Rect }
  app.annotationManager.setData(changed, false)
  const sent: unknown[] = []
  app.addEventListener('annot-updated', ({ data, triggerRemote }) => triggerRemote && sent.push(data))
  app.changeAnnotationProps('mei', { author: 'Mei Lin' })
  expect(sent).toEqual([expect.objectContaining({ ...saying('after'), rect: near([0, 0, 50, 50]) })])

  app.registerAnnotationOperation('mark', 'top', operation('own'))
  app.registerAnnotation(AnnotationType.Square, { customType: 'mark' })
  app.updateAnnotations([{ ...changed, customType: 'mark' }])
  const { div } = await showPage(app, 1)
  expect(div.querySelectorAll(`[data-target-id="${record.id}"] li`)).toHaveLength(1)
})

test('a comment is there whatever order a host gives its records back in', async () => {
  const app = await openViewer()
  for (const record of threadOf(recordOf('Square', BOX, { id: 'mark' }), 'price?', 'agreed').reverse()) {
    app.insertAnnotation([record])
  }
  const mark = app.getAnnotationById('mark')
  if (mark) mark.focus = true
  const shown = app.appContainer.querySelectorAll('.popupAnnotation:not(.hidden) .popupContent')
  expect(Array.from(shown, ({ textContent }) => textContent)).toEqual(['price?', 'agreed'])
})

test('scrolling waits for the annotation’s own page, and only the last request counts', async () => {
  const app = await openViewer({ pages: numberedPages(30, 1) })
  const at = (id: string, pageNumber: number, rect: Rect) => recordOf('Square', rect, { id, pageNumber })
  const far = [at('passed', 20, BOX), at('low', 21, [100, 780, 200, 800]), at('tall', 21, [300, 20, 400, 820])]
  expect(app.insertAnnotation(far)).toEqual([null, null, null])
  const focused: string[] = []
  app.addEventListener('annot-focus', ({ id }) => focused.push(id))

  app.scrollToAnnotation(20, 'passed')
  app.scrollToAnnotation(21, 'low', true, { block: 'center' })
  app.scrollToAnnotation(31, 'passed')
  // A page that was already on its way arrives first.
  announceLayer(app, 2)
  await expect.poll(() => focused).toEqual(['low'])
  expect(centerOf(app.getAnnotationById('low')?.container)[1]).toBeCloseTo(innerHeight / 2, -1)

  app.scrollToAnnotation(21, 'tall', false, { block: 'center' })
  expect(app.getAnnotationById('tall')?.container.getBoundingClientRect().top).toBeCloseTo(0, -1)
  await showPage(app, 20)
  expect(focused).toEqual(['low'])
})

test('a host that scrolls the viewer is scrolled to an annotation that has yet to be drawn, and then left alone', async () => {
  const app = await openViewer({ pages: Array(12).fill('page') }, { overrideWatchScroll: true })
  app.appContainer.style.height = '1800vh'
  app.appContainer.style.position = 'static'
  app.insertAnnotation([recordOf('Square', BOX, { id: 'far', pageNumber: 9 })])
  app.scrollToAnnotation(9, 'far', true, { block: 'center' })
  const middle = () => centerOf(app.getAnnotationById('far')?.container)[1]
  await expect.poll(middle).toBeCloseTo(innerHeight / 2, -1)

  scrollTo(0, 0)
  await expect.poll(() => app.page).toBe(1)
  app.pages[2].div.style.height = '300px'
  announceLayer(app, 3)
  expect(scrollY).toBe(0)
})

test('an annotation stays in view when the page before it is drawn later and shrinks, until the user scrolls', async () => {
  const app = await openViewer({ pages: Array(30).fill('page') })
  const shrink = (pageNumber: number) => app.pages[pageNumber - 1].div.style.setProperty('height', '500px')
  app.addEventListener('pagerendered', ({ pageNumber }) => shrink(pageNumber))
  app.insertAnnotation([recordOf('Square', [100, 20, 200, 60], { id: 'high', pageNumber: 20 })])
  const middle = () => centerOf(app.getAnnotationById('high')?.container)[1]
  const layerOf = (pageNumber: number) =>
    new Promise((resolve) =>
      app.addEventListener('annotationlayerrendered', (event) => event.pageNumber === pageNumber && resolve(event)),
    )

  const drawn = Promise.all([layerOf(19), layerOf(20)])
  app.scrollToAnnotation(20, 'high', false, { block: 'center' })
  await drawn
  await expect.poll(middle).toBeCloseTo(innerHeight / 2, -1)
  await showPage(app, 5)
  expect(app.page).toBe(5)
})
