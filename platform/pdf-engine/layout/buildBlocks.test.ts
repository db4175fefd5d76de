import { makePdf, type PageSpec, type TextSpec } from '@tests/fixtures/makePdf'
import { PDFName } from 'pdf-lib'
import { beforeAll, expect, test } from 'vitest'
import { createEngineModule } from '../createEngineModule'
import type { EngineModule } from '../EngineModule'
import { readDocumentLayout } from '../readDocumentLayout'
import { readEngineBinary } from '../readEngineBinary'
import type { Box, PageLayout } from './PageLayout'

let engine: EngineModule
beforeAll(async () => {
  engine = await createEngineModule({ wasmBinary: await readEngineBinary() })
})

async function layOut(page: PageSpec, keepInvisibleText = false) {
  return readDocumentLayout(engine, await makePdf({ pages: [page] }), { keepInvisibleText }).pages[0]
}

/** A text for each block, its lines parted by "/". */
const textsOf = ({ blocks }: PageLayout) =>
  blocks.map(({ lines }) => lines.map(({ chars }) => chars.map(({ text }) => text).join('')).join('/'))

const column = (x: number, y: number, lines: string[]): TextSpec[] =>
  lines.map((text, index) => ({ text, x, y: y + 16 * index }))
const row = (y: number, cells: Record<number, string>): TextSpec[] =>
  Object.entries(cells).map(([x, text]) => ({ text, x: Number(x), y }))
/** Full lines of a column, 14 em wide. */
const prose = (marks: string) => [...marks].map((mark) => `${mark}方应当按照约定的期限交付货`)
const rule = (box: Box) => ({ box, color: [0, 0, 0] as const })

/** Titles of the contents, each with the number of dots that lead to its page. */
const CONTENTS: [title: string, dots: number][] = [
  ...['Scope', 'Goods', 'Supply'].map((title): [string, number] => [title, 18]),
  ['Terms', 0],
  ...['Delivery', 'Payment', 'Defects'].map((title): [string, number] => [title, 16]),
]

/** Enough rows to show a gap that is no wider than a word space. */
const LETTERS = [...'abcdefghjknp']
const rows = (cellsOf: (letter: string) => Record<number, string>) =>
  LETTERS.flatMap((letter, index) => row(100 + 16 * index, cellsOf(letter)))

