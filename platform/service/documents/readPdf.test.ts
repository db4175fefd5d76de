import { makePdf, type PageSpec, type PdfSpec, type TextSpec } from '@tests/fixtures/makePdf'
import { summarize } from '@tests/fixtures/summarize'
import { grayscale, type PDFDocument, PDFHexString, PDFName, PDFStream, PDFString } from 'pdf-lib'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { compareDocuments } from '../compare/compareDocuments'
import { Refusal } from './Refusal'
import { readPdf } from './readPdf'

type Pdf = Promise<Uint8Array>

const compare = async (left: Pdf, right: Pdf) =>
  compareDocuments(await readPdf(await left, 'a.pdf'), await readPdf(await right, 'b.pdf'))

const PROSE = ['The parties agree as follows.', 'Delivery is free of charge.', 'Payment is due on delivery.']
const onePage = (page: PageSpec) => makePdf({ pages: [{ lines: PROSE, ...page }] })
const rule = (box: [number, number, number, number]) => ({ box, color: [0, 0, 0] as const })

describe('what is entered on a page', () => {
  /** 200 to 300 across, 222 to 242 down. */
  const RECT = [200, 600, 300, 620]

  function withAnnotation(entries: object, appearance?: { content: string; Matrix?: number[]; BBox?: number[] }) {
    function edit(document: PDFDocument) {
      const { context, catalog } = document
      const { node } = document.getPage(0)
      const { content, ...frame } = appearance ?? {}
      const form = { Subtype: 'Form', BBox: [0, 0, 100, 20], Resources: node.Resources(), ...frame }
      const AP = content === undefined ? undefined : { N: context.register(context.stream(content, form)) }
      const annotation = context.register(context.obj({ Type: 'Annot', Rect: RECT, F: 4, AP, ...entries }))
      node.addAnnot(annotation)
      if ('FT' in entries) catalog.set(PDFName.of('AcroForm'), context.obj({ Fields: [annotation] }))
    }
    return makePdf({ pages: [{ lines: PROSE, texts: [{ text: 'Price:', x: 162, y: 237 }] }], edit })
  }
  const field = (FT: string, more: object) => ({ Subtype: 'Widget', FT, T: PDFString.of('price'), ...more })
  const text = (value: string) => field('Tx', { V: PDFHexString.fromText(value) })
  const showing = (value: string, at = '2 5') => ({ content: `BT /Latin 12 Tf ${at} Td (${value}) Tj ET` })

  test.each<{ name: string; make: (value: string) => Pdf }>([
    { name: 'a field', make: (value) => withAnnotation(text(value), showing(value)) },
    { name: 'a field that shows other than its value', make: (value) => withAnnotation(text(''), showing(value)) },
    { name: 'a field without an appearance', make: (value) => withAnnotation(text(value)) },
    { name: 'a field whose appearance is empty', make: (value) => withAnnotation(text(value), { content: '' }) },
    {
      name: 'a choice from a list',
      make: (value) =>
        withAnnotation(
          field('Ch', { Opt: ['500', '900'].map(PDFString.of), V: PDFString.of(value) }),
          showing('500 900'),
        ),
    },
    {
      name: 'typed text',
      make: (value) => withAnnotation({ Subtype: 'FreeText', Contents: PDFString.of(value) }, showing(value)),
    },
    {
      name: 'typed text whose appearance has a matrix',
      make: (value) =>
        withAnnotation(
          { Subtype: 'FreeText' },
          { ...showing(value, '202 605'), BBox: RECT, Matrix: [1, 0, 0, 1, -200, -600] },
        ),
    },
  ])('$name is read once, where it stands', async ({ make }) => {
    const result = await compare(make('500'), make('900'))
    expect(summarize(result)).toEqual([expect.stringMatching(/: 500>900$/)])
    const [[left, top, right, bottom]] = result.differences[0].right_box?.page0 ?? []
    expect([left >= 200, top >= 222, right < 230, bottom <= 242]).toEqual([true, true, true, true])
  })

  test('a tick counts, and a hidden field does not', async () => {
    const box = (AS: string) => withAnnotation(field('Btn', { AS }))
    expect(summarize(await compare(box('Off'), box('Yes')))).toEqual([expect.stringMatching(/: >☑$/)])
    const hidden = (value: string) => withAnnotation({ ...text(value), F: 2 }, showing(value))
    expect(summarize(await compare(hidden('500'), hidden('900')))).toEqual([])
  })

  test('an annotation that strikes a word out changes it', async () => {
    const struck = withAnnotation({
      Subtype: 'StrikeOut',
      Rect: [162, 602, 190, 616],
      QuadPoints: [162, 616, 190, 616, 162, 602, 190, 602],
    })
    expect(summarize(await compare(withAnnotation({ Subtype: 'Link' }), struck))).toEqual([
      expect.stringMatching(/: Price>Price（删除线）$/),
    ])
  })
})

