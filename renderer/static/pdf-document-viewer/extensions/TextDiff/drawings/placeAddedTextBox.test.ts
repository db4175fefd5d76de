import { expect, test } from 'vitest'
import { placeAddedTextBox, type Side } from './placeAddedTextBox'

function place(x: number, y: number, length: number, addTextRectDirection: Side = 'right', freer = 0) {
  return placeAddedTextBox({
    text: '字'.repeat(length),
    textWidth: 12 * length,
    fontSize: 12,
    lineHeight: 16,
    countLines: (width) => Math.ceil(length / Math.floor(width / 12)),
    startPoint: [x, y],
    offsetX: 30,
    pageWidth: 400,
    pageHeight: 500,
    addTextRectDirection,
    getMinOverlapAreaRect: async (candidates) => candidates[freer],
  })
}

test.each([
  { name: 'right of its leader', box: () => place(200, 100, 2), rect: [230, 87, 268, 113] },
  { name: 'left when asked', box: () => place(200, 100, 2, 'left'), rect: [132, 87, 170, 113] },
  { name: 'left when that is freer', box: () => place(200, 100, 2, 'right', 1), rect: [132, 87, 170, 113] },
  { name: 'left at the right edge', box: () => place(340, 100, 2), rect: [272, 87, 310, 113] },
  { name: 'right at the left edge, whatever is asked', box: () => place(60, 100, 2, 'left'), rect: [90, 87, 128, 113] },
  { name: 'upward when it wraps, as high as its lines', box: () => place(200, 100, 22), rect: [230, 71, 385, 113] },
  { name: 'downward from the top of the page', box: () => place(200, 10, 20), rect: [230, 0, 385, 42] },
  { name: 'across the page when too long for its side', box: () => place(300, 100, 5000), rect: [30, 0, 400, 500] },
])('a box stands $name', async ({ box, rect }) => {
  expect((await box()).rect).toEqual(rect)
})
