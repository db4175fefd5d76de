/*
 * Checks the points of the lines between marks and icons, and of direct lines between two
 * documents, from plain edges without a page. Results are compared as text, in the form "x y,x y".
 */
import { expect, test } from 'vitest'
import { bentLinePoints, type LinePoint } from './bentLinePoints'
import { getDirectConnectionPoints } from './getDirectConnectionPoints'
import {
  getLeftViewerWithControlBarPoints as left,
  getRightViewerWithControlBarPoints as right,
} from './marginLinePoints'

/** 20 px high around `middle`. */
const span = (left: number, right: number, middle = 0) => ({ left, right, top: middle - 10, bottom: middle + 10 })
/**
 * Undefined stays undefined, which is what the margin functions return when the mark reaches the
 * icon.
 */
const written = (points?: LinePoint[]) => points?.map((point) => point.join(' ')).join()

const icon = span(600, 620, 50)
/**
 * The strip lies between the viewers, from 580 to 640, with the icon inside it at 600 to 620.
 */
const [leftViewer, rightViewer] = [span(0, 580), span(640, 1220)]
const [leftMark, rightMark] = [span(50, 100, 200), span(1120, 1150, 200)]

// With a page ending at 540 the slant runs from there to 560, halfway to the viewer's edge at 580.
// Without a margin the way from 100 to 600 is cut into fifths of 100, so the slant runs from 400
// to 500.
test.each([
  ['left, through the margin', left(leftViewer, span(40, 540), leftMark, icon), '100 200,540 200,560 50,600 50'],
  ['left, no margin', left(leftViewer, span(0, 580), leftMark, icon), '100 200,400 200,500 50,600 50'],
  ['left, mark at the icon', left(leftViewer, span(0, 900), span(500, 600), icon), undefined],
  ['right, through the margin', right(rightViewer, span(680, 1180), rightMark, icon), '620 50,660 50,680 200,1120 200'],
  ['right, no margin', right(rightViewer, span(640, 1220), rightMark, icon), '620 50,720 50,820 200,1120 200'],
  ['right, mark before the icon', right(rightViewer, span(0, 900), span(610, 700), icon), undefined],
  ['left anchor under the strip', bentLinePoints('left', span(0, 900, 200), icon), '600 200,600 200,600 50,600 50'],
  ['right anchor under the strip', bentLinePoints('right', span(0, 900, 200), icon), '620 50,620 50,620 200,620 200'],
])('%s', (_, points, expected) => {
  expect(written(points)).toBe(expected)
})

const element = (...edges: Parameters<typeof span>) => ({ getBoundingClientRect: () => span(...edges) })

// The left viewer is 800 wide, so the crossing runs from 760 to 860. Downwards the line leaves the
// mark's bottom at 110 and turns 8 lower, at 118; upwards it leaves the top at 90 and turns at 82.
// Into a panel it ends at the entry's left edge, 990, at middle height.
test.each([
  { name: 'downwards', endAt: 300, points: '20 110,20 118,760 118,860 282,1000 282,1000 290' },
  { name: 'upwards', endAt: 30, points: '20 90,20 82,760 82,860 48,1000 48,1000 40' },
  { name: 'into a panel', endAt: 300, onlyLeftViewer: true, points: '20 110,20 118,760 118,860 300,990 300' },
])('a direct line $name', ({ endAt, onlyLeftViewer, points }) => {
  const line = getDirectConnectionPoints(element(10, 30, 100), element(990, 1010, endAt), element(0, 800), {
    onlyLeftViewer,
  })
  expect(written(line)).toBe(points)
})