const CASES: (PageSpec & { name: string; blocks: string[] })[] = [
  {
    name: 'a clause with blanks to write on, one of them filled, which are no columns',
    texts: [
      ...row(100, { 72: '本次招标要求投标人须具备', 264: '甲级', 336: '资质，', 432: '业绩，' }),
      ...row(116, { 72: '相应的设计能力。' }),
    ],
    rects: [rule([216, 102, 336, 102.5]), rule([372, 102, 432, 102.5])],
    blocks: ['本次招标要求投标人须具备 甲级 资质， 业绩，/相应的设计能力。'],
  },
  {
    name: 'a table whose columns have a line each, close together, which are no blanks',
    texts: [
      ...row(100, { 72: '货物', 125: '产地', 178: '单价' }),
      ...row(116, { 72: '钢材', 125: '上海', 178: '480' }),
      ...row(132, { 72: '木材', 125: '北京', 178: '360' }),
    ],
    rects: [72, 125, 178].map((x) => rule([x, 104, x + 48, 104.5])),
    blocks: ['货物', '产地', '单价', '钢材', '上海', '480', '木材', '北京', '360'],
  },
  {
    name: 'a table whose level lines end at a merged cell, which are no blanks',
    texts: [...row(100, { 72: '材料费', 190: '1200' }), ...row(116, { 72: '运输费', 130: '300' })],
    rects: [rule([68, 104, 186, 104.5]), rule([68, 120, 230, 120.5])],
    blocks: ['材料费', '1200', '运输费', '300'],
  },
  {
    name: 'two columns between a title and a page number, stored line by line across the page',
    texts: [
      { text: 'A title that runs across both of the columns', x: 100, y: 70, size: 16 },
      ...[...column(72, 95, prose('甲乙丙')), ...column(280, 95, prose('丁戊己'))].sort((a, b) => a.y - b.y),
      { text: '7', x: 72, y: 200 },
    ],
    blocks: ['A title that runs across both of the columns', prose('甲乙丙').join('/'), prose('丁戊己').join('/'), '7'],
  },
  {
    name: 'a row printed so small that its columns are less than a point apart',
    texts: [
      { text: '7', x: 90, y: 100, size: 0.6 },
      { text: '11080', x: 91.6, y: 100, size: 0.6 },
    ],
    blocks: ['7', '11080'],
  },
  {
    name: 'a form that was filled in later, on blanks and in gaps, and a little too high',
    texts: [
      ...row(100, { 72: '甲方：________应当在', 204: '日内支付' }),
      ...row(116, { 72: '约定的款项。' }),
      ...row(99, { 112: '恒远', 192: '30' }),
    ],
    blocks: ['甲方：________ 恒远 应当在30日内支付/约定的款项。'],
  },
  {
    name: 'a watermark over the blanks of a form',
    texts: [
      ...column(72, 100, ['甲方：________________', '乙方：________________']),
      { text: '样本', x: 120, y: 112, size: 36 },
    ],
    blocks: ['甲方：________________/乙方：________________', '样本'],
  },
  {
    name: 'columns that pause at the same height',
    texts: [
      ...column(72, 95, prose('甲乙丙')),
      ...column(72, 190, prose('丁戊己')),
      ...column(280, 95, prose('子丑寅')),
      ...column(280, 190, prose('卯辰巳')),
    ],
    blocks: ['甲乙丙', '丁戊己', '子丑寅', '卯辰巳'].map((marks) => prose(marks).join('/')),
  },
  {
    name: 'a table without lines, stored column by column, with a cell of two lines',
    texts: [
      ...column(72, 100, ['Item', 'Bolt']),
      { text: 'Nut', x: 72, y: 148 },
      ...column(200, 100, ['Remark', 'zinc plated,', 'boxed', 'loose']),
      ...column(400, 100, ['Price', '12.50']),
      { text: '0.80', x: 400, y: 148 },
    ],
    blocks: ['Item', 'Remark', 'Price', 'Bolt', 'zinc plated,/boxed', '12.50', 'Nut', 'loose', '0.80'],
  },
  {
    name: 'a ruled table with full cells side by side, both of two lines',
    texts: [
      ...row(100, { 76: '名称规格', 136: '交付地点' }),
      ...row(120, { 76: '不锈钢螺', 136: '上海市浦' }),
      ...row(136, { 76: '栓', 136: '东' }),
    ],
    rects: [
      ...[86, 106, 142].map((y) => rule([70, y, 190, y + 0.5])),
      ...[70, 130, 190].map((x) => rule([x, 86, x + 0.5, 142])),
    ],
    blocks: ['名称规格', '交付地点', '不锈钢螺/栓', '上海市浦/东'],
  },
  {
    name: 'a heading between an address and a table with level lines',
    texts: [
      ...row(100, { 72: 'Ames Ltd', 300: 'Date: 18 April' }),
      ...row(116, { 72: '14 Dock Road', 300: 'Valid until: 30 June' }),
      { text: '1. Supply', x: 72, y: 146 },
      ...row(176, { 76: 'No', 110: 'Item', 290: 'Pieces', 400: 'Price' }),
      ...row(200, { 76: '1', 110: 'Lathe', 290: '2', 400: '485.00' }),
      ...row(224, { 76: '2', 110: 'Cooler', 290: '4', 400: '62.00' }),
    ],
    rects: [184, 208, 232].map((y) => rule([72, y, 450, y + 0.5])),
    blocks: [
      ...['Ames Ltd', 'Date: 18 April', '14 Dock Road', 'Valid until: 30 June', '1. Supply', 'No', 'Item', 'Pieces'],
      ...['Price', '1', 'Lathe', '2', '485.00', '2', 'Cooler', '4', '62.00'],
    ],
  },
  {
    name: 'a table of words, whose rows stand as close as lines',
    texts: [
      ...column(72, 100, ['Damage', 'Fire', 'Burglary or theft', 'Water']),
      ...column(200, 100, ['Basic', 'Yes', 'No', 'No']),
      ...column(260, 100, ['Comfort', 'Yes', 'Yes', 'No']),
    ],
    blocks: ['Damage', 'Basic', 'Comfort', 'Fire', 'Yes', 'Yes', 'Burglary or theft', 'No', 'Yes', 'Water', 'No', 'No'],
  },
  {
    name: 'signs of another font, printed into the gaps that they have in a line',
    texts: [...row(100, { 72: '本合同所称', 144: '系统', 180: '是指全部设备' }), ...row(100, { 132: '《', 168: '》' })],
    blocks: ['本合同所称《系统》是指全部设备'],
  },
  {
    name: 'clause numbers that hang beside their text',
    texts: [...row(100, { 72: '1.1' }), ...row(148, { 72: '1.2' }), ...column(130, 100, prose('甲乙丙丁戊'))],
    blocks: [`1.1 ${prose('甲乙丙').join('/')}`, `1.2 ${prose('丁戊').join('/')}`],
  },
  {
    name: 'clauses whose text stands close behind their numbers',
    texts: rows((letter) => ({ 72: `${letter}.`, 88: 'Fees are due.' })),
    blocks: LETTERS.map((letter) => `${letter}. Fees are due.`),
  },
  {
    name: 'a table with such numbers in its first column',
    texts: rows((letter) => ({ 72: `${letter}.`, 88: 'Bolt', 200: '12.50' })),
    blocks: LETTERS.flatMap((letter) => [`${letter}.`, 'Bolt', '12.50']),
  },
  {
    name: 'a table of nothing but counts and articles',
    texts: rows(() => ({ 74: '4', 88: 'Bolt' })),
    blocks: LETTERS.flatMap(() => ['4', 'Bolt']),
  },
  {
    name: 'a table of nothing but prices and articles',
    texts: rows(() => ({ 50: '12.50', 88: 'Bolt' })),
    blocks: LETTERS.flatMap(() => ['12.50', 'Bolt']),
  },
  {
    name: 'paragraphs that begin after a short line, at an indent, at a clause number and at a new size',
    texts: [
      ...column(72, 100, [...prose('甲'), '完毕。', ...prose('乙丙')]),
      { text: '丁方应当按照约定的期限交', x: 96, y: 164 },
      ...column(72, 180, ['戊方应当按照约定的期限交付。', '第二条应当按照约定的期限交付']),
      { text: '附则', x: 72, y: 214, size: 15 },
    ],
    blocks: [
      `${prose('甲')}/完毕。`,
      prose('乙丙').join('/'),
      '丁方应当按照约定的期限交/戊方应当按照约定的期限交付。',
      '第二条应当按照约定的期限交付',
      '附则',
    ],
  },
  {
    name: 'paragraphs with an indent, of which the first fills its only line',
    texts: [
      ...column(96, 100, ['乙方应当按照约定支付货款。', '丁方应当按照约定的期限验收']),
      ...column(72, 132, ['货物并在十日内提出书面的异议', '逾期视为合格。']),
    ],
    blocks: ['乙方应当按照约定支付货款。', '丁方应当按照约定的期限验收/货物并在十日内提出书面的异议/逾期视为合格。'],
  },
  {
    name: 'a wide quotation mark that is moved closer to a bracket, and begins before it',
    texts: [...row(100, { 72: '买方', 96: '(' }), ...row(100, { 94: '“', 106: '甲方' })],
    blocks: ['买方(“甲方'],
  },
  {
    name: 'a range that goes on in a short last line, and a page number between hyphens',
    texts: column(72, 100, ['The rent is due for all of the rooms', 'in rows 69-', '72.', '-3-', '4 rooms are free.']),
    blocks: ['The rent is due for all of the rooms/in rows 69-/72.', '-3-', '4 rooms are free.'],
  },
  {
    name: 'words stored backwards, a superscript, single narrow letters, and justified Chinese',
    texts: [
      ...[...'till'].map((text, index) => ({ text, x: 72 + 3 * index, y: 150 })),
      { text: '2', x: 124, y: 96, size: 8 },
      ...row(100, { 72: 'Area', 100: '5', 114: 'm' }).reverse(),
      ...[...'甲方付款'].map((text, index) => ({ text, x: 72 + 16 * index, y: 200 })),
    ],
    blocks: ['Area 5 m2', 'till', '甲方付款'],
  },
  {
    name: 'small type half an em above its line, but not half an em below one',
    texts: [
      ...[
        { text: 'Area 10 m', x: 72, y: 100 },
        { text: '2', x: 124, y: 94, size: 7 },
      ],
      ...[
        { text: 'Area 10 m', x: 72, y: 150 },
        { text: '2', x: 124, y: 156, size: 7 },
      ],
    ],
    blocks: ['Area 10 m2', 'Area 10 m', '2'],
  },
  {
    name: 'a sign that is raised further beside its text, but not beyond a gap or below it',
    texts: [
      ...[
        { text: 'Area 10 m', x: 72, y: 100 },
        { text: '2', x: 128, y: 91, size: 9 },
        { text: 'or more', x: 133, y: 100 },
      ],
      ...[
        { text: 'Area 10 m', x: 72, y: 150 },
        { text: '2', x: 136, y: 141, size: 9 },
      ],
      ...[
        { text: 'Area 10 m', x: 72, y: 200 },
        { text: '2', x: 128, y: 209, size: 9 },
      ],
    ],
    blocks: ['Area 10 m2or more', '2', 'Area 10 m', 'Area 10 m', '2'],
  },
  {
    name: 'an underline drawn as spaces over a number, and one space in a number',
    texts: [
      ...row(100, { 72: 'Rent 12', 114: '00' }).toSpliced(1, 0, { text: '    ', x: 72, y: 100 }),
      ...row(150, { 72: 'Rent 12 ', 117.4: '00' }),
    ],
    blocks: ['Rent 1200', 'Rent 12 00'],
  },
  {
    name: 'a gap as wide as the other word spaces before a bracket, where PDFium sees none',
    texts: row(100, { 72: 'all', 85.9: 'all', 99.8: '(all', 117.7: 'all)' }),
    blocks: ['all all (all all)'],
  },
  {
    name: 'the dots of contents, half an em apart and in all lines below each other',
    texts: CONTENTS.flatMap(([title, dots], index) => [
      ...row(100 + 16 * index, { 72: title, 250: `${index + 1}` }),
      ...Array.from({ length: dots }, (_, dot) => ({ text: '.', x: 241 - 7.7 * dot, y: 100 + 16 * index })).reverse(),
    ]),
    blocks: CONTENTS.flatMap(([title, dots], index) =>
      dots > 0 ? `${title}${'.'.repeat(dots)}${index + 1}` : [title, `${index + 1}`],
    ),
  },
  {
    name: 'accents that are printed over their letters, and signs that stand by themselves',
    texts: [
      ...row(100, { 72: 'f' }),
      ...row(100, { 76.7: '¨' }),
      ...row(100, { 75.3: 'ur' }),
      ...row(97.5, { 91.7: '¨' }),
      ...row(100, { 89.3: 'Ubung' }),
      ...row(116, { 72: 'x¨ 5´ 30¨ ~2 a^b' }),
      ...row(132, { 72: 'w' }),
      ...row(132, { 80.8: '˛' }),
      ...row(132, { 80.7: 'al' }),
    ],
    blocks: ['für Übung/x¨ 5´ 30¨ ~2 a^b/wąl'],
  },
  {
    name: 'a slanted watermark, set letter by letter',
    texts: [...'IDEA'].map((text, index) => {
      const along = [0, 22, 80, 134][index] * Math.SQRT1_2
      return { text, x: 130 + along, y: 400 - along, angle: 45, size: 80 }
    }),
    blocks: ['IDEA'],
  },
  {
    name: 'a slanted watermark across the text, and a note up the margin',
    texts: [
      { text: 'CONFIDENTIAL', x: 80, y: 150, angle: 30, size: 14 },
      { text: 'Copy 2', x: 40, y: 140, angle: 90 },
      ...column(72, 100, prose('甲乙丙')),
    ],
    blocks: [prose('甲乙丙').join('/'), 'Copy 2', 'CONFIDENTIAL'],
  },
]

