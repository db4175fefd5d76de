import { makePdf } from '@tests/fixtures/makePdf'
import { printInChromium, showDesign } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { type PDFDocument, type PDFPage, rgb } from 'pdf-lib'
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { readPdf } from '../documents/readPdf'
import { compareDocuments } from './compareDocuments'

let page: Page
beforeAll(async () => {
  // as wide as the text of a printed page
  page = await (await fileBrowser()).newPage({ viewport: { width: 627, height: 900 } })
}, 120_000)

const CLAUSE = '<p>The seller is liable for all damage that the goods cause to persons, buildings and other goods.</p>'
const around = (html: string) => `<!DOCTYPE html><style>body { margin: 0 }</style>${CLAUSE}${html}${CLAUSE}`
const read = async (html: string, format?: string) =>
  readPdf(await printInChromium(page, { html: around(html) }, format), 'a.pdf')

const svg = (path: string, more = 'width="300" height="150"') =>
  `<svg id="drawn" viewBox="0 0 300 150" fill="none" stroke="black" stroke-width="3" ${more}><path d="${path}"/></svg>`
const icon = (path: string) => svg(path, 'width="24" height="12" stroke-width="20"')
const CROSS = 'M0 0L300 150M0 150L300 0'
const overlay = svg(CROSS, 'preserveAspectRatio="none" style="position: absolute; inset: 0; width: 100%; height: 100%"')
const stroke = svg(
  'M0 75C50 10 80 140 140 75S220 20 300 95',
  'preserveAspectRatio="none" style="position: absolute; left: 0; top: 5px; width: 560px; height: 10px"',
)
const squares = (seed: number) =>
  Array.from({ length: 400 }, (_, n) =>
    (n * seed) % 11 < 5 ? `M${(n % 20) * 5} ${Math.floor(n / 20) * 5}h5v5h-5z` : '',
  )
const tick = (isSet: boolean) => `<input type="checkbox" ${isSet ? 'checked' : ''} id="drawn">`
const radio = (isSet: boolean) => `<input type="radio" ${isSet ? 'checked' : ''} id="drawn">`
const plan = (walls = '') => `${svg(`M5 5H295V145H5ZM150 5V80M5 80H295${walls}`)}
  <p style="margin: -120px 0 110px 40px">Kitchen</p>`
const unit = (x: number, y: number) => `<b style="position: absolute; left: ${x}px; top: ${y}px">Unit</b>`
const staff = (lines: string) => `<div style="position: relative">${unit(125, 10)}${unit(30, 105)}${unit(220, 105)}
  ${svg(`M100 5H200V35H100ZM5 100H105V130H5ZM195 100H295V130H195Z${lines}`)}</div>`
const chart = (height: number) => svg(`M10 5V145H295M10 50H295M10 100H295M20 ${height}L150 60L280 20`)

const PAIRS = [
  { name: 'a tick', left: `${tick(false)} Fire`, right: `${tick(true)} Fire`, found: 'chars_replace: [图片]>[图片]' },
  {
    name: 'a radio button in a table',
    left: `<table border><tr><td>Yearly<td>${radio(false)}<td>500</table>`,
    right: `<table border><tr><td>Yearly<td>${radio(true)}<td>500</table>`,
    found: 'cells_change: [图片]>[图片]',
  },
  {
    name: 'an icon between words',
    left: `Fire is ${icon('M0 75L100 150L300 0')} covered`,
    right: `Fire is ${icon(CROSS)} covered`,
    found: 'chars_change: [图片]>[图片]',
  },
  {
    name: 'a missing signature',
    left: `<p>Signed:</p>${svg('M10 60C20 10 40 10 45 60S60 90 70 40 90 20 95 60 130 90 140 50 200 80 240 40')}`,
    right: '<p>Signed:</p>',
    found: 'para_delete: [图片]>',
  },
  {
    name: 'a clause that is crossed out',
    left: CLAUSE,
    right: `<div style="position: relative">${CLAUSE}${overlay}</div>`,
    found: 'chars_insert: >[图片]',
  },
  {
    name: 'a clause that is struck out by hand',
    left: CLAUSE,
    right: `<div style="position: relative">${CLAUSE}${stroke}</div>`,
    found: 'chars_insert: >[图片]',
  },
  {
    name: 'a QR code',
    left: svg(squares(3).join('')),
    right: svg(squares(5).join('')),
    found: 'para_replace: [图片]>[图片]',
  },
  { name: 'another wall in a plan', left: plan(), right: plan('M200 80V145'), found: 'para_replace: [图片]>[图片]' },
  {
    name: 'who reports to whom',
    left: staff('M150 35V65M55 100V65H245V100'),
    right: staff('M150 35V65M55 100V65H150'),
    found: 'para_replace: [图片]>[图片]',
  },
  { name: 'a line in a chart', left: chart(90), right: chart(40), found: 'para_replace: [图片]>[图片]' },
  {
    name: 'what white covers of a chart',
    left: chart(90),
    right: `<div style="position: relative">${chart(90)}
      <i style="position: absolute; left: 200px; top: 0; width: 60px; height: 100px; background: white"></i></div>`,
    found: 'para_replace: [图片]>[图片]',
  },
]

