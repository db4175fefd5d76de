import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { zip } from 'lodash-es'
import { expect, test } from 'vitest'
import { fitDiagram } from './fitDiagram'

/** The box of a text in the middle of its shape, or of the shape. */
const around = ([x, y]: readonly number[] = []): Box => [x - 9, y - 5, x + 9, y + 5]

test.each([
  {
    name: 'is stretched as far as its texts stand apart',
    stated: ['50 20', '150 20', '50 120'],
    printed: ['130 116', '250 116', '130 296'],
    fitted: [70, 80, 1.2, 1.8],
  },
  {
    name: 'is as high as its room where the texts stand in a row',
    stated: ['50 20', '150 20'],
    printed: ['130 116', '250 116'],
    fitted: [70, 76, 1.2, 2],
  },
  {
    name: 'has no place where a text stands beside the middle',
    stated: ['50 20', '150 20', '50 120'],
    printed: ['130 116', '250 116', '138 296'],
  },
  {
    name: 'has no place where texts stand farther apart than its room is wide',
    stated: ['50 20', '150 20'],
    printed: ['130 116', '290 116'],
  },
])('a diagram $name', ({ stated, printed, fitted }) => {
  const boxes = [stated, printed].map((places) => places.map((place) => around(place.split(' ').map(Number))))
  const texts = zip(...boxes).map(([own = around(), other = around()]) => ({ stated: own, printed: other }))
  const origin = fitDiagram({ page: 0, x: 0, y: 0, scale: [1.3, 2] }, texts)
  expect(origin && [origin.x, origin.y, ...origin.scale]).toEqual(fitted?.map((number) => expect.closeTo(number)))
})
