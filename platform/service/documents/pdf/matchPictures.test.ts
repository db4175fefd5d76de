import { type PictureLook, shrink } from '@platform/pdf-engine/layout/whole-page/PictureLook'
import { expect, test } from 'vitest'
import { matchPictures } from './matchPictures'

const [WIDTH, HEIGHT] = [240, 90]
type Color = [blue: number, green: number, red: number]

/** Strokes on white, as of handwriting or type. `noise` is what saving with loss adds to each pixel. */
function draw(strokes: [x: number, y: number, width: number, height: number][], color: Color = [0, 0, 0], noise = 0) {
  const colors = new Uint8Array(3 * WIDTH * HEIGHT).map((_, at) => {
    const [x, y] = [Math.floor(at / 3) % WIDTH, Math.floor(at / 3 / WIDTH)]
    const isDrawn = strokes.some(
      ([left, top, width, height]) => x >= left && x < left + width && y >= top && y < top + height,
    )
    const shift = noise * (((x * 7 + y * 13) % 3) - 1)
    return Math.min(255, Math.max(0, (isDrawn ? color[at % 3] : 255) + shift))
  })
  return { width: WIDTH, height: HEIGHT, colors }
}

const THREE: Parameters<typeof draw>[0] = [
  [20, 20, 6, 2],
  [24, 20, 2, 12],
  [20, 25, 6, 2],
  [20, 30, 6, 2],
]
const EIGHT: typeof THREE = [...THREE, [20, 20, 2, 12]]
const LINE: typeof THREE = [[20, 60, 200, 3]]

test.each<{ name: string; a: PictureLook; b: PictureLook; isSame: boolean }>([
  { name: 'saved with loss', a: draw([...THREE, ...LINE]), b: draw([...THREE, ...LINE], [9, 9, 9], 25), isSame: true },
  { name: 'with fewer pixels', a: draw(LINE), b: shrink(draw(LINE), 200, 75), isSame: true },
  { name: 'another digit', a: draw([...THREE, ...LINE]), b: draw([...EIGHT, ...LINE]), isSame: false },
  { name: 'another colour', a: draw(LINE, [100, 50, 0]), b: draw(LINE, [50, 100, 0]), isSame: false },
  { name: 'other proportions', a: draw([]), b: shrink(draw([]), 120, 90), isSame: false },
])('$name: whether it is the same picture, $isSame', ({ a, b, isSame }) => {
  expect(
    matchPictures(
      new Map([
        ['a', a],
        ['b', b],
      ]),
    ).get('b'),
  ).toBe(isSame ? 'a' : 'b')
})
