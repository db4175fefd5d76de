/*
 * Draws lines with `usePolyline` over a small page built from HTML and reads back the polylines.
 * `setUp` builds the view, opens the layer and draws the left line; the tests then change the view
 * and draw again. The view is a plain object, so a change shows only after another render call.
 */
import { expect, onTestFinished, test } from 'vitest'
import { effectScope } from 'vue'
import type { DiffBox } from '@/store/formatDiff'
import type { ShownDiff } from '../ShownDiff'
import { usePolyline } from './usePolyline'

/**
 * Fixed positions make the measured edges equal to these numbers, in window pixels.
 */
const at = (left: number, top: number, width: number, height: number) =>
  `style="position:fixed;left:${left}px;top:${top}px;width:${width}px;height:${height}px"`
const mark = (id: string, ...place: Parameters<typeof at>) =>
  `<div class="widget" data-id="${id}" ${at(...place)}></div>`
const pageWith = (marks: string) =>
  `<div class="page"><div class="canvasWrapper" ${at(40, 0, 500, 700)}></div><div class="annotationLayer">${marks}</div></div>`

function diffOf(type: string, page: number, ...ids: string[]): ShownDiff {
  // All boxes are put on the page given, wherever a mark with that id is really drawn.
  const leftBoxes = ids.map((id): DiffBox => ({ id, type, page, outline: [0, 0, 1, 1] }))
  return { id: 1, type, leftBoxes, leftFirstBox: leftBoxes[0] }
}

function setUp(currentDiff: ShownDiff) {
  const root = document.body.appendChild(document.createElement('div'))
  root.innerHTML = `
    <main ${at(0, 0, 580, 700)}>
      ${pageWith(mark('a', 50, 100, 50, 20) + mark('b', 50, 140, 150, 20) + mark('wide', 50, 100, 900, 20))}
      ${pageWith(mark('c', 50, 600, 400, 20))}
      <div class="page"></div>
    </main>
    <nav><div class="diff-control-item active" ${at(600, 40, 20, 20)}></div></nav>`
  const scrollContainers = { left: root.querySelector('main'), right: null }
  const view = { root, diffControlsBar: root.querySelector('nav'), scrollContainers, currentDiff, lineColor: 'red' }

  const scope = effectScope()
  // Run inside a scope, so that a test can end it as the end of a component would.
  const lines = scope.run(() => usePolyline(view))
  if (!lines) throw new Error('The scope has ended')
  onTestFinished(() => root.remove())
  lines.renderSVGContainer()
  lines.renderSVGPolyline('left')
  // `drawn` queries anew at each call, since a line may have been replaced.
  return { view, lines, scope, drawn: () => [...root.querySelectorAll('polyline')] }
}

// Marks a and b together reach right to 200 and from 100 down to 160, so the middle is 130; c is
// drawn on the second page and does not count. The wide mark would end at 950, but the pane ends
// at 580.
test.each([
  { name: 'all marks of the first page', diff: diffOf('chars_change', 0, 'a', 'b', 'c'), start: '200 130' },
  { name: 'the first mark of a finding', diff: diffOf('faulty_wording', 0, 'a', 'b'), start: '100 110' },
  { name: 'the edge of the pane, for a mark that runs on', diff: diffOf('chars_change', 0, 'wide'), start: '580 110' },
])('the line starts at $name', ({ diff, start }) => {
  const [line] = setUp(diff).drawn()
  // The icon's left edge is at 600 and its middle at 40 + 10 = 50.
  expect(line.getAttribute('points')).toMatch(new RegExp(`^${start},.*,600 50$`))
})

test('a line is replaced only by a different one', () => {
  const { view, lines, drawn } = setUp(diffOf('chars_change', 0, 'a'))
  const [first] = drawn()
  lines.renderSVGPolyline('left')
  // The third page has no drawing area and no annotation layer, so no mark is found and the old
  // line stays.
  view.currentDiff = diffOf('chars_change', 2, 'not drawn')
  lines.renderSVGPolyline('left')
  // `toBe` asks for the very same element, not for an equal one.
  expect(drawn()[0]).toBe(first)

  // The same points in another colour make a different line, which takes the place of the first.
  Object.assign(view, { currentDiff: diffOf('chars_change', 0, 'a'), lineColor: 'blue' })
  lines.renderSVGPolyline('left')
  expect(drawn().map(({ style }) => style.stroke)).toEqual(['blue'])
})

test('a direct line replaces the others, and there is one layer until the view ends', () => {
  const { view, lines, scope, drawn } = setUp(diffOf('chars_change', 0, 'a'))
  lines.renderSVGPolylineByPoints([
    [0, 0],
    [5, 5],
  ])
  expect(drawn().map((line) => line.getAttribute('class'))).toEqual(['path'])

  lines.renderSVGContainer()
  // Opening the container again leaves a single sheet, now without lines.
  expect([view.root.querySelectorAll('svg').length, drawn().length]).toEqual([1, 0])
  // Ending the scope removes the sheet from the root.
  scope.stop()
  expect(view.root.querySelector('svg')).toBeNull()
})
