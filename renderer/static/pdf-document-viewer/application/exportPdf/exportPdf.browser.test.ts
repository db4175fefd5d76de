import { recordOf, threadOf } from '@tests/fixtures/annotationRecords'
import { makePdf, type PdfSpec } from '@tests/fixtures/makePdf'
import { openViewer, showPage } from '@tests/fixtures/openViewer'
import type { AnnotationData } from '@viewer/core/annotationRecords'
import { TormelTransport } from '@viewer/core/TormelTransport'
import type { Rect } from '@viewer/core/viewerUtils'
import {
  decodePDFRawStream,
  PDFArray,
  PDFDict,
  PDFDocument,
  PDFHexString,
  PDFName,
  PDFNumber,
  PDFRawStream,
  PDFStream,
  PDFString,
} from 'pdf-lib'
import { afterEach, expect, test, vi } from 'vitest'

afterEach(() => vi.restoreAllMocks())

const BOX: Rect = [100, 100, 200, 160]
const said = (str: string) => ({ contentsObj: { str, dir: 'ltr' } })

/** Twelve pages, the last one lower than the rest. The first and the last have a seal and a link. */
const SEALED: PdfSpec = {
  pages: [...Array(11).fill('page'), { size: [595, 400] }],
  edit(document) {
    const { context } = document
    for (const index of [0, 11]) {
      const picture = context.register(context.stream('1 0 0 rg 0 0 9 9 re f', { Subtype: 'Form', BBox: [0, 0, 9, 9] }))
      const entries = [
        { Subtype: 'Stamp', Rect: [300, 300, 360, 360], AP: { N: picture } },
        { Subtype: 'Link', Rect: [10, 10, 90, 30], A: { S: 'URI', URI: PDFString.of('https://example.com/') } },
      ]
      for (const entry of entries) document.getPage(index).node.addAnnot(context.register(context.obj(entry)))
    }
  },
}

/** Runs an export and gives the file that it offers. */
async function download(run: () => Promise<void>) {
  const createAddress = vi.spyOn(URL, 'createObjectURL')
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  await run()
  const [blob, link] = [createAddress.mock.lastCall?.[0], click.mock.contexts.at(-1)]
  if (!(blob instanceof Blob && link instanceof HTMLAnchorElement)) throw new Error('Nothing was offered')
  return { name: link.download, bytes: new Uint8Array(await blob.arrayBuffer()) }
}

/** One line for each annotation of a page, read without the engine: kind, comment, and what it has or refers to. */
async function listAnnotations(bytes: Uint8Array, pageIndex: number) {
  const annotations = (await PDFDocument.load(bytes)).getPage(pageIndex).node.Annots()
  const entry = (dictionary: PDFDict, key: string) => dictionary.lookup(PDFName.of(key))
  const label = (dictionary: PDFDict) => {
    const contents = entry(dictionary, 'Contents')
    const comment = contents instanceof PDFString || contents instanceof PDFHexString ? contents.decodeText() : ''
    return `${String(entry(dictionary, 'Subtype')).slice(1)} ${comment}`.trim()
  }
  return Array.from({ length: annotations?.size() ?? 0 }, (_, index) => {
    const dictionary = annotations?.lookup(index, PDFDict)
    if (!dictionary) return ''
    const links = ['Parent', 'IRT'].flatMap((key) => {
      const target = entry(dictionary, key)
      return target instanceof PDFDict ? `of ${label(target)}` : []
    })
    const isIntact = label(dictionary) === 'Stamp' ? entry(dictionary, 'AP') : entry(dictionary, 'A')
    return [label(dictionary), ...links, ...(isIntact ? ['intact'] : [])].join(' ')
  }).sort()
}

test('the file’s seals and links survive, on pages that were seen and on others, and marks of the host stay out', async () => {
  const app = await openViewer(SEALED)
  app.registerAnnotation(5, { customType: 'mark' })
  app.insertAnnotation([
    recordOf('Square', BOX, { customType: 'mark' }),
    recordOf('Square', BOX, { id: 'page-note', pageNumber: 12, ...said('价格') }),
  ])
  const { name, bytes } = await download(() => app.exportPdfFile())
  expect(name).toBe('test.pdf')
  expect(await listAnnotations(bytes, 0)).toEqual(['Link intact', 'Stamp intact'])
  expect(await listAnnotations(bytes, 11)).toEqual(['Link intact', 'Square 价格', 'Stamp intact'])

  // Measured from the top of its own page, whose size the viewer had not asked for yet.
  const square = (await PDFDocument.load(bytes)).getPage(11).node.Annots()?.lookup(2, PDFDict)
  expect(square?.lookup(PDFName.of('Rect'), PDFArray).asRectangle()).toEqual({ x: 100, y: 240, width: 100, height: 60 })
  await showPage(app, 12)
  expect(app.getAnnotationByPage(12)).toHaveLength(3)
})

