import { makePdf, type PdfSpec } from '@tests/fixtures/makePdf'
import { openInEngine } from '@tests/fixtures/openInEngine'
import { decodePDFRawStream, PDFDict, PDFDocument, PDFName, PDFRawStream, PDFString } from 'pdf-lib'
import { expect, test } from 'vitest'
import type { PdfDictionary } from '../objects/PdfValue'
import { pdfArray, pdfDictionary, pdfName, pdfNumber, pdfNumbers, pdfReference, pdfString } from '../objects/PdfValue'

function mapOf(annotations: Record<string, PdfDictionary>, page = 0) {
  const keys = Object.keys(annotations)
  const [tables, Annots] = [true, false].map((isTable) => keys.filter((key) => key.startsWith('qel_') === isTable))
  return {
    [`page_${page}`]: { Type: 'Page', page, pageId: `page_${page}`, Annots, qel_annots: tables },
    ...annotations,
  }
}

const annotation = (subtype: string, entries: PdfDictionary = {}): PdfDictionary => ({
  Subtype: pdfName(subtype),
  ...entries,
})
const Rect = pdfNumbers([10, 20, 110, 70])
const QUAD = [10, 70, 110, 70, 10, 50, 110, 50]

async function setAndSave(source: PdfSpec | Uint8Array, objects: object) {
  const { run } = await openInEngine(source)
  expect(run('setDocAnnotations', JSON.stringify({ objects }))).toBe(true)
  return run('saveDocument')
}

async function storedAnnotations(bytes: Uint8Array) {
  const document = await PDFDocument.load(bytes)
  const refs = document.getPage(0).node.Annots()?.asArray() ?? []
  return refs.map((ref) => document.context.lookup(ref, PDFDict))
}

test('every kind that the viewer makes comes back from the saved file, on a cropped page too', async () => {
  const made = {
    ann_square: annotation('Square', {
      Rect,
      F: pdfNumber(4),
      T: pdfString('张三'),
      M: pdfString('D:20240102030405Z'),
      C: pdfNumbers([72 / 255, 145 / 255, 243 / 255]),
      BS: pdfDictionary({ W: pdfNumber(2), D: pdfNumbers([3, 1]), S: pdfName('D') }),
      Popup: pdfReference('ann_popup'),
    }),
    ann_popup: annotation('Popup', { Rect, Parent: pdfReference('ann_square') }),
    ann_reply: annotation('Text', {
      Contents: pdfString('同意 👍'),
      Name: pdfName('Help'),
      IRT: pdfReference('ann_square'),
      RT: pdfName('R'),
    }),
    ann_mark: annotation('Highlight', { QuadPoints: pdfNumbers([...QUAD, ...QUAD.map((value) => value + 5)]) }),
    ann_line: annotation('Line', {
      L: pdfNumbers([10, 20, 110, 70]),
      LE: pdfArray([pdfName('Circle'), pdfName('OpenArrow')]),
    }),
    ann_polygon: annotation('Polygon', { Vertices: pdfNumbers([10, 20, 110, 20, 60, 70]) }),
    ann_ink: annotation('Ink', { InkList: pdfArray([pdfNumbers([10, 20, 30, 40]), pdfNumbers([50, 60, 70, 80])]) }),
    qel_table: annotation('Table', { Rect }),
  }
  const cropped: PdfSpec = { pages: [{ cropBox: [50, 0, 500, 800] }] }
  const saved = await setAndSave(cropped, mapOf({ ...made, ann_selection: annotation('SelectText', { Rect }) }))

  const { run } = await openInEngine(saved)
  expect(run('getPageAnnotations', 0).objects).toMatchObject(mapOf(made))
  const [square] = await storedAnnotations(saved)
  expect(String(square.get(PDFName.of('Rect')))).toBe('[ 60 20 160 70 ]')
  expect(square.has(PDFName.of('AP'))).toBe(true)
})

