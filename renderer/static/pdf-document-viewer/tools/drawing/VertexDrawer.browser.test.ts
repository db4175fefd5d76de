import { mouse } from '@tests/fixtures/mouse'
import { clientPoint, openViewer, showPage } from '@tests/fixtures/openViewer'
import { click, gestureOver } from '@tests/fixtures/selectText'
import type { Point } from '@viewer/core/viewerUtils'
import { AnnotationType } from '@viewer/index'
import { expect, test } from 'vitest'

const { Polygon, PolyLine } = AnnotationType
const PLACES: Record<string, Point> = {
  A: [100, 100],
  B: [200, 100],
  C: [200, 200],
  D: [100, 250],
  'A+1': [101, 101],
  'A+7': [107, 107],
  'A+8': [108, 100],
}

/** Unless told otherwise, a pixel is a point. */
async function openWithTool(tool: AnnotationType, zoom = 0.75) {
  const app = await openViewer()
  const layer = await showPage(app, 1, { zoom })
  app.changeAnnotationType(tool)
  const { left, top } = layer.div.getBoundingClientRect()
  const at = (name: string): Point => [left + PLACES[name][0], top + PLACES[name][1]]

  /** "A" is a click, "A!" a double click, "undo" a right click. */
  function play(steps: string) {
    for (const step of steps.split(' ')) {
      if (step === 'undo') {
        click(at('D'), 1, { button: 2 })
        continue
      }
      const point = at(step.replace('!', ''))
      mouse('mousemove', point)
      click(point, step.endsWith('!') ? 2 : 1)
      if (step.endsWith('!')) mouse('dblclick', point)
    }
  }

  async function shapes() {
    await gestureOver(app)
    const nameOf = ([x, y]: Point) =>
      Object.keys(PLACES).find((name) => Math.hypot(PLACES[name][0] - x, PLACES[name][1] - y) < 1.5)
    return app.getAnnotations(({ isPopup }) => !isPopup).map(({ data }) => data.vertices?.map(nameOf).join(' '))
  }
  return { app, at, play, shapes }
}

test.each([
  { name: 'a double click adds its point once', tool: PolyLine, steps: 'A B C!', shapes: ['A B C'] },
  { name: 'a single point is no line', tool: PolyLine, steps: 'A A!', shapes: [] },
  { name: 'nor is one whose second press has slipped', tool: PolyLine, steps: 'A A+1!', shapes: [] },
  { name: 'a press at the first vertex closes a polygon', tool: Polygon, steps: 'A B C A+7', shapes: ['A B C'] },
  { name: 'one just beside it does not', tool: Polygon, steps: 'A B C A+8 D!', shapes: ['A B C A+8 D'] },
  { name: 'two vertices cannot be closed', tool: Polygon, steps: 'A B A+7 D!', shapes: ['A B D'] },
  { name: 'two vertices are no polygon, even with a double click', tool: Polygon, steps: 'A B!', shapes: [] },
  { name: 'a right press takes a vertex back', tool: PolyLine, steps: 'A B undo C!', shapes: ['A C'] },
  { name: 'after taking all back a new shape begins', tool: PolyLine, steps: 'A undo B C!', shapes: ['B C'] },
])('$name', async ({ tool, steps, shapes: expected }) => {
  const { play, shapes } = await openWithTool(tool)
  play(steps)
  expect(await shapes()).toEqual(expected)
  expect(document.querySelector('.widget.drawing')).toBeNull()
})

test('a single point is no line either where a zoom leaves it no round place on the page', async () => {
  const { play, shapes } = await openWithTool(PolyLine, 1.1)
  for (const place of Object.keys(PLACES)) {
    play(`${place}!`)
    expect(await shapes()).toEqual([])
  }
})

test('a zoom right after the first point leaves it where it is on the page', async () => {
  const { app, play, shapes } = await openWithTool(PolyLine)
  play('A')
  await app.UIManager.currentDrawer?.session?.dataLoaded
  await showPage(app, 1, { zoom: 1.5 })
  const end = clientPoint(app, 1, PLACES.B)
  click(end, 2)
  mouse('dblclick', end)
  expect(await shapes()).toEqual(['A B'])
})

test('only the right press that takes a vertex back opens no context menu', async () => {
  const { play } = await openWithTool(PolyLine)
  const opensMenu = () => document.dispatchEvent(new MouseEvent('contextmenu', { cancelable: true }))
  play('A undo')
  expect(opensMenu()).toBe(false)
  play('undo')
  expect(opensMenu()).toBe(true)
})

test('a shape begun right after another is not cut off when the first one’s session would close', async () => {
  const { app, play, shapes } = await openWithTool(PolyLine)
  play('A B!')
  await expect.poll(() => app.UIManager.currentDrawer?.currentDrawing, { interval: 1 }).toBeNull()
  play('C')
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(app.UIManager.currentDrawer?.session).not.toBeNull()
  play('D!')
  expect(await shapes()).toEqual(['A B', 'C D'])
})
