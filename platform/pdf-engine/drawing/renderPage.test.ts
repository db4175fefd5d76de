import type { PdfSpec } from '@tests/fixtures/makePdf'
import { openInEngine } from '@tests/fixtures/openInEngine'
import { openWithShippedFonts } from '@tests/fixtures/openWithShippedFonts'
import { type PDFContext, type PDFDocument, PDFHexString, PDFName, PDFString } from 'pdf-lib'
import { expect, test } from 'vitest'

const RED = [255, 0, 0] as const
const WHITE = [255, 255, 255]
const cropBox = [40, 20, 120, 60] as const

/** A page of 80 × 40 points with an annotation that paints [10, 10, 30, 20] red. */
const annotated = (
  rotate: 0 | 90 | 180 | 270,
  entries: { Subtype: string; F?: number; IRT?: Record<string, string> },
): PdfSpec => ({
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

test.each([
  { name: 'a mark that the screen shows', Subtype: 'Highlight', color: RED },
  { name: 'a hidden one', Subtype: 'Highlight', F: 2 | 4, color: WHITE },
  { name: 'one kept off the screen', Subtype: 'Widget', F: 32, color: WHITE },
  { name: 'one kept for paper', Subtype: 'Widget', F: 32 | 4, color: RED },
  { name: 'a card', Subtype: 'Popup', F: 4, color: WHITE },
  { name: 'a reply', Subtype: 'Text', F: 4, IRT: {}, color: WHITE },
])('on paper $name leaves $color', async ({ name, color, ...entries }) => {
  const { run } = await openInEngine(annotated(0, entries))
  const pixels = run('getPageImageData', { page: 0, width: 80, height: 40, rotation: 0, forPaper: true })
  expect([...pixels.subarray((15 * 80 + 15) * 4).subarray(0, 3)]).toEqual(color)
})

const PAINT_RED = '1 0 0 rg 0 0 20 10 re f'

/** A page of 20 × 10 points whose entries `describe` gives. */
const smallPage = (describe: (document: PDFDocument) => object, spec?: Partial<PdfSpec>): PdfSpec => ({
  ...spec,
  pages: [{ size: [20, 10] }],
  edit(document) {
    for (const [key, value] of Object.entries(describe(document))) {
      document.getPage(0).node.set(PDFName.of(key), document.context.obj(value))
    }
  },
})

test.each(['Screen', 'Difference'])('what is painted in the mode %s is not blended with the paper', async (BM) => {
  const { run } = await openInEngine(
    smallPage(({ context }) => ({
      Resources: { ExtGState: { Mode: { BM } } },
      Contents: context.register(context.stream(`/Mode gs ${PAINT_RED}`)),
    })),
  )
  expect([...run('getPageImageData', { page: 0, width: 2, height: 1, rotation: 0 }).subarray(0, 4)]).toEqual([
    ...RED,
    255,
  ])
})

/** A field in Helvetica without an appearance, as a program leaves it, and what `addOthers` gives. */
const filledField = (value: string, addOthers?: (context: PDFContext) => object[]) =>
  smallPage(({ context, catalog }) => {
    const entries = {
      FT: 'Tx',
      T: PDFString.of('price'),
      V: PDFHexString.fromText(value),
      DA: PDFString.of('/Helv 8 Tf 0 g'),
    }
    const Fields = [context.register(context.obj({ Subtype: 'Widget', Rect: [0, 0, 20, 10], ...entries }))]
    const DR = { Font: { Helv: { Type: 'Font', Subtype: 'Type1', BaseFont: 'Helvetica' } } }
    catalog.set(PDFName.of('AcroForm'), context.obj({ Fields, DR, NeedAppearances: true }))
    return { Annots: [...Fields, ...(addOthers?.(context) ?? [])] }
  })

async function draw(spec: PdfSpec) {
  const { run } = await openWithShippedFonts(spec)
  return run('getPageImageData', { page: 0, width: 160, height: 80, rotation: 0 })
}

const countInk = (pixels: Uint8ClampedArray) => pixels.filter((channel) => channel < 100).length

test.each(['100', '甲方', '계약', 'Да', ''])('a field without a stored appearance shows %j', async (value) => {
  expect(countInk(await draw(filledField(value))) > 0).toBe(value !== '')
})

test.each([{ isInline: false }, { isInline: true }])(
  'such a field is drawn beside a note, which stays as the file has it: %o',
  async ({ isInline }) => {
    const { run } = await openInEngine(
      filledField('100', (context) => {
        const note = context.obj({ Subtype: 'Text', Rect: [0, 0, 5, 5], F: 4 })
        return [isInline ? note : context.register(note)]
      }),
    )
    const readNote = () => Object.values(run('getPageAnnotations', 0).objects).at(-1)
    const before = readNote()
    expect(countInk(run('getPageImageData', { page: 0, width: 80, height: 40, rotation: 0 }))).toBeGreaterThan(0)
    expect(readNote()).toEqual(before)
    expect(before).toMatchObject({ Subtype: { data: 'Text' } })
  },
)

/** A page with these glyphs, by name, in a font that is not embedded. */
const lettered = (Subtype: string, BaseFont: string, glyphs: string[]) =>
  smallPage(({ context }) => {
    const Encoding = { BaseEncoding: 'WinAnsiEncoding', Differences: [65, ...glyphs] }
    const widths = { FirstChar: 65, LastChar: 67, Widths: [750, 750, 750], FontDescriptor: { Flags: 32 } }
    return {
      Resources: { Font: { Own: { Type: 'Font', Subtype, BaseFont, Encoding, ...widths } } },
      Contents: context.register(context.stream(`BT /Own 8 Tf 1 2 Td (${'ABC'.slice(0, glyphs.length)}) Tj ET`)),
    }
  })

test.each([
  { kind: 'Type1', font: 'Times-Roman', unlike: 'Helvetica' },
  { kind: 'Type1', font: 'Times-BoldItalic', unlike: 'Times-Roman' },
  { kind: 'TrueType', font: 'TimesNewRomanPSMT', unlike: 'ArialMT' },
  { kind: 'TrueType', font: 'TimesNewRomanPS-BoldMT', unlike: 'TimesNewRomanPSMT' },
  { kind: 'Type1', font: 'Helvetica', unlike: 'Helvetica-Bold' },
  { kind: 'TrueType', font: 'ArialMT', unlike: 'Arial-ItalicMT' },
  { kind: 'TrueType', font: 'Calibri', unlike: 'Times-Roman' },
])('$kind $font that is not embedded has Cyrillic and accented letters in its own face', async (row) => {
  const drawn = (...glyphs: string[]) => draw(lettered(row.kind, row.font, glyphs))
  const latin = await drawn('T', 'O', 'P')
  // the Cyrillic letters that look like these
  expect((await drawn('afii10036', 'afii10032', 'afii10034')).join() === latin.join()).toBe(true)
  expect(countInk(await drawn('ccaron'))).toBeGreaterThan(countInk(await drawn('c')))
  expect(countInk(await draw(lettered(row.kind, row.unlike, ['T', 'O', 'P'])))).not.toBe(countInk(latin))
})

test.each([
  { carrier: 'stamp', visible: false },
  { carrier: 'stamp', visible: true },
  { carrier: 'stamp under a rule', visible: false },
  { carrier: 'form object', visible: false },
  { carrier: 'form object', visible: true },
])('a $carrier follows its layer, which starts with visible: $visible', async ({ carrier, visible }) => {
  const { run } = await openInEngine(
    smallPage(({ context, catalog }) => {
      const OC = context.register(context.obj({ Type: 'OCG', Name: PDFString.of('Watermark') }))
      catalog.set(PDFName.of('OCProperties'), context.obj({ OCGs: [OC], D: { OFF: visible ? [] : [OC] } }))
      const form = (entries = {}) =>
        context.register(context.stream(PAINT_RED, { Subtype: 'Form', BBox: [0, 0, 20, 10], ...entries }))
      const membership = carrier === 'stamp' ? OC : { Type: 'OCMD', OCGs: [OC], P: 'AllOn' }
      return carrier.startsWith('stamp')
        ? {
            Annots: [
              context.register(
                context.obj({ Subtype: 'Stamp', Rect: [0, 0, 20, 10], AP: { N: form() }, OC: membership }),
              ),
            ],
          }
        : { Resources: { XObject: { Form: form({ OC }) } }, Contents: context.register(context.stream('/Form Do')) }
    }),
  )
  const [layer] = run('getDocLayers')
  const isPainted = (layers?: (typeof layer)[]) =>
    run('getPageImageData', { page: 0, width: 2, height: 1, rotation: 0, layers })[1] === 0
  expect([isPainted(), isPainted([{ ...layer, visible: !visible }]), isPainted([layer])]).toEqual([
    visible,
    !visible,
    visible,
  ])
})