test.each([
  { name: 'a package of files', entries: { Collection: {} } },
  { name: 'a form that a reader builds', entries: { AcroForm: { Fields: [], XFA: [] }, NeedsRendering: true } },
])('$name is refused: its pages only say that another program is needed', async ({ entries }) => {
  const bytes = await makePdf({
    pages: ['Please wait...'],
    edit({ context, catalog }) {
      const files = {
        Names: [PDFString.of('a.txt'), { Type: 'Filespec', EF: { F: context.register(context.stream('a')) } }],
      }
      const all = { Names: { EmbeddedFiles: files }, ...entries }
      for (const [key, value] of Object.entries(all)) catalog.set(PDFName.of(key), context.obj(value))
    },
  })
  await expect(readPdf(bytes, 'a.pdf')).rejects.toThrow('“a.pdf”是 PDF 文件包或动态表单')
})

describe('pictures', () => {
  const scan = (grey: number, lines: string[] = []): PageSpec => ({
    lines,
    images: [{ box: [72, 130, 523, 770], grey }],
  })

  test.each([
    { name: 'inside the margins', pages: [scan(1), scan(2), PROSE.join('\n')] },
    { name: 'that are copies of one', pages: [scan(1, ['Signed copy']), scan(1, ['Signed copy'])] },
    { name: 'with a line of text', pages: [scan(1, ['Scanned on Monday']), scan(2, ['Signed copy'])] },
  ])('a document of scans $name is refused', async ({ pages }) => {
    await expect(readPdf(await makePdf({ pages }), 'a.pdf')).rejects.toEqual(
      new Refusal('“a.pdf”是扫描件，本地服务不能识别扫描件'),
    )
  })

  const withCover = (grey: number) => makePdf({ pages: [scan(grey), PROSE.join('\n')] })
  const pasted = (box: [number, number, number, number], grey: number) =>
    onePage({ images: [{ box, grey, bytes: 64 }] })
  /** A black box lies on the picture. */
  const hidden = (lines: string[] = []) => {
    const [image, texts] = [
      { box: [72, 200, 400, 260] as const, grey: 1, bytes: 64 },
      lines.map((text) => ({ text, x: 80, y: 215 })),
    ]
    return [[], [rule([100, 220, 300, 240])]].map((rects) => onePage({ images: [image], rects, texts }))
  }
  const overBackground = (text: string) =>
    makePdf({ pages: [scan(1, ['Offer']), scan(1, [text]), scan(1, ['The end'])] })

  /** Black all over; only its mask has a shape, as in a signature. */
  const masked = (ink: number) =>
    makePdf({
      pages: [{ lines: PROSE, images: [{ box: [72, 200, 172, 300], grey: 0, bytes: 4 }] }],
      edit(document) {
        const mask = { Subtype: 'Image', Width: 2, Height: 2, ColorSpace: 'DeviceGray', BitsPerComponent: 8 }
        const stream = document.context.stream(new Uint8Array(4).fill(255, ink, ink + 1), mask)
        const images = document.getPage(0).node.normalizedEntries().XObject
        images.lookup(PDFName.of('Image0'), PDFStream).dict.set(PDFName.of('SMask'), document.context.register(stream))
      },
    })

  /** A page of letters that were turned into curves. */
  const outlined = (bulge: number) =>
    makePdf({
      pages: [PROSE.join('\n'), ''],
      edit(document) {
        for (let n = 0; n < 200; n++)
          document
            .getPage(1)
            .drawEllipse({ x: 72 + 2 * n, y: 700, xScale: 3, yScale: n === 7 ? bulge : 3, color: grayscale(0) })
      },
    })

  const OTHER = ['para_replace: [图片]>[图片]']
  test.each([
    { name: 'another cover', pair: [withCover(1), withCover(2)], found: OTHER },
    {
      name: 'another clause, pasted',
      pair: [pasted([72, 200, 400, 260], 1), pasted([72, 200, 400, 260], 2)],
      found: OTHER,
    },
    {
      name: 'a pasted clause more',
      pair: [onePage({}), pasted([72, 200, 400, 260], 1)],
      found: ['para_insert: >[图片]'],
    },
    {
      name: 'the same, smaller and lower',
      pair: [pasted([72, 200, 400, 260], 1), pasted([90, 400, 200, 440], 1)],
      found: [],
    },
    { name: 'a box that hides part of a pasted clause', pair: hidden(), found: ['chars_insert: >[图片]'] },
    { name: 'a shaded cell on a background with text', pair: hidden(['Article']), found: [] },
    { name: 'another mask', pair: [masked(0), masked(3)], found: OTHER },
    { name: 'other outlines', pair: [outlined(3), outlined(6)], found: OTHER },
    {
      name: 'text over a background',
      pair: [overBackground('Pay 500 now'), overBackground('Pay 900 now')],
      found: ['chars_change: 500>900'],
    },
  ])('$name', async ({ pair: [left, right], found }) => {
    expect(summarize(await compare(left, right))).toEqual(found)
  })
})

