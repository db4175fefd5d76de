/*
 * Plays moving, resizing and drawing gestures on an open page and checks the records, outlines and
 * DOM that result. The tests for moving and resizing insert an element, give it the focus, drag
 * with mouse events and read the record back from the annotation manager. The drawing tests mostly
 * call the widget's methods directly, in the order of a gesture: start, `drawing`, perhaps
 * `addVertex`, then `handleDrawEnd`. Where kinds are tried in a loop, each element is destroyed
 * before the next one takes its place.
 */
import { recordOf } from '@tests/fixtures/annotationRecords'
import { centerOf, dragMouse, mouse } from '@tests/fixtures/mouse'
import { insert, openPageToAnnotate, showPage, zoomHostPage } from '@tests/fixtures/openViewer'
import type { Point, Rect } from '@viewer/core/viewerUtils'
import { describe, expect, onTestFinished, test } from 'vitest'
import type { AnnotationElement } from './AnnotationElement'
import type { AnnotationWidget, WidgetParameters } from './AnnotationWidget'
import { InkWidget } from './ink/InkWidget'
import { LineWidget } from './line/LineWidget'
import { PolygonWidget } from './poly/PolygonWidget'
import { PolyLineWidget } from './poly/PolyLineWidget'
import { SquareWidget } from './square/SquareWidget'
import { TextWidget } from './textNote/TextWidget'

/**
 * Left, top, right, bottom. Width and height differ, 100 and 60, so that swapped axes show up.
 */
const BOX: Rect = [100, 100, 200, 160]

async function openPage(rotation = 0) {
  const { app, layer } = await openPageToAnnotate({ rotation })
  const { left, top } = layer.div.getBoundingClientRect()
  return {
    app,
    // Turns a point of the layer into one of the window. The layer's corner is measured once, so
    // this holds as long as the layer stays where it was.
    at: (x: number, y: number): Point => [left + x, top + y],
    // Gives undefined once the annotation has been removed, which one test relies on.
    stored: ({ id }: AnnotationElement) => app.annotationManager.getById(id)?.data,
    /** Starts a widget at a point, as a drawing tool does. */
    startDrawing<Widget extends AnnotationWidget>(
      WidgetClass: new (parameters: WidgetParameters) => Widget,
      type: string,
      [x, y]: Point,
    ): Widget {
      // The drawing starts as a rectangle without size, both corners on the pressed point.
      const data = layer.createAnnotDatas(type, [x, y, x, y])
      if (!data) throw new Error(`${type} cannot be drawn`)
      const widget = new WidgetClass({ ...layer.annotationConfig, data, zIndex: 1 })
      app.UIManager.onWidgetCreate(widget)
      return widget
    },
  }
}

function handleOf(element: AnnotationElement, selector: string) {
  element.focus = true
  return centerOf(element.container.querySelector(selector))
}

function dragMoveButton(element: AnnotationElement, ...shifts: Point[]) {
  // The bar is shown for a focused annotation, and the button needs a place on the screen before
  // its centre can be measured.
  element.focus = true
  const [x, y] = centerOf(element.controlBar?.wrapper.querySelector('[data-type="move"]'))
  // Every shift counts from the button's centre, not from the shift before it: [5, 5], [20, 10]
  // ends 20 to the right and 10 down.
  dragMouse([x, y], ...shifts.map(([dx, dy]): Point => [x + dx, y + dy]))
}

describe('moving', () => {
  test('every movable kind is stored where the pointer took it, on a turned page', async () => {
    const { app, stored } = await openPage(90)
    for (const kind of ['Square', 'Text', 'Line', 'Ink', 'PolyLine', 'Polygon'] as const) {
      const element = insert(app, recordOf(kind, BOX))
      dragMoveButton(element, [5, 5], [20, 10])
      // The two drags add up to 30 right and 10 down. On this page that takes 30 off the y values
      // and adds 10 to the x values, so 100, 100 becomes 110, 70.
      dragMoveButton(element, [10, 0])
      // To the right on the screen is up on this page, and down is to the right.
      const { id } = element
      expect(stored(element), kind).toMatchObject(recordOf(kind, [110, 70, 210, 130], { id }))
      element.destroy()
    }
  })

  test('a mark stays under the pointer in a page that its host zooms', async () => {
    zoomHostPage(2)
    const { app, stored } = await openPage()
    const element = insert(app, recordOf('Square', BOX))
    dragMoveButton(element, [20, 10])
    // The host zoom of 2 halves the distance: 20 and 10 on the screen are 10 and 5 on the page.
    expect(stored(element)).toMatchObject(recordOf('Square', [110, 105, 210, 165], { id: element.id }))
  })

  test.each(['Square', 'Line', 'Polygon'] as const)(
    'a %s waits at the edge until the pointer is back',
    async (kind) => {
      const { app, stored } = await openPage()
      const element = insert(app, recordOf(kind, BOX))
      // The left side would be at -30 and then at -10, so it stays at 0 for both.
      dragMoveButton(element, [-130, 0], [-110, 0])
      expect(stored(element)).toMatchObject(recordOf(kind, [0, 100, 100, 160], { id: element.id }))
      // From 0 the pointer goes 30 past the edge and comes back to 10 right of the press, so the
      // left side is at 10. If the part past the edge were forgotten, the way back would take it
      // to 40.
      dragMoveButton(element, [-30, 0], [10, 0])
      expect(stored(element)).toMatchObject(recordOf(kind, [10, 100, 110, 160], { id: element.id }))
    },
  )
})