const framed = (style: string) => `<span id="drawn" style="${style}">quarterly</span>`
const FRAMES = [
  {
    name: 'a frame around the chosen option',
    left: '<p>Pay monthly, quarterly or yearly</p>',
    right: `<p>Pay monthly, ${framed('outline: 1px solid red; outline-offset: 2px')} or yearly</p>`,
    found: 'chars_change: quarterly>quarterly（方框）',
  },
  {
    name: 'a frame around an option in a cell of its own, which it touches',
    left: '<table border><tr><td>Pay<td>monthly<td>quarterly<td>yearly</table>',
    right: `<table border><tr><td>Pay<td>monthly<td>${framed('border: 1px solid')}<td>yearly</table>`,
    found: 'cells_change: quarterly>quarterly（方框）',
  },
]

test.each([...PAIRS, ...FRAMES])('$name is a difference, marked where it is drawn', async ({ left, right, found }) => {
  const result = compareDocuments(await read(left), await read(right))
  expect(summarize(result)).toEqual([found])

  const [side, html] = right.includes('drawn') ? (['right_box', right] as const) : (['left_box', left] as const)
  await showDesign(page, { html: around(html) })
  const drawn = await page.locator('#drawn').boundingBox()
  const [[x1, y1, x2, y2]] = result.differences[0][side]?.page0 ?? []
  // in pixels, without the print's margins
  const [x, y] = [(x1 + x2) / 1.5 - 83, (y1 + y2) / 1.5 - 94.5]
  const holds = drawn && x > drawn.x && x < drawn.x + drawn.width && y > drawn.y && y < drawn.y + drawn.height
  expect(holds, `${x}, ${y} in ${JSON.stringify(drawn)}`).toBe(true)
})

test('a drawn tick that alone shows its column is a difference at another answer, and none in a grid', async () => {
  const tick = svg('M30 75L120 140L270 10', 'width="12" height="9" stroke-width="20"')
  const answers = (style: string, third: string[]) =>
    read(`<style>td { padding: 2pt 9pt; ${style} }</style><table width="80%"><tr><td>Question<td>Yes<td>No
      <tr><td>Do you smoke?<td>${tick}<td><tr><td>Are you insured elsewhere?<td>${tick}<td>
      <tr><td>Have you had surgery?${third.map((answer) => `<td>${answer}`).join('')}</table>`)
  const left = await answers('', [tick, ''])
  const right = await answers('', ['', tick])
  expect(summarize(compareDocuments(left, right))).toEqual(['cells_change: [图片]>', 'cells_change: >[图片]'])
  const ruled = await answers('border: 1px solid', [tick, ''])
  expect(summarize(compareDocuments(left, ruled))).toEqual([])
})

test('names that move up below a missing signature are in their places, unless they changed them', async () => {
  const signature = svg('M10 60C20 10 40 10 45 60S60 90 70 40 90 20 95 60 130 90 140 50 200 80 240 40')
  const signed = (sign: string, first: string, second: string) => `<table width="100%">
    <tr valign="top"><td>${signature}<br>Ann Ames<br>Director<td>${sign}${first}<br>Tenant
    <tr valign="top"><td>${signature}<br>Carl Cole<br>Witness<td>${signature}<br>${second}<br>Notary</table>`
  const left = await read(signed(`${signature}<br>`, 'Ben Bird', 'Dan Dunn'))
  const missing = compareDocuments(left, await read(signed('', 'Ben Bird', 'Dan Dunn')))
  expect(summarize(missing)).toEqual(['para_delete: [图片]>'])
  const swapped = compareDocuments(left, await read(signed('', 'Dan Dunn', 'Ben Bird')))
  expect(summarize(swapped).filter((difference) => /Bird|Dunn/.test(difference)).length).toBeGreaterThan(1)
})