test.each(CASES)('reads $name, however the page is turned', async ({ blocks, ...page }) => {
  for (const rotate of [0, 90, 180, 270] as const) {
    expect(textsOf(await layOut({ ...page, rotate })), `turned by ${rotate}`).toEqual(blocks)
  }
})

test('a letter may lean over the space behind it', async () => {
  const layout = await layOut({ texts: row(100, { 72: 'Approval of ', 133: 'Minutes' }) })
  expect(textsOf(layout)).toEqual(['Approval of Minutes'])
})

test.each([90, 180, 270] as const)('reads columns that are written at %i degrees', async (angle) => {
  const turn = ({ text, x, y }: TextSpec) => {
    const [turnedX, turnedY] = { 90: [y, 600 - x], 180: [600 - x, 600 - y], 270: [600 - y, x] }[angle]
    return { text, x: turnedX, y: turnedY, angle }
  }
  const texts = [...column(280, 95, prose('丁戊己')), ...column(72, 95, prose('甲乙丙'))].map(turn)
  const layout = await layOut({ size: [600, 600], rotate: angle, texts })
  expect(textsOf(layout)).toEqual([prose('甲乙丙').join('/'), prose('丁戊己').join('/')])
})

test.each([
  { angle: 0, box: [120, 82.4, 140, 104.4] },
  { angle: 90, box: [82.4, 60, 104.4, 80] },
  { angle: 180, box: [60, 95.6, 80, 117.6] },
  { angle: 270, box: [95.6, 120, 117.6, 140] },
])('boxes of text at $angle degrees count from the corner of the cropped, unrotated page', async ({ angle, box }) => {
  const texts = [
    { text: '甲方', x: 100, y: 100, size: 20, angle },
    { text: 'cut off', x: 10, y: -20 },
  ]
  const { blocks, ...page } = await layOut({ rotate: 90, cropBox: [50, 30, 350, 430], texts })
  const nothing = { isScanned: false, rules: [], pictures: [], boldTurns: new Set() }
  expect(page).toEqual({ width: 300, height: 400, rotation: 90, ...nothing })
  expect(blocks).toHaveLength(1)
  expect(blocks[0].lines[0].chars[1]).toMatchObject({
    text: '方',
    fontSize: 20,
    box: box.map((value) => expect.closeTo(value, 1)),
  })
})