test('the marks are in the file also when the host opens the next document at once', async () => {
  const app = await openViewer(SEALED)
  app.insertAnnotation([recordOf('Square', BOX, { pageNumber: 12, ...said('价格') })])
  const data = await makePdf({ pages: ['next'] })
  const { bytes } = await download(async () => void (await Promise.all([app.exportPdfFile(), app.open({ data })])))
  expect(await listAnnotations(bytes, 11)).toEqual(['Link intact', 'Square 价格', 'Stamp intact'])
})

test('the file’s annotations keep their own look through a new comment, until they are moved', async () => {
  const app = await openViewer({
    pages: [{ cropBox: [20.3, 10, 500, 700.7] }],
    edit(document) {
      const { context } = document
      const look = { N: context.register(context.stream('0 0 9 9 re f', { Subtype: 'Form', BBox: [0, 0, 9, 9] })) }
      const entries = [
        { Subtype: 'Ink', InkList: [[101.1, 502.2, 150.3, 540.4]], C: [0.1, 0.2, 0.3], BS: { W: 1.5 } },
        { Subtype: 'Square', IC: [0, 0, 0] },
      ]
      for (const entry of entries) {
        const annotation = context.obj({ ...entry, Rect: [100.1, 500.2, 200.3, 560.4], AP: look })
        document.getPage(0).node.addAnnot(context.register(annotation))
      }
    },
  })
  const exportLooks = async () => {
    const file = await PDFDocument.load((await download(() => app.exportPdfFile())).bytes)
    return file
      .getPage(0)
      .node.Annots()
      ?.asArray()
      .map((ref) => {
        const annotation = file.context.lookup(ref, PDFDict)
        const look = annotation.lookup(PDFName.of('AP'), PDFDict).lookup(PDFName.of('N'), PDFStream)
        const isOwn = look.dict.lookup(PDFName.of('BBox'), PDFArray).asRectangle().width === 9
        return `${isOwn ? 'own look' : 'new look'}, ${annotation.has(PDFName.of('C')) ? 'stroked' : 'not stroked'}`
      })
  }
  const [ink, square] = app.filterAnnotation()
  app.updateAnnotations([{ ...ink.data, ...said('signed') }])
  expect(await exportLooks()).toEqual(['own look, stroked', 'own look, not stroked'])
  square.move(10, 0)
  square.moveEnd([0, 0])
  expect(await exportLooks()).toEqual(['own look, stroked', 'new look, not stroked'])
})

test('an export leaves the dates of the file’s marks as they are, also where there are none', async () => {
  const dates = [
    {},
    { CreationDate: 'D:20200102030405Z' },
    { M: 'yesterday', CreationDate: 'long ago' },
    { M: 'D:20210102030405Z', CreationDate: 'D:20200102030405Z' },
  ]
  const app = await openViewer({
    pages: ['page'],
    edit(document) {
      for (const each of dates) {
        const texts = Object.entries(each).map(([key, text]) => [key, PDFString.of(text)])
        const entries = { Type: 'Annot', Subtype: 'Square', Rect: BOX, ...Object.fromEntries(texts) }
        document.getPage(0).node.addAnnot(document.context.register(document.context.obj(entries)))
      }
    },
  })
  const { bytes } = await download(() => app.exportPdfFile())
  const annotations = (await PDFDocument.load(bytes)).getPage(0).node.Annots()
  const exported = dates.map((_, index) => {
    const texts = ['M', 'CreationDate'].map((key) => [
      key,
      annotations?.lookup(index, PDFDict).lookupMaybe(PDFName.of(key), PDFString)?.asString(),
    ])
    return Object.fromEntries(texts.filter(([, text]) => text !== undefined))
  })
  expect(exported).toEqual(dates)
})