test('a name that moves to another person is listed, also where a signature beside it is missing', async () => {
  const signature = svg('M10 60C20 10 40 10 45 60S60 90 70 40 90 20 95 60 130 90 140 50 200 80 240 40')
  const signed = (sign: string, first: string, second: string) => `<table width="100%">
    <tr valign="top"><td>${sign}Ann Ames<td>${first}<tr valign="top"><td>${signature}<br>Carl Cole<td>${second}</table>`
  const left = await read(signed(`${signature}<br>`, 'Deputy: Bird', ''))
  for (const sign of [`${signature}<br>`, '']) {
    const found = summarize(compareDocuments(left, await read(signed(sign, '', 'Deputy: Bird'))))
    expect(found.length, `${found}`).toBeGreaterThan(sign ? 0 : 1)
  }
})

test('all that a new column beside signatures says is listed', async () => {
  const signature = svg('M10 60C20 10 40 10 45 60S60 90 70 40 90 20 95 60 130 90 140 50 200 80 240 40')
  const signed = (...rows: string[][]) =>
    read(`<style>table { border-collapse: collapse } td { border: 1px solid }</style><table>
      ${rows.map((cells) => `<tr valign="top">${cells.map((cell) => `<td>${cell}`).join('')}`).join('')}</table>`)
  const left = await signed(['Seller', 'Buyer'], [signature, signature], ['Ann Lee', 'Bo Ek'], ['Director', 'Manager'])
  const right = await signed(
    ['Seller', 'Buyer', 'Surety'],
    [signature, 'Bo Ek', signature],
    ['Ann Lee', 'Manager', 'Cy Dow'],
    ['Director', '', 'liable up to EUR 50,000'],
  )
  const found = summarize(compareDocuments(left, right)).join()
  for (const text of ['Surety', 'Cy Dow', 'liable up to EUR 50,000']) expect(found).toContain(text)
})

test('what follows the text is no drawing, and no drawing changes with the paper', async () => {
  const layout = (words: string) => `<style>
      .card { border: 1px solid; border-radius: 12px; padding: 8px; background: #eef }
      .dashed { border: 2px dashed; border-radius: 8px }
      .dotted { border: 2px dotted; border-radius: 8px }
      td { border: 1px solid; padding: 4px }
      tr:nth-child(even) td { background: #eee }
      u { text-decoration: underline dotted }
    </style>
    <p class="card">A card ${words}</p><p class="dashed">Dashes ${words}</p>
    <p class="dotted">A frame that touches it ${words}</p><ul><li>One ${words}<li><u>Two ${words}</u></ul>
    <blockquote style="border-left: 4px solid">A quotation ${words}</blockquote>
    <table><tr><td>Item<td>${words}<td><tr><td><td>5<td>${words}</table>`
  const drawn = PAIRS.map(({ left }) => `<div>${left}</div>`).join(CLAUSE)
  const [short, long] = [
    'in short',
    'in more words than before, so that every one of these takes another line of the page',
  ]
  const result = compareDocuments(await read(layout(short) + drawn), await read(layout(long) + drawn, 'Letter'))
  expect(summarize(result).filter((difference) => difference.includes('图片'))).toEqual([])
  expect(result.total_diff).toBe(8)
})

test('the boxes of a form are part of its lines, and no drawings', async () => {
  const form = (size: number, box: string) => {
    const entered = (...values: string[]) => values.map((value) => `<b>${value}</b>`)
    const [name, birth, day, month, year, sum] = entered('Wang Xiaomei', '1 May 1980', '17', '5', '2025', '12,500.00')
    return `<style>p { font-size: ${size}pt } b { border: 1px solid; font-weight: 400; ${box} }</style>
      <p>Name: ${name} born ${birth} in Hull</p><p>Opened on ${day} / ${month} / ${year} at noon</p>
      <p>The account is opened with a deposit of ${sum} which the applicant pays within a week of this day.</p>
      <p>Press ${entered('Ctrl')} and ${entered('Enter')} to send it.</p>`
  }
  const field = 'display: inline-block; width: 110pt; padding: 1pt 3pt'
  const pairs = [
    [form(11, field), form(9.5, field)],
    [form(11, 'padding: 0 3pt'), form(9.5, 'padding: 0 3pt')],
    [form(11, 'padding: 0 3pt'), form(11, 'border-width: 0 0 1px')],
  ]
  for (const [left, right] of pairs) {
    expect(summarize(compareDocuments(await read(left), await read(right)))).toEqual([])
  }
})