describe('resizing', () => {
  test('a handle moves the sides that meet at it, even past the opposite ones', async () => {
    const { app, at, stored } = await openPage()
    // Handle, release point and expected rectangle. 'rc' ignores the y of 400 and 'tc' the x of
    // 10, as they move one side. In the last case the left top corner passes the right side at 200
    // and the bottom at 160, and these become the new left and top.
    const cases: [string, Point, Rect][] = [
      ['rc', [250, 400], [100, 100, 250, 160]],
      ['tc', [10, 50], [100, 50, 200, 160]],
      ['lb', [80, 200], [80, 100, 200, 200]],
      ['lt', [300, 220], [200, 160, 300, 220]],
    ]
    for (const [handle, to, rect] of cases) {
      const square = insert(app, recordOf('Square', BOX))
      dragMouse(handleOf(square, `.resize-point-${handle}`), at(150, 130), at(...to))
      // A move after the release must change nothing.
      mouse('mousemove', at(5, 5))
      expect([stored(square)?.rect, square.outline], handle).toEqual([rect, rect])
      square.destroy()
    }
  })

  test('with the movement setting a handle goes as far as the pointer moves, wherever that is', async () => {
    const { app, at, stored } = await openPage()
    localStorage.setItem('USE_OCR_LABEL_RESIZE', '1')
    onTestFinished(() => localStorage.removeItem('USE_OCR_LABEL_RESIZE'))
    const square = insert(app, recordOf('Square', BOX))
    mouse('mousedown', handleOf(square, '.resize-point-br'))
    // Two events of 5 take the right side from 200 to 210, although the pointer stands at 400
    // throughout. Without a vertical movement the bottom stays at 160.
    for (const _ of [1, 2]) mouse('mousemove', at(400, 400), { movementX: 5 })
    mouse('mouseup', at(400, 400))
    expect(stored(square)?.rect).toEqual([100, 100, 210, 160])
  })

  test('the ends of a line and the vertices of a polygon are dragged one by one', async () => {
    const { app, at, stored } = await openPage()
    const line = insert(app, recordOf('Line', BOX))
    dragMouse(handleOf(line, '.resize-point-end'), at(260, 40))
    // The start stays at 200, 100. The new end lies above it, so the rectangle is sorted anew and
    // its top is 40.
    expect(stored(line)).toMatchObject({ lineCoordinates: [200, 100, 260, 40], rect: [200, 40, 260, 100] })

    const polygon = insert(app, recordOf('Polygon', BOX))
    // Vertices count from 0, so this is the third one. The rectangle must follow it, to 60 on the
    // left and 300 at the bottom.
    dragMouse(handleOf(polygon, '[data-point="2"]'), at(120, 120), at(60, 300))
    expect(stored(polygon)?.vertices?.join(' ')).toBe('100,100 200,100 60,300')
    expect(stored(polygon)?.rect).toEqual([60, 100, 200, 300])
    expect(polygon.container.querySelector('polygon')?.getAttribute('points')).toBe('100 100 200 100 60 300')
  })

  test("another author's shapes cannot be changed", async () => {
    const { app, at } = await openPage()
    for (const kind of ['Square', 'Line', 'Polygon'] as const) {
      const element = insert(app, recordOf(kind, BOX, { authorID: 'someone else' }))
      element.focus = true
      // The drag begins at 200, 100, where the square has a corner, the line its start and the
      // polygon a vertex.
      dragMouse(at(200, 100), at(300, 300))
      expect([element.outline, element.controlBar?.wrapper.isConnected], kind).toEqual([BOX, false])
      element.destroy()
    }
  })

  test('an annotation removed in the middle of a drag does not come back at its end', async () => {
    const { app, at, stored } = await openPage()
    const square = insert(app, recordOf('Square', BOX))
    // Press and release come without a move between them, so the end of the drag alone must not
    // write the record back.
    mouse('mousedown', handleOf(square, '.resize-point-br'))
    app.removeAnnotationById(square.id)
    mouse('mouseup', at(300, 300))
    expect(stored(square)).toBeUndefined()
  })
})