/** The content stream and the opacity of each annotation of the first page. */
async function readLooks(bytes: Uint8Array) {
  const annotations = (await PDFDocument.load(bytes)).getPage(0).node.Annots()
  return Array.from({ length: annotations?.size() ?? 0 }, (_, index) => {
    const dictionary = annotations?.lookup(index, PDFDict)
    const stream = dictionary?.lookupMaybe(PDFName.of('AP'), PDFDict)?.lookup(PDFName.of('N'))
    return {
      content:
        stream instanceof PDFRawStream ? new TextDecoder().decode(decodePDFRawStream(stream).decode()) : undefined,
      resources: stream instanceof PDFRawStream ? String(stream.dict.lookup(PDFName.of('Resources'))) : '',
      opacity: dictionary?.lookupMaybe(PDFName.of('CA'), PDFNumber)?.asNumber(),
      rect: dictionary?.lookup(PDFName.of('Rect'), PDFArray).asRectangle(),
    }
  })
}

test('other programs get the look that the viewer shows, at its place on a cropped page', async () => {
  const app = await openViewer({ pages: [{ cropBox: [50, 100, 450, 700] }] })
  const [frame, , reply] = threadOf(recordOf('Highlight', BOX, { subj: 'Rect', color: [0, 0, 255, 0.5] }), '问', '答')
  const grid: Partial<AnnotationData> = {
    hLines: [30],
    vLines: [40],
    spanCellData: [
      [
        [0, 0],
        [0, 1],
      ],
    ],
  }
  app.insertAnnotation([frame, reply, recordOf('Square', BOX, { subj: 'Highlight' }), recordOf('Table', BOX, grid)])
  app.insertAnnotation([recordOf('Highlight', BOX, { subj: 'Rect' })])
  const { bytes } = await download(() => app.exportPdfFile())

  const looks = await readLooks(bytes)
  expect(looks[0]).toMatchObject({ rect: { x: 150, y: 540, width: 100, height: 60 }, opacity: expect.closeTo(0.5) })
  expect(looks.map(({ content }) => content)).toEqual([
    'q /GS gs 1 0 0 1 50 0 cm 0 0 1 RG 0.5 w 100.25 540.25 99.5 59.5 re S Q',
    'q Q',
    expect.stringMatching(/ rg.* re\s+f/s),
    expect.stringMatching(/^q 1 .* re S Q$/),
    expect.stringContaining('re 100 570 m 140 570 l 140 570 m 200 570 l 140 570 m 140 540 l S'),
  ])
  // without a graphics state, some programs paint an opaque frame as a bar over its text
  expect(looks[3]).toMatchObject({ resources: expect.stringContaining('/ExtGState'), opacity: undefined })
  expect([looks[0].resources, looks[2].resources]).toEqual([
    expect.stringContaining('/GS'),
    expect.stringContaining('/Multiply'),
  ])
})

test('neither a record beyond the last page, nor its removal, nor an ink without strokes stops an export', async () => {
  const app = await openViewer({
    pages: ['page'],
    edit: (document) =>
      document.getPage(0).node.addAnnot(document.context.register(document.context.obj({ Subtype: 'Ink', Rect: BOX }))),
  })
  const stray = recordOf('Square', BOX, { pageNumber: 9 })
  app.insertAnnotation([stray, recordOf('Square', BOX)])
  expect(app.getAnnotations().map(({ subtype }) => subtype)).toEqual(['Ink', 'Square'])
  const exported = async () => listAnnotations((await download(() => app.exportPdfFile())).bytes, 0)
  expect(await exported()).toEqual(['Ink', 'Square'])
  app.removeAnnotationById(stray.id)
  expect(await exported()).toEqual(['Ink', 'Square'])
})

test('a level arrow has room in the file for its stroke and its head', async () => {
  const app = await openViewer()
  app.insertAnnotation([recordOf('Line', [100, 40, 200, 40], { lineEndpoints: ['None', 'OpenArrow'] })])
  const { bytes } = await download(() => app.exportPdfFile())
  const line = (await PDFDocument.load(bytes)).getPage(0).node.Annots()?.lookup(0, PDFDict)
  expect(line?.lookup(PDFName.of('Rect'), PDFArray).asRectangle()).toEqual({ x: 94, y: 494, width: 112, height: 12 })
})

test('what a filter leaves out is back in the next export, and what the user deleted is not', async () => {
  const app = await openViewer(SEALED)
  const exportPage = async (options = {}) =>
    listAnnotations((await download(() => app.exportPdfFile(options))).bytes, 0)
  expect(await exportPage({ filter: () => ({}) })).toEqual([])
  expect(await exportPage()).toEqual(['Link intact', 'Stamp intact'])
  app.removeAllAnnotation()
  expect(await exportPage()).toEqual([])
})

