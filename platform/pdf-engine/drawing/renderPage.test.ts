import type { PdfSpec } from '@tests/fixtures/makePdf'
import { openInEngine } from '@tests/fixtures/openInEngine'
import { PDFName } from 'pdf-lib'
import { expect, test } from 'vitest'

const RED = [255, 0, 0] as const
const WHITE = [255, 255, 255]
const cropBox = [40, 20, 120, 60] as const

/** A page of 80 × 40 points with an annotation that paints [10, 10, 30, 20] red. */
const annotated = (rotate: 0 | 90 | 180 | 270, entries: { Subtype: string; F?: number }): PdfSpec => ({
  pages: [{ rotate, cropBox }],
  edit(document) {
    const { context } = document
    const N = context.register(context.stream('1 0 0 rg 0 0 20 10 re f', { Subtype: 'Form', BBox: [0, 0, 20, 10] }))
    const annotation = context.register(context.obj({ ...entries, Rect: [50, 40, 70, 50], AP: { N } }))
    document.getPage(0).node.set(PDFName.of('Annots'), context.obj([annotation]))
  },
})

test.each([0, 90, 180, 270] as const)(
  'a form field lies where content would on a page turned by %i',
  async (rotate) => {
    const field = await openInEngine(annotated(rotate, { Subtype: 'Widget' }))
    const content = await openInEngine({ pages: [{ rotate, cropBox, rects: [{ box: [10, 10, 30, 20], color: RED }] }] })
    for (const rotation of [0, 90, 180, 270]) {
      const [width, height] = (rotate + rotation) % 180 ? [8, 16] : [16, 8]
      const request = { page: 0, width, height, rotation }
      expect(field.run('getPageImageData', request)).toEqual(content.run('getPageImageData', request))
    }
    expect(content.run('getColorAtPoint', 0, 12, 18)).toEqual({ color: RED })
    expect(content.run('getColorAtPoint', 0, 12, 22)).toEqual({ color: WHITE })
    expect(content.run('getColorAtPoint', 0, 12, 41)).toBeNull()
  },
)

test.each([
  { Subtype: 'Stamp', color: RED },
  { Subtype: 'FreeText', color: RED },
  { Subtype: 'FreeText', F: 2, color: WHITE },
  { Subtype: 'Square', color: WHITE },
])('a $Subtype with the flags $F leaves $color in the page image', async ({ color, ...entries }) => {
  const { run } = await openInEngine(annotated(0, entries))
  expect(run('getColorAtPoint', 0, 15, 15)).toEqual({ color })
})