test('what hides a word in the colour of the page is not seen itself', async () => {
  const page = (word: string, color: string) =>
    `<style>body { background: ${color} }</style><p>The seller is ${word} liable.</p>`
  const hidden = (color: string) =>
    `<b style="position: relative">not<i style="position: absolute; inset: 0; background: ${color}"></i></b>`
  for (const color of ['white', '#fed']) {
    const result = compareDocuments(await read(page(hidden(color), color)), await read(page('', color)))
    expect(summarize(result)).toEqual([])
  }
})

test('what words are highlighted with is no drawing, also underlined and where each blank has its own colour box', async () => {
  const texts = [
    { text: 'The seller is', x: 130, y: 100 },
    { text: 'liable for all damage', x: 72, y: 114 },
    { text: 'Valid from May', x: 72, y: 200, size: 20 },
  ]
  const boxes = [
    [130, 90, 201, 104],
    [201, 90, 204, 104],
    [72, 104, 185, 118],
    // the foot of the larger letters reaches further out
    [72, 184, 120, 202.8],
    [120, 184, 206, 202.8],
  ] as const
  const rects = boxes.map((box) => ({ box, color: [255, 255, 0] as const }))
  const underline = (document: PDFDocument) => {
    for (const [from, y, to] of [
      [130, 102, 201],
      [72, 116, 185],
    ]) {
      document.getPage(0).drawLine({ start: { x: from, y: 842 - y }, end: { x: to, y: 842 - y } })
    }
  }
  const plain = await makePdf({ pages: [{ texts }] })
  for (const edit of [undefined, underline]) {
    const marked = await makePdf({ pages: [{ texts, rects }], edit })
    expect(summarize(compareDocuments(await readPdf(marked, 'a.pdf'), await readPdf(plain, 'b.pdf')))).toEqual([])
  }
})

test.each([
  { name: 'tables that stand one upon the other are no drawing', height: 14, drawings: 0 },
  { name: 'the rooms on two floors are one', height: 70, drawings: 1 },
])('$name', async ({ height, drawings }) => {
  const rows = [0, 1, 2, 3, 4].map((row) => 100 + height * row)
  const texts = rows.slice(1).flatMap((y) => [150, 230].map((x) => ({ text: 'Hall', x, y: y - 3 })))
  const edit = (document: PDFDocument) => {
    const draw = (x1: number, y1: number, x2: number, y2: number) =>
      document.getPage(0).drawLine({ start: { x: x1, y: 842 - y1 }, end: { x: x2, y: 842 - y2 } })
    for (const [columns, lines] of [
      [[72, 200, 300], rows.slice(0, 3)],
      [[120, 210, 400], rows.slice(2)],
    ]) {
      for (const x of columns) draw(x, lines[0], x, lines[2])
      for (const y of lines) draw(columns[0], y, columns[2], y)
    }
  }
  const { pages } = await readPdf(await makePdf({ pages: [{ texts }], edit }), 'a.pdf')
  expect(pages[0].pictures).toHaveLength(drawings)
})

test('cells and words that are white on the white page make no drawing of the lines that they touch', async () => {
  const texts = [
    { text: 'Login', x: 72, y: 110 },
    { text: 'Each test was passed.', x: 90, y: 124 },
  ]
  const boxes = [
    [72, 100, 172, 114],
    [172, 100, 272, 114],
    [90, 114, 190, 128],
  ] as const
  const rects = boxes.map((box) => ({ box, color: [255, 255, 255] as const }))
  const edit = (document: PDFDocument) => {
    for (const y of [742, 728]) document.getPage(0).drawLine({ start: { x: 72, y }, end: { x: 272, y } })
  }
  const [white, plain] = await Promise.all([
    makePdf({ pages: [{ texts, rects }], edit }),
    makePdf({ pages: [{ texts }], edit }),
  ])
  expect(summarize(compareDocuments(await readPdf(white, 'a.pdf'), await readPdf(plain, 'b.pdf')))).toEqual([])
})