test('what a user deleted in an earlier session stays away from its page and out of the file', async () => {
  const earlier = await openViewer(SEALED)
  await showPage(earlier, 12)
  const [link] = earlier.annotationManager.getByPage(12).filter(({ data }) => data.subtype === 'Link')

  const app = await openViewer(SEALED)
  app.removeAnnotationById(link.data.id)
  const { bytes } = await download(() => app.exportPdfFile())
  expect(await listAnnotations(bytes, 0)).toEqual(['Link intact', 'Stamp intact'])
  expect(await listAnnotations(bytes, 11)).toEqual(['Stamp intact'])
  await showPage(app, 12)
  expect(app.getAnnotationByPage(12)).toHaveLength(1)
})

test('a comment that is deleted before its page was drawn takes its thread out of the file, a reply only itself', async () => {
  const commented: PdfSpec = {
    pages: Array(12).fill('page'),
    edit(document) {
      const { context } = document
      const add = (entries: object) => {
        const annotation = context.register(context.obj({ Type: 'Annot', Rect: BOX, ...entries }))
        document.getPage(11).node.addAnnot(annotation)
        return annotation
      }
      const addWithPopup = (entries: object) => {
        const Parent = add(entries)
        add({ Subtype: 'Popup', Parent })
        return Parent
      }
      const comment = addWithPopup({ Subtype: 'Square', Contents: PDFString.of('price') })
      const reply = addWithPopup({ Subtype: 'Text', Contents: PDFString.of('too high'), IRT: comment })
      addWithPopup({ Subtype: 'Text', Contents: PDFString.of('agreed'), IRT: reply })
      add({ Subtype: 'Text', Contents: PDFString.of('rejected'), IRT: reply, F: 30 })
      const grouped = add({ Subtype: 'Line', IRT: comment, RT: 'Group' })
      add({ Subtype: 'Text', Contents: PDFString.of('by when?'), IRT: grouped })
      addWithPopup({ Subtype: 'Circle' })
    },
  }
  const earlier = await openViewer(commented)
  await showPage(earlier, 12)
  const idOf = (comment: string) =>
    earlier.annotationManager.getByPage(12).find(({ data }) => data.contentsObj?.str === comment)?.data.id ?? ''
  async function exportPageWithout(comment: string) {
    const app = await openViewer(commented)
    app.removeAnnotationById(idOf(comment))
    const exportPage = async () => listAnnotations((await download(() => app.exportPdfFile())).bytes, 11)
    const unseen = await exportPage()
    await showPage(app, 12)
    expect(await exportPage()).toEqual(unseen)
    return unseen
  }
  const others = ['Circle', 'Line of Square price', 'Popup of Circle']
  expect(await exportPageWithout('price')).toEqual([...others, 'Text by when? of Line'])
  expect(await exportPageWithout('too high')).toEqual([
    ...[...others, 'Popup of Square price', 'Popup of Text agreed'],
    ...['Square price', 'Text agreed of Square price', 'Text by when? of Line'],
  ])
})

test('what another peer deleted stays out, also on a page never shown, and what no viewer reads stays in', async () => {
  const collaboration = {
    name: 'collaboration',
    getPageRef: (pageNumber: number) => pageNumber === 12 && 'the list',
    hasAnnotation: ({ subtype }: AnnotationData) => subtype === 'Link',
  }
  const withCircle: PdfSpec = {
    ...SEALED,
    edit(document) {
      SEALED.edit?.(document)
      const circle = document.context.obj({ Subtype: 'Circle', Rect: BOX })
      document.getPage(11).node.addAnnot(document.context.register(circle))
    },
  }
  const app = await openViewer(withCircle, { extensions: [collaboration] })
  const { bytes } = await download(() => app.exportPdfFile())
  expect(await listAnnotations(bytes, 0)).toEqual(['Link intact', 'Stamp intact'])
  expect(await listAnnotations(bytes, 11)).toEqual(['Circle', 'Link intact'])
})

async function readFlags(bytes: Uint8Array, pageIndex: number) {
  const annotations = (await PDFDocument.load(bytes)).getPage(pageIndex).node.Annots()
  return Array.from({ length: annotations?.size() ?? 0 }, (_, index) =>
    annotations?.lookup(index, PDFDict).lookup(PDFName.of('F'), PDFNumber).asNumber(),
  )
}

