/*
 * Drives the Square tool and its neighbours with synthetic mouse events in a real browser, then
 * compares the annotations that the viewer holds with the points that the pointer passed. Points
 * are given on the page and turned into window coordinates just before use. Waiting for the
 * gesture comes before reading the annotations, because a drawing is stopped asynchronously after
 * its release. The text selection style of the body serves as a visible sign of whether a drawing
 * is still running.
 */
import { centerOf, dragMouse, mouse } from '@tests/fixtures/mouse'
import { clientPoint, openViewer, showPage } from '@tests/fixtures/openViewer'
import { click, gestureOver, textPage } from '@tests/fixtures/selectText'
import type { Point } from '@viewer/core/viewerUtils'
import { AnnotationType } from '@viewer/index'
import { expect, test, vi } from 'vitest'

async function openWithTool(tool: AnnotationType, rotation = 0) {
  const app = await openViewer({ pages: [textPage(), textPage()] })
  // Page 1 comes last, since `at` takes it as the default page.
  for (const pageNumber of [2, 1]) await showPage(app, pageNumber, { rotation })
  app.changeAnnotationType(tool)
  const at = (point: Point, pageNumber = 1) => clientPoint(app, pageNumber, point)
  async function drawn() {
    await gestureOver(app)
    return app.getAnnotations(({ isPopup }) => !isPopup).map(({ data }) => data)
  }
  return { app, at, drawn }
}

/**
 * A precision of -0.3 allows a difference of 10^0.3 / 2, so just under one point, which absorbs
 * the rounding of mouse positions to pixels.
 */
const near = (values: number[]) => values.map((value) => expect.closeTo(value, -0.3))

test('every tool draws where the pointer went, on a turned page too', async () => {
  const { app, at, drawn } = await openWithTool(AnnotationType.Square, 90)
  const tools = [AnnotationType.Square, AnnotationType.Table, AnnotationType.Line, AnnotationType.Ink]
  for (const [position, tool] of tools.entries()) {
    const x = 20 + position * 70
    app.changeAnnotationType(tool)
    // For the third tool x is 160: the pointer goes from [160, 120] by [180, 100] to [210, 30],
    // and the expected rectangle is [160, 30, 210, 120], with the smaller y first although the
    // drag went the other way.
    dragMouse(at([x, 120]), at([x + 20, 100]), at([x + 50, 30]))
    expect((await drawn()).at(-1)).toMatchObject({ annotationType: tool, rect: near([x, 30, x + 50, 120]) })
  }
  app.changeAnnotationType(AnnotationType.Text)
  click(at([150, 140]))
  expect((await drawn()).map(({ subtype }) => subtype)).toEqual(['Square', 'Table', 'Line', 'Ink', 'Text'])
})

test('a click draws nothing, and neither does another button or a press on a control bar', async () => {
  const { app, at, drawn } = await openWithTool(AnnotationType.Square)
  const [created, ended] = [vi.fn(), vi.fn()]
  app.addEventListener('widget-created', created)
  app.addEventListener('widget-drawing-end', ended)
  click(at([50, 50]))
  // The widget is made at the press already, hence one creation event, but a click must leave
  // neither a record nor an end event.
  expect([await drawn(), created.mock.calls.length, ended.mock.calls.length]).toEqual([[], 1, 0])
  expect(document.querySelector('.widget')).toBeNull()

  dragMouse(at([100, 40]), at([150, 90]))
  const [square] = await drawn()
  const element = app.getAnnotationById(square.id)
  if (element) element.focus = true
  // The drag above has fired the creation event too, so the count starts afresh before the two
  // refused presses.
  created.mockClear()
  click(at([20, 20]), 1, { button: 2 })
  click([...centerOf(document.querySelector('li[data-type="move"]'))])
  expect(created).not.toHaveBeenCalled()
})

test('a drawing stays on its page and ends wherever the button is released', async () => {
  const { at, drawn } = await openWithTool(AnnotationType.Square)
  // Moves over page 2 do not match the page of the session, so the rectangle keeps the last corner
  // it had on page 1.
  dragMouse(at([50, 50]), at([100, 140]), at([200, 60], 2), [2, 2])
  expect(await drawn()).toMatchObject([{ pageNumber: 1, rect: near([50, 50, 100, 140]) }])
  expect(document.body.style.userSelect).toBe('unset')
})

test('a drawing begun right after the last starts at its own press, and outlasts the wait for a double click', async () => {
  const { at, drawn } = await openWithTool(AnnotationType.Square)
  dragMouse(at([20, 20]), at([60, 60]))
  // A turn of the event loop lets the first drawing stop, yet is far too short for the wait for a
  // double click to run out.
  await new Promise((resolve) => setTimeout(resolve))
  mouse('mousemove', at([100, 30]))
  mouse('mousedown', at([100, 30]))
  // The button stays down without a move for 400 ms, so a timer left from the earlier click would
  // cut this drawing short.
  await new Promise((resolve) => setTimeout(resolve, 400))
  mouse('mousemove', at([200, 120]))
  mouse('mouseup', at([200, 120]))
  expect((await drawn()).map(({ rect }) => rect)).toEqual([near([20, 20, 60, 60]), near([100, 30, 200, 120])])
})

test('a drawing whose release was never told of ends as it is at the next press', async () => {
  const { at, drawn } = await openWithTool(AnnotationType.Square)
  mouse('mousedown', at([20, 20]))
  mouse('mousemove', at([60, 60]))
  await new Promise((resolve) => setTimeout(resolve))
  dragMouse(at([100, 30]), at([200, 120]))
  // The first rectangle ends at its last move, [60, 60]: the next press finishes the widget still
  // being drawn before it makes its own.
  expect((await drawn()).map(({ rect }) => rect)).toEqual([near([20, 20, 60, 60]), near([100, 30, 200, 120])])
  expect(document.querySelector('.drawing')).toBeNull()
})

test('a quick press on another page draws there', async () => {
  const { at, drawn } = await openWithTool(AnnotationType.Square)
  dragMouse(at([50, 50]), at([100, 140]))
  // `stopDrawing` sets this value, so polling every millisecond puts the second press as close
  // behind the first drawing as possible.
  await expect.poll(() => document.body.style.userSelect, { interval: 1 }).toBe('unset')
  dragMouse(at([120, 20], 2), at([200, 60], 2))
  expect((await drawn())[1]).toMatchObject({ pageNumber: 2, rect: near([120, 20, 200, 60]) })
})

test('a type that cannot be drawn ends its press and leaves the text of the window selectable', async () => {
  const { app, at, drawn } = await openWithTool(AnnotationType.Square)
  app.registerAnnotation(AnnotationType.Highlight, { customType: 'quotation' })
  app.changeAnnotationType('quotation')
  dragMouse(at([50, 50]), at([100, 140]))
  // No record means no widget, and the style is never set to "none"; "unset" shows that the
  // release was still heard and stopped the gesture.
  expect([await drawn(), document.body.style.userSelect]).toEqual([[], 'unset'])
})

test('putting the tool down in the middle of a drag leaves nothing of it', async () => {
  const { app, at, drawn } = await openWithTool(AnnotationType.Square)
  mouse('mousedown', at([50, 50]))
  mouse('mousemove', at([100, 140]))
  expect(document.body.style.userSelect).toBe('none')
  app.changeAnnotationType(AnnotationType.Null)
  // Checked before the release, because changing the tool has to give text selection back by
  // itself.
  expect(document.body.style.userSelect).toBe('unset')
  mouse('mouseup', at([100, 140]))
  expect([await drawn(), document.querySelector('.widget')]).toEqual([[], null])
})