describe('drawing', () => {
  test('on a turned page a drag gives points of the unrotated page', async () => {
    const { startDrawing } = await openPage(90)
    // The turned page is 540 wide on the screen. A screen point x, y is y, 540 - x on the
    // unrotated page, so the start 160, 200 becomes 200, 380 and the end 100, 100 becomes 100,
    // 440.
    const rect = [100, 380, 200, 440]
    const cases = [
      { Widget: SquareWidget, type: 'Square', data: { rect } },
      { Widget: LineWidget, type: 'Line', data: { rect, lineCoordinates: [200, 380, 100, 440] } },
      {
        Widget: InkWidget,
        type: 'Ink',
        data: {
          rect,
          inkLists: [
            [
              { x: 200, y: 380 },
              { x: 100, y: 440 },
            ],
          ],
        },
      },
    ]
    for (const { Widget, type, data } of cases) {
      const widget = startDrawing<SquareWidget | LineWidget | InkWidget>(Widget, type, [160, 200])
      expect(widget.validate(), type).toBe(false)
      // The pointer comes first, then the starting point. The repeated call must not add a second
      // ink point at the same place.
      for (const _ of [1, 2]) widget.drawing(100, 100, 160, 200)
      widget.handleDrawEnd()
      expect([widget.validate(), widget.toData()], type).toMatchObject([true, data])
    }
  })

  test('a frame under ten pixels, or a line of ten, is not worth keeping', async () => {
    const { startDrawing } = await openPage()
    const square = startDrawing(SquareWidget, 'Square', [10, 10])
    const line = startDrawing(LineWidget, 'Line', [10, 10])
    const isValidAt = (widget: SquareWidget | LineWidget, x: number, y: number) => {
      widget.drawing(x, y, 10, 10)
      return widget.validate()
    }
    // A frame needs 10 on both sides: 10 by 10 passes, 9.5 by 40 does not. A line must be longer
    // than 10, so 11 passes and 10 does not.
    expect([isValidAt(square, 20, 20), isValidAt(square, 19.5, 50)]).toEqual([true, false])
    expect([isValidAt(line, 21, 10), isValidAt(line, 20, 10)]).toEqual([true, false])
  })

  test('a note stands on the pressed point, inside the turned page', async () => {
    const { startDrawing } = await openPage(90)
    const outlineAt = (point: Point) => startDrawing(TextWidget, 'Text', point).outline
    // The note is 20 by 20 with the middle of its lower side on the point. At 5, 5 it would begin
    // at -5, -15 and is pushed to 0, 0; at 537 it would reach 547 and is pushed back to 540.
    expect(outlineAt([100, 100])).toEqual([90, 80, 110, 100])
    expect(outlineAt([5, 5])).toEqual([0, 0, 20, 20])
    expect(outlineAt([537, 300])).toEqual([520, 280, 540, 300])
  })

  test('a polygon shows how to close it, lets the next press through, and keeps its last point once', async () => {
    const { startDrawing, at } = await openPage()
    const polygon = startDrawing(PolygonWidget, 'Polygon', [100, 100])
    const click = (x: number, y: number) => {
      polygon.drawing(x, y)
      // The preview is drawn up to the pointer. If it were the topmost element there, it would
      // catch the press meant for the page.
      expect(document.elementFromPoint(...at(x, y))?.closest('.annotation-bg')).toBeTruthy()
      polygon.addVertex(x, y)
    }
    click(200, 100)
    click(220, 220)
    polygon.drawing(150, 250)
    // With the starting point and two clicks there are three vertices, and the area for closing
    // lies on the first.
    expect(centerOf(polygon.closureAreaEle)).toEqual(at(100, 100))
    polygon.undoVertex()
    expect([polygon.canClose, polygon.closureAreaEle.isConnected]).toEqual([false, false])
    // Two vertices are left after the undo; the last point is the pointer's, from the latest
    // `drawing`.
    expect(polygon.polyline.getAttribute('points')).toBe('100,100 200,100 150,250')
    click(200, 200)
    click(200, 200)
    polygon.handleDrawEnd()
    // The second click on 200, 200 leaves no double vertex in the record.
    expect(polygon.toData().vertices?.join(' ')).toBe('100,100 200,100 200,200')
    expect(polygon.polyEle.getAttribute('points')).toBe('100,100 200,100 200,200')
    expect([polygon.polyline.isConnected, polygon.previewLine.isConnected]).toEqual([false, false])
  })

  test('a polyline in progress follows a zoom, and goes with its last vertex', async () => {
    const { app, startDrawing } = await openPage()
    const polyline = startDrawing(PolyLineWidget, 'PolyLine', [100, 100])
    polyline.drawing(200, 150)
    polyline.addVertex(200, 150)
    await showPage(app, 1, { zoom: 1.5 })
    // The zoom doubles the coordinates: 100, 100 becomes 200, 200 and 200, 150 becomes 400, 300.
    expect(polyline.vertices.join(' ')).toBe('200,200 400,300')
    polyline.undoVertex()
    // This takes away the starting point, and a drawing without vertices destroys itself.
    polyline.undoVertex()
    expect([polyline.destroyed, polyline.dom.isConnected]).toEqual([true, false])
  })
})
