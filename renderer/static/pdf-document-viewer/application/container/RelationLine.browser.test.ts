/*
 * Checks the points that `RelationLine` writes to its polyline, which come from measured boxes.
 * Each case places a container, two columns and two marks, sets the anchors, draws, and compares
 * the `points` attribute.
 */
import { expect, onTestFinished, test } from 'vitest'
import type { LineAnchorOptions } from './LineAnchor'
import { RelationLine } from './RelationLine'

/**
 * Fixed placement makes the measured box equal these numbers, whatever else the body holds.
 */
function place(left: number, top: number, width: number, height: number) {
  const element = document.body.appendChild(document.createElement('div'))
  element.style.cssText = `position: fixed; left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px`
  onTestFinished(() => element.remove())
  return element
}

interface Case {
  name: string
  /** The start lies from 200 to 220. */
  endTop: number
  start?: Partial<LineAnchorOptions>
  end?: Partial<LineAnchorOptions>
  hasWaypoint?: boolean
  /**
   * Left out where no line may be drawn, as the query then gives undefined too.
   */
  points?: string
}

test.each<Case>([
  { name: 'to a lower end', endTop: 300, points: '170,220 170,228 282,228 408,292 470,292 470,300' },
  { name: 'to a higher end', endTop: 100, points: '170,200 170,192 282,192 408,128 470,128 470,120' },
  { name: 'to an end beside it', endTop: 210, points: '170,200 170,192 282,192 408,202 470,202 470,210' },
  {
    name: 'from side to side through a waypoint',
    endTop: 300,
    start: { position: 'right' },
    end: { position: 'left' },
    hasWaypoint: true,
    points: '190,210 282,210 320,260 380,260 408,310 450,310',
  },
  {
    name: 'to an end without a column',
    endTop: 300,
    end: { container: null },
    points: '170,220 170,228 470,292 470,300',
  },
  { name: 'to an end out of view', endTop: 501 },
])('the line $name', ({ endTop, start, end, hasWaypoint, points }) => {
  // The marks have no `.page` around them, so the fixed insets apply and the breaks lie at 100 +
  // 200 - 18 = 282 and 600 - 200 + 8 = 408.
  const line = new RelationLine(place(100, 0, 500, 500))
  // The line hangs on the body, where the next case's query would find it first.
  onTestFinished(() => line.clean())
  line.setStartPoint({ el: place(150, 200, 40, 20), container: place(100, 0, 200, 500), ...start })
  line.setEndPoint({ el: place(450, endTop, 40, 20), container: place(400, 0, 200, 500), ...end })
  if (hasWaypoint) line.setCustomPoints([{ el: place(320, 250, 60, 20) }])
  line.draw()
  expect(document.querySelector('.collection-line > .path')?.getAttribute('points')).toBe(points)
})
