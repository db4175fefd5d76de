/*
 * Runs commands by name against PDFs that each test describes, and checks what comes back from the
 * engine. Every test opens its own document through openInEngine. Some feed one command's result
 * into another, such as saving a file and reopening it, so that writing and reading are checked
 * together.
 */
import type { PageSpec } from '@tests/fixtures/makePdf'
import { openInEngine, pageText } from '@tests/fixtures/openInEngine'
import { PDFHexString, PDFName } from 'pdf-lib'
import { expect, test } from 'vitest'

test.each<PageSpec & { view: number[]; shown: number[] }>([
  { size: [595.28, 841.89], view: [0, 0, 595.28, 841.89], shown: [1785, 2523] },
  { size: [300, 400], rotate: 90, view: [0, 0, 300, 400], shown: [1200, 900] },
  { size: [300, 400], rotate: 180, cropBox: [20, 30, 220, 330], view: [0, 0, 200, 300], shown: [600, 900] },
])('geometry of a page of $size turned by $rotate', async ({ view, shown, ...page }) => {
  const { run } = await openInEngine({ pages: [page] })
  const rotate = page.rotate ?? 0
  expect(run('getPageInfo')).toEqual({ rotate, ref: null, userUnit: 1, view: view.map((edge) => expect.closeTo(edge)) })
  expect(run('getPageRotation', 0)).toBe(rotate)
  expect(run('getPageSize', 0, 3)).toEqual(shown)
})

test('a page that does not exist has no size and fails what needs it', async () => {
  const { run } = await openInEngine({ pages: ['A'] })
  const image = { page: 5, width: 10, height: 10, rotation: 0 }
  // The fallback of -1 for each side, times the scale of 3.
  expect(run('getPageSize', 5, 3)).toEqual([-3, -3])
  // An empty layer list is still truthy, so the second call takes the layered drawing path, which
  // must fail in the same way.
  for (const command of [
    () => run('getPageImageData', image),
    () => run('getPageImageData', { ...image, layers: [] }),
    () => run('isScannedPage', 5),
    () => run('getTextInRect', 5, [0, 9, 9, 0]),
  ]) {
    expect(command).toThrow('page is not found at index 5')
  }
})

test("reads the document's information, its page mode and its page labels", async () => {
  const { run } = await openInEngine({
    pages: ['A', 'B'],
    title: '采购合同',
    author: 'Ann',
    edit({ catalog, context }) {
      catalog.set(PDFName.of('PageMode'), PDFName.of('UseOutlines'))
      // The label range that starts at page 1 has an empty entry, so that page gives an empty
      // text.
      catalog.set(PDFName.of('PageLabels'), context.obj({ Nums: [0, { P: PDFHexString.fromText('封面') }, 1, {}] }))
    },
  })
  expect(run('getMetadata')).toMatchObject({
    Title: '采购合同',
    Author: 'Ann',
    Subject: '',
    CreationDate: 'D:20240102030405Z',
    Trapped: { name: '' },
    IsLinearized: false,
    IsSignaturesPresent: false,
    IsXFAPresent: false,
    PDFFormatVersion: '1.7',
  })
  expect(run('getPageMode')).toBe('UseOutlines')
  expect(run('getPageLabels')).toEqual(['封面', ''])
})

test('bookmarks that were set come back from the saved file', async () => {
  const { run } = await openInEngine({ pages: ['A', 'B'] })
  expect(run('getDocBookmarks')).toEqual([])
  const outline = [{ title: '第一章', page: 0, children: [{ title: 'Terms', page: 1, children: [] }] }]
  // Nested bookmarks count too: one at the top and its child make 2.
  expect(run('setDocBookmarks', JSON.stringify(outline))).toBe(2)

  const saved = await openInEngine(run('saveDocument'))
  expect(pageText(saved.document, 1)).toBe('B\n')
  // The tree comes back flat: parent and children hold indexes of other records, and -1 marks a
  // top entry.
  expect(saved.run('getDocBookmarks')).toMatchObject([
    { index: 0, parent: -1, page: 0, children: [1], title: '第一章' },
    { index: 1, parent: 0, page: 1, children: [], title: 'Terms' },
  ])
})

test('annotations of one document can be set on another', async () => {
  const { run } = await openInEngine({
    pages: ['A'],
    edit(document) {
      const square = document.context.obj({ Type: 'Annot', Subtype: 'Square', Rect: [10, 20, 30, 40] })
      document.getPage(0).node.addAnnot(document.context.register(square))
    },
  })
  const plain = await openInEngine({ pages: ['A'] })
  expect(plain.run('setDocAnnotations', JSON.stringify(run('getDocAnnotations')))).toBe(true)
  expect(Object.values(plain.run('getPageAnnotations', 0).objects)).toContainEqual(
    expect.objectContaining({ Subtype: { _type: 4, data: 'Square' } }),
  )
})

const RED = [255, 0, 0, 255]
const WHITE = [255, 255, 255, 255]

// The four pixels run row by row from the top left, each covering a 50 by 50 quarter of the page.
// A clockwise turn by 90 degrees moves the red quarter to the top right, index 1; 270 degrees
// moves it to the bottom left, index 2.
test.each([
  { name: 'upright', rotation: 0, pixels: [RED, WHITE, WHITE, WHITE] },
  { name: 'turned by 90 degrees', rotation: 90, pixels: [WHITE, RED, WHITE, WHITE] },
  { name: 'turned by 270 degrees, its layer on', rotation: 270, visible: true, pixels: [WHITE, WHITE, RED, WHITE] },
  { name: 'with its layer off', rotation: 0, visible: false, pixels: [WHITE, WHITE, WHITE, WHITE] },
])('draws a red top left quarter $name', async ({ rotation, visible, pixels }) => {
  const { run } = await openInEngine({
    pages: [{ size: [100, 100], rects: [{ box: [0, 0, 50, 50], color: [255, 0, 0], layer: 'Marks' }] }],
    layers: [{ name: 'Marks', visible: true }],
  })
  // Without layers the command uses drawPage; with them, drawPageWithLayers gets the visibility
  // that is set here.
  const layers = visible === undefined ? undefined : run('getDocLayers').map((layer) => ({ ...layer, visible }))
  const image = run('getPageImageData', { page: 0, width: 2, height: 2, rotation, layers })
  // Another call reuses the image's block in the module.
  expect(run('getColorAtPoint', 0, 10, 10)).toEqual({ color: [255, 0, 0] })
  expect([...image]).toEqual(pixels.flat())
})