test('a sign that another font writes before its line takes its turn in that', async () => {
  const page = await layOut({ texts: row(100, { 120: '。', 72: '法律效力', 200: '甲方' }).reverse() })
  const turns = (text: string) =>
    page.blocks.flatMap(({ lines }) =>
      lines.flatMap(({ chars }) => chars.filter((char) => text.includes(char.text)).map(({ turn = 0 }) => turn)),
    )
  expect(turns('法律效力。')).toEqual(turns('法律效力。').toSorted((a, b) => a - b))
  // the next cell keeps its own
  expect(turns('甲方')).toEqual([0, 0])
})

const spelt = (text: string, shown: string) => `/Span <</ActualText ${text}>> BDC (${shown}) Tj EMC`
const word = (text: string, sign: string) => `(${text}) Tj 20.7 0 Td ${spelt(`<feff${sign}>`, ' ')} 4 0 Td`

test.each([
  { name: 'a ligature', shown: `(con) Tj ${spelt('(fi)', 'm')} (dential) Tj`, read: 'confidential' },
  {
    name: 'signs around words',
    shown: `${word('rent', '202c')} ${word('part', '200b')} (paid) Tj`,
    read: 'rent part paid',
  },
])('reads what is spelt out, upside down too: $name', async ({ shown, read }) => {
  const show = (matrix: string) => `BT /Latin 12 Tf ${matrix} Tm ${shown} ET`
  const bytes = await makePdf({
    pages: [''],
    edit(document) {
      const content = document.context.stream([show('1 0 0 1 72 700'), show('-1 0 0 -1 300 400')].join('\n'))
      document.getPage(0).node.addContentStream(document.context.register(content))
    },
  })
  expect(textsOf(readDocumentLayout(engine, bytes).pages[0])).toEqual([read, read])
})