test('other programs print the viewer’s marks, also those of an earlier export on a page never shown', async () => {
  const app = await openViewer({
    pages: Array(12).fill('page'),
    edit(document) {
      const { context } = document
      for (const NM of ['ann_0', 'another program’s'].map((name) => PDFString.of(name))) {
        const square = context.obj({ Type: 'Annot', Subtype: 'Square', Rect: BOX, F: 0, NM })
        document.getPage(11).node.addAnnot(context.register(square))
      }
    },
  })
  const hidden = [2, 32].map((annotationFlags) => recordOf('Square', BOX, { annotationFlags }))
  app.insertAnnotation([...threadOf(recordOf('Square', BOX), '问', '答'), ...hidden])
  const { bytes } = await download(() => app.exportPdfFile())
  expect(await readFlags(bytes, 0)).toEqual([4, 0, 0, 2, 32])
  expect(await readFlags(bytes, 11)).toEqual([4, 0])
})

test('marks that the file hides stay in it with their flags; a hidden note goes with the mark that it answers', async () => {
  const app = await openViewer({
    pages: ['page'],
    edit(document) {
      const { context } = document
      const add = (entries: object) =>
        document.getPage(0).node.addAnnot(context.register(context.obj({ Type: 'Annot', Rect: BOX, ...entries })))
      for (const F of [4, 2, 32, 36]) add({ Subtype: 'Square', F })
      add({ Subtype: 'Text', F: 30, IRT: document.getPage(0).node.Annots()?.get(0) })
    },
  })
  const exportFlags = async () => readFlags((await download(() => app.exportPdfFile())).bytes, 0)
  expect(app.filterAnnotation()).toHaveLength(1)
  expect(await exportFlags()).toEqual([4, 2, 32, 36, 30])
  app.removeAllAnnotation()
  expect(await exportFlags()).toEqual([2, 32, 36])
})

test('each part of a highlight over two pages carries the comment and its replies', async () => {
  const app = await openViewer({ pages: ['one', 'two'] })
  app.insertAnnotation([
    recordOf('Highlight', BOX, { id: 'first', popupId: 'popup', replyIds: ['reply', 'lost'], ...said('why') }),
    recordOf('Highlight', BOX, { id: 'second', popupId: 'popup', pageNumber: 2 }),
    recordOf('Popup', BOX, { id: 'popup', parentId: 'first', parentType: 'Highlight' }),
    recordOf('Text', BOX, { id: 'reply', inReplyTo: 'first', replyType: 'R', ...said('because') }),
  ])
  const { bytes } = await download(() => app.exportPdfFile())
  const thread = ['Highlight why', 'Text because of Highlight why']
  expect(await listAnnotations(bytes, 0)).toEqual([...thread, 'Popup of Highlight why'].sort())
  expect(await listAnnotations(bytes, 1)).toEqual(thread)
  expect(app.annotationManager.filter().map(({ data }) => data.id)).toEqual(['first', 'second', 'popup', 'reply'])
})

test('the service’s threads become squares with replies beside the file’s own annotations', async () => {
  const app = await openViewer(SEALED, { disableDocAnnotation: true })
  app.insertAnnotation([recordOf('Line', BOX)])
  const dated = { created_utc: 1_700_000_000, updated_utc: 1_700_000_060 }
  const threadOf = (...texts: string[]) => ({
    ...dated,
    boxes: [{ page: 0, box: BOX }],
    content: texts.map((text) => ({ ...dated, uname: '梅', text })),
  })
  const file = await download(() =>
    app.exportPdfForTavrelle([threadOf(), threadOf('a', 'b', 'c')], { fileName: 'x.pdf' }),
  )
  expect([file.name, await listAnnotations(file.bytes, 0)]).toEqual([
    'x.pdf',
    ['Link intact', 'Popup a of Square a', 'Square a', 'Stamp intact', 'Text b of Square a', 'Text c of Square a'],
  ])
  const reopened = await openViewer(file.bytes)
  expect(reopened.filterAnnotation(({ subtype }) => subtype === 'Square')[0].data).toMatchObject({
    titleObj: { str: '梅' },
    modificationDate: 1_700_000_060_000,
  })
  const empty = await download(() => app.exportPdfForTavrelle([]))
  expect(await listAnnotations(empty.bytes, 0)).toEqual(['Link intact', 'Stamp intact'])
})

test('an engine that refuses the annotations fails the export, and is ended', async () => {
  const app = await openViewer()
  const refuse = vi.spyOn(TormelTransport.prototype, 'setAnnotations').mockResolvedValue(false)
  await expect(download(() => app.exportPdfFile())).rejects.toThrow('could not be written')
  expect([refuse.mock.contexts, app.tormelTransport]).toMatchObject([[{ closed: true }], { closed: false }])
})