describe('an amount that moves into the empty cell beside it', () => {
  const cells = (y: number, texts: string[]): TextSpec[] =>
    texts.flatMap((text, column) => (text ? [{ text, x: 80 + 130 * column, y }] : []))
  const table = (freight: string[]) => [
    ...cells(220, ['Cost', 'Buyer pays', 'Seller pays']),
    ...cells(245, ['Freight', ...freight]),
    ...cells(270, ['Customs', '80', '']),
  ]
  const GRID = [
    ...[203, 228, 253, 278].map((y) => rule([72, y, 462, y + 0.5])),
    ...[72, 202, 332, 462].map((x) => rule([x, 203, x + 0.5, 278])),
  ]

  test.each([
    { name: 'with a grid', rects: GRID, more: [] },
    { name: 'without lines', rects: [], more: [] },
    {
      name: 'below a heading over both columns',
      rects: [],
      more: cells(195, ['Clause 4', 'Who pays which of the following costs']),
    },
  ])('$name', async ({ rects, more }) => {
    const version = (freight: string[]) => onePage({ rects, texts: [...more, ...table(freight)] })
    const result = await compare(version(['500', '']), version(['', '500']))
    expect(summarize(result)).toEqual(['cells_change: 500>', 'cells_change: >500'])
    // the empty cell is marked too
    const [[left, top, right, bottom]] = result.differences[1].left_box?.page0 ?? []
    expect([left < 345, top < 240, right > 355, bottom > 240]).toEqual([true, true, true, true])
  })
})

