import { makePdf, type PageSpec } from '@tests/fixtures/makePdf'
import { openWithEngine } from '@tests/fixtures/openWithEngine'
import { PDFName, PDFNumber } from 'pdf-lib'
import { afterAll, expect, onTestFinished, test } from 'vitest'
import { RenderEngine } from './RenderEngine'
import { TormelDocumentProxy } from './TormelDocumentProxy'
import { TormelPageProxy } from './TormelPageProxy'
import { AnnotationType, getBoundingRect } from './viewerUtils'

const RED = [255, 0, 0, 255]

/** One word on a red ground, on a cropped page, away from every axis of symmetry. */
const marked = (rotate: PageSpec['rotate']): PageSpec => ({
  size: [400, 500],
  cropBox: [60, 30, 360, 430],
  rotate,
  texts: [{ text: 'Warranty', x: 40, y: 80 }],
  rects: [{ box: [30, 60, 110, 90], color: [255, 0, 0] }],
})

const data = await makePdf({
  pages: [marked(0), marked(90), { lines: ['Pay now. Ship later.'], cropBox: [4, 0, 595, 842] }, marked(0)],
  outline: [{ title: 'Terms', page: 0, children: [{ title: 'Payment', page: 2 }] }],
  edit(document) {
    document.getPage(3).node.set(PDFName.of('UserUnit'), PDFNumber.of(2))
    const square = { Type: 'Annot', Subtype: 'Square', Rect: [10, 700, 60, 800], C: [0, 0, 1] }
    document.getPage(2).node.addAnnot(document.context.register(document.context.obj(square)))
  },
})
const viewer = openWithEngine({ data })
afterAll(() => viewer.close())

async function getPage(pageNumber: number): Promise<TormelPageProxy> {
  const page = await (await viewer.task.promise).getPage(pageNumber)
  if (!(page instanceof TormelPageProxy)) throw new Error('The page is not backed by the engine')
  return page
}

test.each([
  { pageNumber: 1, turned: 0 },
  { pageNumber: 1, turned: 90 },
  { pageNumber: 1, turned: 180 },
  { pageNumber: 2, turned: 0 },
  { pageNumber: 2, turned: 180 },
  { pageNumber: 2, turned: 270 },
  { pageNumber: 4, turned: 90 },
])('page $pageNumber turned by $turned: image, boxes and text agree on where the word is', async (view) => {
  const { textService } = viewer
  const { viewport, colorAt } = await viewer.show(view.pageNumber, view.turned)
  const page = await getPage(view.pageNumber)
  const info = await textService.getOriginalPageInfo(view.pageNumber)
  expect(info).toMatchObject({ width: 300, height: 400 })

  const boxes = textService.convertToViewportRectangle(await page.getRangeRects(0, 8), info)
  const [left, top, right, bottom] = getBoundingRect(boxes)
  expect([colorAt(left - 4, top - 4), colorAt(right + 4, bottom + 4)]).toEqual([RED, RED])

  const inPdf = textService.convertToPdfRectangle([left - 4, top - 4, right + 4, bottom + 4], { viewport })
  expect(await textService.getTextInRect(inPdf, view.pageNumber - 1)).toBe('Warranty')

  const [x, y] = textService.convertToPDFPoint((left + right) / 2, (top + bottom) / 2, info)
  expect([x, y]).toEqual([expect.closeTo(64, -1), expect.closeTo(76, -1)])
})

test('a point finds its sentence, and the nearer side of its character', async () => {
  const page = await getPage(3)
  const [{ text, rects }] = await page.getEachCharInfo([10, 11])
  const [left, top, right, bottom] = rects[0]
  const y = (top + bottom) / 2
  expect(text).toBe('h')
  expect(await page.getNearPointExactIndexes(left + 1, y)).toEqual([10, 10])
  expect(await page.getNearPointExactIndexes(right - 1, y)).toEqual([11, 11])
  const [start, end] = await page.getExpandSentenceIndexesByPoint(left + 1, y)
  expect((await page.getRangeText(start, end - start)).trim()).toBe('Ship later.')
})

test("annotations and outline come from the engine, the rest is still the library's", async () => {
  const [page, again] = await Promise.all([getPage(3), getPage(3)])
  expect(again).toBe(page)
  expect(await page.getAnnotations()).toMatchObject([
    { annotationType: AnnotationType.Square, pageNumber: 3, rect: [6, 142, 56, 42], color: [0, 0, 255] },
  ])
  expect((await page.getTextContent()).items).toMatchObject([{ str: 'Pay now. Ship later.' }])
  expect(page.cleanup()).toBe(true)

  const document = await viewer.task.promise
  const outline = document instanceof TormelDocumentProxy && (await document.getPdfiumOutline())
  expect(outline).toMatchObject([{ title: 'Terms', children: [{ title: 'Payment', page: 2 }] }])
})

test('the library draws alone when it is chosen', async () => {
  const alone = openWithEngine({ data, options: { renderEngine: RenderEngine.PDFJS } })
  onTestFinished(() => alone.close())
  const { page, colorAt } = await alone.show(1)
  expect(page).not.toBeInstanceOf(TormelPageProxy)
  expect(colorAt(64, 124)).toEqual(RED)
})

test('the library heeds no colour profile inside a JPEG', async () => {
  const picture = new OffscreenCanvas(100, 100)
  const context = picture.getContext('2d', { colorSpace: 'display-p3' })
  if (context) context.fillStyle = 'color(display-p3 0.8 0.2 0.2)'
  context?.fillRect(0, 0, 100, 100)
  const jpeg = await (await picture.convertToBlob({ type: 'image/jpeg', quality: 1 })).arrayBuffer()
  const withPicture = await makePdf({
    pages: [{ size: [100, 100] }],
    edit(document) {
      const { context } = document
      const format = { ColorSpace: 'DeviceRGB', BitsPerComponent: 8, Filter: 'DCTDecode' }
      const image = { Type: 'XObject', Subtype: 'Image', Width: 100, Height: 100, ...format }
      const { node } = document.getPage(0)
      node.setXObject(PDFName.of('Photo'), context.register(context.stream(new Uint8Array(jpeg), image)))
      node.addContentStream(context.register(context.stream('100 0 0 100 0 0 cm /Photo Do')))
    },
  })
  const alone = openWithEngine({ data: withPicture, options: { renderEngine: RenderEngine.PDFJS } })
  onTestFinished(() => alone.close())
  const { colorAt } = await alone.show(1)
  expect(colorAt(100, 100)).toEqual([204, 51, 51, 255].map((value) => expect.closeTo(value, -1)))
})

test('requests to a closed document fail instead of waiting', async () => {
  const closed = openWithEngine({ data })
  const waiting = closed.textService.getCountChars(0).catch(String)
  await closed.close()
  expect(await waiting).toMatch('The document is closed')
  await expect(closed.textService.getCountChars(0)).rejects.toThrow('The document is closed')
})
