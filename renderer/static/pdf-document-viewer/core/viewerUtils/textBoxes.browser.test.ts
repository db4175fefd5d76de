import { expect, test } from 'vitest'
import { createTextBoxRects, createTextCursor } from './textBoxes'

const numbers = (element: Element, ...names: string[]) => names.map((name) => Number(element.getAttribute(name)))

test('text boxes are placed relative to their common bounds', () => {
  const boxes = createTextBoxRects([
    [50, 100, 90, 110],
    [20, 115, 60, 125],
  ])
  expect([...boxes.children].map((box) => numbers(box, 'x', 'y', 'width', 'height'))).toEqual([
    [30, 0, 40, 10],
    [0, 15, 40, 10],
  ])
})

test('an existing cursor is moved to the other side of a character', () => {
  const cursor = createTextCursor('start', [0, 0, 5, 5])
  createTextCursor('end', [10, 20, 30, 32], cursor)
  expect([...numbers(cursor, 'x1', 'x2', 'y1', 'y2'), cursor.dataset.pos]).toEqual([30, 30, 20, 32, 'end'])
})
