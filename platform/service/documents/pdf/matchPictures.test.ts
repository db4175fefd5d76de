import type { Box } from '@platform/pdf-engine/layout/PageLayout'
import { toLook } from '@platform/pdf-engine/layout/whole-page/PictureLook'
import { type Pixels, resize } from '@platform/pdf-engine/layout/whole-page/Pixels'
import { expect, test } from 'vitest'
import { findPrinted, type ShownPicture, toPrinted } from './matchPictures'

const [WIDTH, HEIGHT] = [240, 90]
type Color = [blue: number, green: number, red: number]
type Strokes = [x: number, y: number, width: number, height: number][]

/** Strokes on white, as of handwriting or type. `noise` is what saving with loss adds to each pixel. */
function draw(strokes: Strokes, color: Color = [0, 0, 0], noise = 0): Pixels {
  const values = new Uint8Array(3 * WIDTH * HEIGHT).map((_, at) => {
    const [x, y] = [Math.floor(at / 3) % WIDTH, Math.floor(at / 3 / WIDTH)]
    const isDrawn = strokes.some(
      ([left, top, width, height]) => x >= left && x < left + width && y >= top && y < top + height,
    )
    const shift = noise * (((x * 7 + y * 13) % 3) - 1)
    return Math.min(255, Math.max(0, (isDrawn ? color[at % 3] : 255) + shift))
  })
  return { width: WIDTH, height: HEIGHT, values }
}

/** A figure of 12 pixels. */
const THREE: Strokes = [
  [20, 20, 6, 2],
  [24, 20, 2, 12],
  [20, 25, 6, 2],
  [20, 30, 6, 2],
]
const EIGHT: Strokes = [...THREE, [20, 20, 2, 12]]
const LINE: Strokes = [[20, 60, 200, 3]]
const PRICE = draw([...THREE, ...LINE])
const OTHER_PRICE = draw([...EIGHT, ...LINE])
const [BLUE, GREEN]: Color[] = [
  [200, 60, 20],
  [60, 150, 20],
]

const WHOLE: Box = [0, 0, 1, 1]
/** What is cut off at its top, where nothing stands, and at its foot, with the line. */
const [WITHOUT_EDGE, WITHOUT_LINE]: Box[] = [
  [0, 0.1, 1, 1],
  [0, 0, 1, 0.5],
]
const cut = (pixels: Pixels, [left, top, right, bottom]: Box) =>
  resize(pixels, WIDTH * (right - left), HEIGHT * (bottom - top), [
    left * WIDTH,
    top * HEIGHT,
    right * WIDTH,
    bottom * HEIGHT,
  ])
const fade = ({ values, ...size }: Pixels) => ({ ...size, values: values.map((value) => 178 + 0.3 * value) })

interface Case extends Partial<ShownPicture> {
  name: string
  /** The picture in the print, and what is seen of it there. */
  print: Pixels
  part?: Box
  /** What would be seen on a larger page. */
  meant?: Box
  isSame: boolean
}

test.each<Case>([
  { name: 'saved with loss', print: draw([...THREE, ...LINE], [9, 9, 9], 25), isSame: true },
  { name: 'with fewer pixels', print: resize(PRICE, 180, 68), isSame: true },
  {
    name: 'with half of them, corner on corner',
    print: resize(PRICE, 120, 45, [-0.5, -0.5, 239.5, 89.5]),
    isSame: true,
  },
  { name: 'another digit', print: OTHER_PRICE, isSame: false },
  { name: 'another digit, with fewer pixels', print: resize(OTHER_PRICE, 180, 68), isSame: false },
  { name: 'another colour', pixels: draw(LINE, BLUE), print: draw(LINE, GREEN), isSame: false },
  { name: 'other proportions', pixels: draw([]), print: resize(draw([]), 120, 90), isSame: false },

  { name: 'cropped, with the rest hidden', shown: WITHOUT_LINE, print: PRICE, part: WITHOUT_LINE, isSame: true },
  { name: 'cropped, without the rest', shown: WITHOUT_LINE, print: cut(PRICE, WITHOUT_LINE), isSame: true },
  { name: 'cropped, but printed whole', shown: WITHOUT_LINE, print: PRICE, isSame: false },
  { name: 'whole, but printed in part', print: PRICE, part: WITHOUT_LINE, isSame: false },
  { name: 'reaching over the edge of the page', print: PRICE, part: WITHOUT_LINE, meant: WHOLE, isSame: true },
  { name: 'without its blank edge', print: PRICE, part: WITHOUT_EDGE, isSame: true },
  { name: 'cropped, with another digit', shown: WITHOUT_LINE, print: OTHER_PRICE, part: WITHOUT_LINE, isSame: false },

  { name: 'paler, as the document says', recoloring: 'faded', print: fade(PRICE), isSame: true },
  { name: 'paler by itself', print: fade(PRICE), isSame: false },
  { name: 'paler, with another digit', recoloring: 'faded', print: fade(OTHER_PRICE), isSame: false },
  { name: 'so pale that it is gone', recoloring: 'faded', print: draw([]), isSame: false },
  {
    name: 'paler and in another colour',
    recoloring: 'faded',
    pixels: draw(LINE, BLUE),
    print: fade(draw(LINE, GREEN)),
    isSame: false,
  },
  {
    name: 'in the colour that the document gives it',
    recoloring: 'tinted',
    print: draw([...THREE, ...LINE], BLUE),
    isSame: true,
  },
  { name: 'tinted, with another digit', recoloring: 'tinted', print: draw([...EIGHT, ...LINE], BLUE), isSame: false },
])('$name: whether it is the same picture, $isSame', ({ print, part = WHOLE, meant, isSame, name, ...picture }) => {
  const found = findPrinted({ pixels: PRICE, shown: WHOLE, ...picture }, [
    toPrinted('printed', toLook(print, part, meant)),
  ])
  expect([...found.keys()]).toEqual(isSame ? ['printed'] : [])
})

test('of prints that look alike but for a digit only the same are found, whatever their size', () => {
  const prints = {
    other: OTHER_PRICE,
    small: resize(PRICE, 180, 68),
    otherSmall: resize(OTHER_PRICE, 180, 68),
    same: PRICE,
  }
  const found = findPrinted(
    { pixels: PRICE, shown: WHOLE },
    Object.entries(prints).map(([name, print]) => toPrinted(name, toLook(print, WHOLE))),
  )
  expect([...found.keys()]).toEqual(['small', 'same'])
  expect(found.get('same')).toBe(0)
})