test('a banner that reaches to the edges of the page’s white ground is no drawing', async () => {
  const texts = [{ text: 'The seller is liable.', x: 72, y: 200 }]
  const rects = [{ box: [0, 0, 595, 842], color: [255, 255, 255] }] as const
  const red = rgb(0.9, 0.4, 0.4)
  const edit = (document: PDFDocument) => {
    for (const x of [0, 400]) {
      document.getPage(0).drawRectangle({ x, y: 780, width: x ? 195 : 400, height: 40, color: red, borderColor: red })
    }
  }
  const [banner, plain] = await Promise.all([
    makePdf({ pages: [{ texts, rects }], edit }),
    makePdf({ pages: [{ texts }] }),
  ])
  expect(summarize(compareDocuments(await readPdf(banner, 'a.pdf'), await readPdf(plain, 'b.pdf')))).toEqual([])
})

test('a picture’s own border is no drawing, but what hides it or crosses it out', async () => {
  const box = [250, 100, 310, 140] as const
  const signed = async (edit?: (page: PDFPage) => void) => {
    const pages = [{ texts: [{ text: 'Signed:', x: 72, y: 138 }], images: [{ box }] }]
    return readPdf(
      await makePdf({ pages, edit: (document) => edit?.(document.getPage(0)) }),
      'a.pdf',
      undefined,
      new Map(),
    )
  }
  const [x, y, width, height] = [250, 842 - 140, 60, 40]
  const border = (page: PDFPage) => {
    page.drawRectangle({ x, y, width, height, borderWidth: 0.5, borderColor: rgb(0, 0, 0) })
    for (const start of [x - 30, x + width]) page.drawLine({ start: { x: start, y }, end: { x: start + 30, y } })
  }
  const longLine = (height: number) => (page: PDFPage) =>
    page.drawLine({ start: { x: x - 15, y: y + height }, end: { x: x + width + 15, y: y + height } })
  const plain = await signed()
  for (const drawBeside of [border, longLine(height - 3)])
    expect(summarize(compareDocuments(plain, await signed(drawBeside)))).toEqual([])
  for (const drawOver of [
    longLine(20),
    (page: PDFPage) => page.drawRectangle({ x, y, width, height, color: rgb(1, 1, 1) }),
    (page: PDFPage) => page.drawLine({ start: { x, y }, end: { x: x + width, y: y + height } }),
    (page: PDFPage) => page.drawLine({ start: { x, y: y + 20 }, end: { x: x + width, y: y + 20 } }),
  ]) {
    const hidden = await signed((page) => {
      border(page)
      drawOver(page)
    })
    expect(summarize(compareDocuments(plain, hidden))).toEqual(['para_insert: >[图片]'])
  }
})

test('a signature that was painted on a finished page belongs to the name that it stands beside', async () => {
  const lines = [
    'The parties sign this agreement in two copies.',
    'For the Seller, Ann Ames:',
    'For the Buyer, Ben Bird:',
    'Done at London on the third day of May, with all that is needed for the sale.',
  ]
  const signed = async (name: number, size: number) => {
    const texts = lines.map((text, line) => ({ text, x: 72, y: 100 + 3 * size * line, size }))
    const sign = (document: PDFDocument) =>
      document.getPage(0).drawSvgPath('M0 20C8 -8 16 -8 18 20S24 32 28 12 36 4 38 22 52 32 56 16 70 28 80 12', {
        x: 240,
        y: 842 - texts[name].y + 20,
        borderColor: rgb(0, 0, 0.5),
      })
    return readPdf(await makePdf({ pages: [{ texts }], edit: sign }), 'a.pdf')
  }
  const bySeller = await signed(1, 12)
  expect(summarize(compareDocuments(bySeller, await signed(1, 10)))).toEqual([])
  for (const size of [10, 12])
    expect(summarize(compareDocuments(bySeller, await signed(2, size)))).toEqual([
      'para_delete: [图片]>',
      'para_insert: >[图片]',
    ])
})