test.each([
  { name: 'in gaps beside a ligature', shown: ['(pa) -333 (~es)', '(r)'], at: 83.33, read: 'parties' },
  { name: 'in gaps of slanted letters', slant: 0.33, shown: ['(pa) -333 (ties)', '(r)'], at: 83.33, read: 'parties' },
  {
    name: 'over slanted letters',
    slant: 0.33,
    shown: ['(pay ______ now)', '(900)'],
    at: 96,
    read: 'pay ______ 900 now',
  },
  {
    name: 'over letters of which two are set close',
    shown: ['(The) 390 (price)', '(VOID)'],
    at: 80,
    read: 'Theprice/VOID',
  },
])('letters of another font, printed $name, are read as $read', async ({ slant = 0, shown, at, read }) => {
  const content = shown.map((text, index) => `BT /Latin 12 Tf 1 0 ${slant} 1 ${index ? at : 72} 700 Tm [${text}] TJ ET`)
  const bytes = await makePdf({
    pages: [''],
    edit(document) {
      const { context } = document
      const ToUnicode = context.register(context.stream('1 beginbfchar <7E> <00740069> endbfchar'))
      const font = context.obj({ Type: 'Font', Subtype: 'Type1', BaseFont: 'Times-Roman', ToUnicode })
      document.getPage(0).node.setFontDictionary(PDFName.of('Latin'), context.register(font))
      document.getPage(0).node.addContentStream(context.register(context.stream(content.join('\n'))))
    },
  })
  expect(textsOf(readDocumentLayout(engine, bytes).pages[0])).toEqual([read])
})

