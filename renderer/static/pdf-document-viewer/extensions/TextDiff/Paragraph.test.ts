/*
 * Checks the geometry and offsets that a Paragraph derives from character boxes. The helper lays
 * out two lines in upright coordinates and turns each box back to the unrotated page; the
 * constructor has to find that turn again. The expected rects are therefore upright ones, whatever
 * the page's rotation.
 */
import { toEachCharInfos } from '@viewer/core/pageText/charInfos'
import { type Rect, rotateRect } from '@viewer/core/viewerUtils'
import { describe, expect, test } from 'vitest'
import { Paragraph } from './Paragraph'

/** Two lines of characters 10 wide, the first indented by two. The wrap, "", and the line feed have a box too. */
function paragraphOf(rotation: number, lineDistance = 16) {
  const page = { width: 600, height: 800, rotation }
  const lines = [
    ['甲', '😀', 'fi', '乙', ''],
    ['丙', '丁', '戊', '\n'],
  ]
  const chars = lines.flatMap((line, row) =>
    line.map((text, column) => {
      const [x, y] = [(row ? 100 : 120) + 10 * column, 50 + lineDistance * row]
      const upright: Rect = [x, y, x + 10, y + 10]
      return { text, rects: [rotateRect({ ...page, rotation: -rotation }, upright)] }
    }),
  )
  return new Paragraph(toEachCharInfos(chars.map((char, at) => ({ ...char, index: 30 + at }))), page)
}

describe('an upright paragraph', () => {
  const paragraph = paragraphOf(0)

  // The emoji has offset 1, the ligature's letters 2 and 3, the wrap 5 and the line feed 9. The
  // ligature's box from 140 to 150 is halved, so offset 3 begins at 145.
  test.each([
    { name: 'behind an emoji and inside a ligature', range: [3, 5], rects: [[145, 50, 160, 60]] },
    {
      name: 'across the wrap',
      range: [4, 7],
      rects: [
        [150, 50, 160, 60],
        [100, 66, 110, 76],
      ],
    },
    { name: 'the wrap alone', range: [5, 6], rects: [[160, 50, 160, 60]] },
    { name: 'the very end', range: [9, 9], rects: [[130, 66, 130, 76]] },
  ] as const)('has rects for: $name', ({ range, rects }) => {
    expect(paragraph.getLineRects(range)).toEqual(rects)
  })

  test('counts offsets in code points, and keeps a caret on its characters', () => {
    // Index 33 has four code points before it. The last editable character is not counted, so 38
    // and 99 stop at 8, before 戊.
    expect([29, 30, 33, 35, 37, 38, 99].map((index) => paragraph.getOffset(index))).toEqual([0, 0, 4, 6, 8, 8, 8])
  })
})

test.each([
  { name: 'upright', rotation: 0, distance: 16 },
  { name: 'on its side in a page with a rotation of its own', rotation: 90, distance: 16 },
  { name: 'set so tight that its lines overlap', rotation: 0, distance: 9 },
])('the lines of a paragraph are found: $name', ({ rotation, distance }) => {
  const paragraph = paragraphOf(rotation, distance)
  expect(paragraph.lines.map(({ rect }) => rect)).toEqual([
    [120, 50, 160, 60],
    [100, 50 + distance, 130, 60 + distance],
  ])
  // At a distance of 9 the second line starts at 59, above the first one's bottom at 60, so the
  // space is clamped to 0.
  expect([paragraph.indent, paragraph.getSpaceAbove(7)]).toEqual([2, Math.max(distance - 10, 0)])
})