test("setting removes only the viewer's kinds, and what stays keeps entries that the viewer does not know", async () => {
  const source = await makePdf({
    pages: ['Text'],
    edit(document) {
      const { context } = document
      const add = (Subtype: string, more = {}) =>
        context.register(context.obj({ Type: 'Annot', Subtype, Rect: [0, 0, 9, 9], ...more }))
      const circle = add('Circle')
      const others = [
        add('Popup', { Parent: circle }),
        add('Square'),
        add('Link', { NM: PDFString.of('ann_link'), Dest: [document.getPage(0).ref, 'Fit'] }),
        add('Highlight', { NM: PDFString.of('ann_mark'), QuadPoints: [...QUAD, ...QUAD] }),
      ]
      document.getPage(0).node.set(PDFName.of('Annots'), context.obj([circle, ...others]))
    },
  })
  const kept = {
    ann_link: annotation('Link', { Rect }),
    ann_mark: annotation('Highlight', { Rect, QuadPoints: pdfNumbers(QUAD) }),
  }
  const stored = await storedAnnotations(await setAndSave(source, mapOf(kept)))

  const entries = (key: string) => stored.map((each) => each.get(PDFName.of(key))?.toString())
  expect(entries('Subtype')).toEqual(['/Circle', '/Popup', '/Link', '/Highlight'])
  expect(entries('Dest')[2]).toContain('/Fit')
  expect(entries('QuadPoints')[3]).toBe(`[ ${QUAD.join(' ')} ]`)
  expect(entries('Rect')[3]).toBe('[ 10 50 110 70 ]')
})

test('arrows in every direction have their heads, and no number has an exponent, which other programs cannot read', async () => {
  const arrow = (...points: number[]) =>
    annotation('Line', {
      Rect,
      L: pdfNumbers(points),
      LE: pdfArray([pdfName('None'), pdfName('OpenArrow')]),
      BS: pdfDictionary({ W: pdfNumber(2) }),
    })
  const made = {
    ann_left: arrow(110, 20, 10, 20),
    ann_up: arrow(10, 20, 10, 70),
    ann_down: arrow(10, 70, 10, 20),
    ann_at_edge: annotation('Highlight', { QuadPoints: pdfNumbers([0, 9, 9, 9, 0, 1e-13, 9, 1e-13]) }),
    ann_narrow: annotation('Square', {
      Rect: pdfNumbers([14.7, 20, 17.7, 70]),
      BS: pdfDictionary({ W: pdfNumber(3) }),
    }),
  }
  const { context } = await PDFDocument.load(await setAndSave({ pages: [{}] }, mapOf(made)))
  const contents = context
    .enumerateIndirectObjects()
    .flatMap(([, object]) => (object instanceof PDFRawStream ? decodePDFRawStream(object).decode() : []))
    .map((bytes) => new TextDecoder().decode(bytes))
  expect(contents.flatMap((content) => content.match(/q (\S+ ){6}cm 1 w/g) ?? [])).toEqual([
    'q -2 0 0 -2 10 20 cm 1 w',
    'q 0 2 -2 0 10 70 cm 1 w',
    'q 0 -2 2 0 10 20 cm 1 w',
  ])
  expect(contents.filter((content) => /\de[-+]/.test(content))).toEqual([])
})

test.each([
  { name: 'no JSON', json: '{' },
  { name: 'a page that does not exist', json: JSON.stringify({ objects: mapOf({}, 5) }) },
  { name: 'a key without its dictionary', json: JSON.stringify({ objects: mapOf({ ann_lost: {} }) }) },
])('$name is refused and deletes nothing', async ({ json }) => {
  const { run } = await openInEngine(
    await setAndSave({ pages: [''] }, mapOf({ ann_a: annotation('Square', { Rect }) })),
  )
  expect(run('setDocAnnotations', json)).toBe(false)
  expect(run('getDocAnnotations').objects).toHaveProperty('ann_a')
})