test('a scan stays one with recognised text behind it, which is read only on request', async () => {
  const images = [{ box: [0, 0, 595, 800] as const }]
  const hidden = { images, texts: [{ text: 'Recognised words', x: 72, y: 72, invisible: true }] }
  expect(await layOut(hidden)).toMatchObject({ isScanned: true, blocks: [] })
  const kept = await layOut(hidden, true)
  expect([kept.isScanned, textsOf(kept)]).toEqual([true, ['Recognised words']])
  expect((await layOut({ images, lines: ['Text on a background'] })).isScanned).toBe(false)
  expect((await layOut({ images: [{ box: [0, 500, 595, 1500] }] })).isScanned).toBe(false)
})

test('a font that declares a huge descent gets boxes of its size, and keeps its text at the foot of the page', async () => {
  const bytes = await makePdf({
    pages: [{ texts: [{ text: 'aa', x: 72, y: 820 }] }],
    edit(document) {
      const { context } = document
      const font = context.obj({
        Type: 'Font',
        Subtype: 'TrueType',
        BaseFont: 'Verdana',
        FirstChar: 97,
        LastChar: 97,
        Widths: [1000],
        FontDescriptor: { Flags: 32, Ascent: 900, Descent: -12000, FontBBox: [0, -12000, 1000, 900] },
      })
      document.getPage(0).node.setFontDictionary(PDFName.of('Latin'), context.register(font))
    },
  })
  const [{ blocks }] = readDocumentLayout(engine, bytes).pages
  expect(blocks.map(({ box }) => box.map(Math.round))).toEqual([[72, 809, 96, 823]])
})

test('a Type 3 font, whose size says nothing, is measured by its glyphs', async () => {
  const bytes = await makePdf({
    pages: [{ texts: [{ text: 'aa', x: 72, y: 100, size: 1 }] }],
    edit(document) {
      const { context } = document
      const font = context.obj({
        Type: 'Font',
        Subtype: 'Type3',
        FontBBox: [0, 0, 12, 12],
        FontMatrix: [1, 0, 0, 1, 0, 0],
        CharProcs: { a: context.register(context.stream('12 0 0 0 12 12 d1 0 0 12 12 re f')) },
        Encoding: { Differences: [97, 'a'] },
        FirstChar: 97,
        LastChar: 97,
        Widths: [12],
      })
      document.getPage(0).node.setFontDictionary(PDFName.of('Latin'), context.register(font))
    },
  })
  expect(readDocumentLayout(engine, bytes).pages[0].blocks[0].lines[0].fontSize).toBeCloseTo(12, 0)
})