describe('a table that lies on its side', () => {
  const [WIDTH, HEIGHT] = [842, 595]
  interface Sheet {
    cells: TextSpec[]
    /** On a page of this height. */
    running: (height: number) => TextSpec[]
  }

  /** Three landscape pages. The amount stands on the second one. */
  const make = (amount: string, toPage: (sheet: Sheet) => PageSpec) =>
    makePdf({
      pages: [1, 2, 3].map((page) => {
        const prices = Array.from({ length: 20 }, (_, row) => `${page * 40 + row}`)
        if (page === 2) prices[5] = amount
        const rows = [['No.', 'Article', 'Price'], ...prices.map((price, row) => [`${page}${row}`, 'Bolts', price])]
        const cells = rows.flatMap((texts, row) =>
          texts.map((text, column) => ({ text, x: 100 + 250 * column, y: 100 + 20 * row })),
        )
        const running = (height: number) => [
          { text: 'Tender 17', x: 100, y: 40 },
          { text: `Page ${page}`, x: 100, y: height - 30 },
        ]
        return toPage({ cells, running })
      }),
    })
  const upright = ({ cells, running }: Sheet): PageSpec => ({
    size: [WIDTH, HEIGHT],
    texts: [...running(HEIGHT), ...cells],
  })
  const lay = (texts: TextSpec[]) => texts.map((text) => ({ ...text, x: text.y, y: WIDTH - text.x, angle: 90 }))

  test.each<{ name: string; toPage: (sheet: Sheet) => PageSpec; x: number; y: number }>([
    {
      name: 'with the header and footer',
      toPage: ({ cells, running }) => ({ texts: lay([...running(HEIGHT), ...cells]) }),
      x: 220,
      y: WIDTH - 600,
    },
    {
      name: 'between an upright header and footer',
      toPage: ({ cells, running }) => ({ texts: [...running(WIDTH), ...lay(cells)] }),
      x: 220,
      y: WIDTH - 600,
    },
    {
      name: 'as its page is shown',
      toPage: (sheet) => ({ ...upright(sheet), rotate: 90 }),
      x: HEIGHT - 220,
      y: 600,
    },
  ])('$name differs from an upright one only where its text does, and is marked there', async ({ toPage, x, y }) => {
    const result = await compare(make('500', upright), make('900', toPage))
    expect(summarize(result)).toEqual(['cells_change: 500>900'])
    const [[left, top, right, bottom]] = result.differences[0].right_box?.page1 ?? []
    expect([left <= x, top <= y, right >= x, bottom >= y]).toEqual([true, true, true, true])
    expect([right - left, bottom - top]).toEqual([expect.closeTo(13, 0), expect.closeTo(20, 0)])
  })
})

describe('the look of a text', () => {
  const line = (...texts: Partial<TextSpec>[]) => texts.map((text) => ({ text: '', x: 72, y: 200, ...text }))
  const AREA = { text: 'The store holds at most 10' }
  const [plain, raised, raisedFar] = [
    line({ text: `${AREA.text}3` }),
    line(AREA, { text: '3', x: 213.5, y: 196, size: 8 }),
    line(AREA, { text: '3', x: 213.5, y: 194, size: 8 }),
  ]
  const LIABLE = line({ text: '卖方对此不承担责任' })

  test.each<{ name: string; left: PageSpec; right: PageSpec; found: string[] }>([
    {
      name: 'an exponent',
      left: { texts: plain },
      right: { texts: raised },
      found: ['chars_change: 103>10（上标：3）'],
    },
    {
      name: 'an exponent half an em above the line',
      left: { texts: plain },
      right: { texts: raisedFar },
      found: ['chars_change: 103>10（上标：3）'],
    },
    { name: 'an exponent raised less', left: { texts: raised }, right: { texts: raisedFar }, found: [] },
    {
      name: 'a struck word',
      left: { texts: LIABLE },
      right: { texts: LIABLE, rects: [rule([120, 196, 132, 196.6])] },
      found: ['chars_change: 不>不（删除线）'],
    },
    {
      name: 'an underlined word',
      left: { texts: LIABLE },
      right: { texts: LIABLE, rects: [rule([120, 201, 132, 201.6])] },
      found: [],
    },
  ])('$name', async ({ left, right, found }) => {
    expect(summarize(await compare(onePage(left), onePage(right)))).toEqual(found)
  })
})

test('a blank to be filled is one, also where the line of its cell breaks it', async () => {
  const rects = [
    ...[186, 220].map((y) => rule([70, y, 190, y + 0.5])),
    ...[70, 110, 190].map((x) => rule([x, 186, x + 0.5, 220.5])),
  ]
  const total = (...blanks: string[]) =>
    onePage({
      rects,
      texts: ['Total', ...blanks].map((text, at) => ({ text, x: at ? 112 : 72, y: 186 + 14 * (at || 1) })),
    })
  const whole = total('_'.repeat(9))
  expect(summarize(await compare(whole, total('______', '___')))).toEqual([])
  expect(summarize(await compare(whole, total('______', '______')))).toEqual(['cells_change: >______'])
})

describe('a sign that takes no room', () => {
  /** "Rent" with the sign before it, in a font of its own. */
  const withSign = (isDrawn: boolean, { width = 0, code = '0021' } = {}) =>
    makePdf({
      pages: [
        {
          lines: PROSE,
          texts: [
            { text: '!', x: 72, y: 200, bold: true },
            { text: 'Rent', x: 72, y: 200 },
          ],
        },
      ],
      edit(document) {
        const { context } = document
        const glyph = context.register(
          context.stream(`${width} 0 0 0 ${isDrawn ? '300 700 d1 0 0 300 700 re f' : '0 0 d1'}`),
        )
        const names = `begincmap 1 begincodespacerange <00> <ff> endcodespacerange 1 beginbfchar <21> <${code}> endbfchar endcmap`
        const font = context.obj({
          Type: 'Font',
          Subtype: 'Type3',
          FontBBox: [0, 0, 300, 700],
          FontMatrix: [0.001, 0, 0, 0.001, 0, 0],
          CharProcs: { sign: glyph },
          Encoding: { Differences: [33, 'sign'] },
          FirstChar: 33,
          LastChar: 33,
          Widths: [width],
          ToUnicode: context.register(context.stream(names)),
        })
        document.getPage(0).node.setFontDictionary(PDFName.of('Bold'), context.register(font))
      },
    })
  const without = onePage({ texts: [{ text: 'Rent', x: 72, y: 200 }] })

  test.each([
    { name: 'counts where it is drawn', sign: withSign(true), found: ['punctuation: >!'] },
    { name: 'is nothing where it is blank', sign: withSign(false), found: [] },
    { name: 'is nothing where a word may break', sign: withSign(false, { width: 50, code: '200b' }), found: [] },
  ])('$name', async ({ sign, found }) => {
    expect(summarize(await compare(without, sign))).toEqual(found)
  })
})

test('a document whose pages come far too slowly is given up', async () => {
  const pdf = await makePdf({ pages: ['1', '2', '3'] })
  const clock = vi.spyOn(performance, 'now')
  onTestFinished(() => clock.mockRestore())
  let minutes = 0
  clock.mockImplementation(() => 60_000 * minutes)
  const onPage = vi.fn(() => {
    minutes += 10
  })
  await expect(readPdf(pdf, 'a.pdf', onPage)).rejects.toThrow('“a.pdf”过于复杂，读取超时')
  expect(onPage.mock.calls).toEqual([[1, 3]])
})

describe('a size that a damaged file only claims', () => {
  const HIGH = [612, 2_147_483_647] as const
  const white = { text: 'The end', x: 72, y: 2_000_000_000, color: [255, 255, 255] as const }

  test.each<{ name: string; pdf: PdfSpec; reason?: string }>([
    { name: 'of a page', pdf: { pages: [{ size: HIGH }] }, reason: '没有可读取的文字' },
    { name: 'of a page with unseen text', pdf: { pages: [{ size: HIGH, lines: PROSE, texts: [white] }] } },
    {
      name: 'of pictures',
      pdf: {
        pages: [{ lines: PROSE, images: Array(20).fill({ box: [72, 300, 73, 301] }) }],
        edit({ context }) {
          for (const [, image] of context.enumerateIndirectObjects())
            if (image instanceof PDFStream && image.dict.has(PDFName.of('Width')))
              for (const side of ['Width', 'Height']) image.dict.set(PDFName.of(side), context.obj(30_000))
        },
      },
    },
    {
      name: 'of a tree that leads to one page a million times',
      pdf: {
        pages: [PROSE.join('\n')],
        edit({ context, catalog }) {
          let tree = catalog.get(PDFName.of('Pages'))
          for (let Count = 100; Count <= 1_000_000; Count *= 100)
            tree = context.register(context.obj({ Type: 'Pages', Kids: Array(100).fill(tree), Count }))
          if (tree) catalog.set(PDFName.of('Pages'), tree)
        },
      },
      reason: '已损坏，无法打开',
    },
  ])('$name takes no time', async ({ pdf, reason }) => {
    const bytes = await makePdf(pdf)
    const start = performance.now()
    const reading = readPdf(bytes, 'a.pdf')
    if (reason) await expect(reading).rejects.toEqual(new Refusal(`“a.pdf”${reason}`))
    else expect((await reading).body.length).toBeGreaterThan(0)
    // without its bounds each takes from a minute to hours
    expect(performance.now() - start).toBeLessThan(20_000)
  })
})
