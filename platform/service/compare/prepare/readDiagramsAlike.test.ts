import { makeDocx, paragraph } from '@tests/fixtures/makeDocx'
import { makePdf } from '@tests/fixtures/makePdf'
import { printInChromium } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { expect, test } from 'vitest'

/** Left, top, width and height, in points. */
type Place = readonly [number, number, number, number]

const EMU_PER_POINT = 12_700
const BEFORE = 'Whoever lets a house keeps to this order.'
const BEHIND = 'A lease that was not read is void.'
const TEXTS = ['Ames signs', 'Bird reads', 'Ames writes', 'Cole pays']
const BOXES: readonly Place[] = [
  [90, 90, 90, 30],
  [180, 0, 90, 30],
  [0, 0, 90, 30],
  [200, 90, 70, 30],
]
const LINES: readonly Place[] = [
  [45, 30, 70, 60],
  [160, 30, 60, 60],
  [20, 130, 220, 20],
]
const SHAPES = [...BOXES, ...LINES].map((place, index) => ({ place, text: TEXTS[index] ?? '' }))

const sizeOf = ([, , width, height]: Place, unit = EMU_PER_POINT) => `cx="${unit * width}" cy="${unit * height}"`
const boxOf = (place: Place, unit?: number) =>
  `<a:off x="${(unit ?? EMU_PER_POINT) * place[0]}" y="${(unit ?? EMU_PER_POINT) * place[1]}"/><a:ext ${sizeOf(place, unit)}/>`
const drawing = (content: string) => `<w:r><w:drawing>${content}</w:drawing></w:r>`
const shape = (text: string, properties = '') =>
  `<w:wsp><w:spPr>${properties}</w:spPr>${text && `<w:txbxContent>${paragraph(text)}</w:txbxContent>`}</w:wsp>`

const position = (axis: string, from: string, points: number) =>
  `<w:position${axis} relativeFrom="${from}"><w:posOffset>${EMU_PER_POINT * points}</w:posOffset></w:position${axis}>`
const float = ({ text, place }: { text: string; place: Place }) =>
  drawing(
    `<w:anchor>${position('H', 'column', place[0])}${position('V', 'paragraph', place[1])}<w:extent ${sizeOf(place)}/>${shape(text)}</w:anchor>`,
  )

const WHOLE: Place = [0, 0, 270, 150]
// its shapes count in units of their own
const units = `<a:chOff x="0" y="0"/><a:chExt ${sizeOf(WHOLE, 1000)}/>`
const group = drawing(
  `<w:inline><w:extent ${sizeOf(WHOLE)}/><w:wgp><w:grpSpPr><a:xfrm>${boxOf(WHOLE)}${units}</a:xfrm></w:grpSpPr>${SHAPES.map(
    ({ text, place }) => shape(text, `<a:xfrm>${boxOf(place, 1000)}</a:xfrm>`),
  ).join('')}</w:wgp></w:inline>`,
)

const drawn = SHAPES.map(
  ({ text, place }) =>
    `<sp><spPr><a:xfrm>${boxOf(place)}</a:xfrm></spPr><txBody><a:p><a:r><a:t>${text}</a:t></a:r></a:p></txBody><txXfrm>${boxOf(place)}</txXfrm></sp>`,
)
const others = [
  { path: 'word/data.xml', type: 'diagramData', content: '<data><dataModelExt relId="drawn"/></data>' },
  { path: 'word/drawn.xml', type: 'diagramDrawing', content: `<drawing xmlns:a="a">${drawn.join('')}</drawing>` },
]

const laidOut = (room: string) => drawing(`<w:inline>${room}<a:relIds r:dm="data"/></w:inline>`)
// it is printed a little smaller than its room, which its shadows fill
const ROOM: Place = [0, 0, 345, 210]
const STRETCHED = 'div { width: 270pt; transform: scale(1.2, 1.3); transform-origin: 0 0; margin-bottom: 50pt }'

const makeWord = (diagram: string) =>
  makeDocx([BEFORE, diagram, BEHIND].map((own) => paragraph(own)).join(''), { others })

async function print(texts: readonly string[], more: string, isLast = false, style = '') {
  const boxes = BOXES.map(
    ([x, y, width, height], index) =>
      `<b style="left: ${x}pt; top: ${y}pt; width: ${width}pt; height: ${height}pt">${texts[index]}</b>`,
  )
  const lines = LINES.map(([x, y, width, height]) => `<path d="M${x} ${y} l${width} ${height}"/>`)
  const diagram = `<div>${boxes.join('')}<svg viewBox="0 0 270 150" stroke="black" fill="none">${lines.join('')}${more}</svg></div>`
  const html = `<style>div { position: relative; height: 160pt } svg { position: absolute; width: 270pt; height: 150pt }
    b { position: absolute; box-sizing: border-box; border: 1px solid; text-align: center; line-height: 28pt }
    ${style}</style>
    <p>${BEFORE}</p>${isLast ? '' : diagram}<p>${BEHIND}</p>${isLast ? diagram : ''}`
  return printInChromium(await (await fileBrowser()).newPage(), { html })
}

const CASES = [
  { name: 'is the same', found: [] },
  { name: 'stands behind the next paragraph, where there is room', isLast: true, found: [] },
  { name: 'has another word', texts: TEXTS.with(1, 'Cole reads'), found: ['chars_replace: Bird>Cole'] },
  {
    name: 'has two texts in the place of each other',
    texts: TEXTS.with(1, TEXTS[3]).with(3, TEXTS[1]),
    found: ['para_replace: Bird reads>Cole pays', 'para_replace: Cole pays>Bird reads'],
  },
  {
    name: 'has a struck text',
    more: '<path d="M5 15 h80"/>',
    found: ['para_replace: Ames writes>Ames writes（删除线）'],
  },
  { name: 'has one more text', more: '<text x="20" y="70" font-size="12">not</text>', found: ['para_insert: >not'] },
  { name: 'has a tick', more: '<path d="M20 70 l5 8 l12 -16"/>', found: ['para_insert: >[图片]'] },
]

test.each([
  { name: 'shapes of one paragraph', word: makeWord(SHAPES.map(float).join('')), picture: 'para_insert: >[图片]' },
  { name: 'a group', word: makeWord(group), picture: 'para_insert: >[图片]' },
  {
    name: 'a diagram that Word lays out',
    word: makeWord(laidOut('')),
    picture: 'para_replace: [图示]>[图片]',
  },
  {
    name: 'a diagram that Word lays out and another program stretches',
    word: makeWord(laidOut(`<w:extent ${sizeOf(ROOM)}/>`)),
    style: STRETCHED,
    picture: 'para_replace: [图示]>[图片]',
  },
])('$name: what is drawn is listed once, and each text that changed', async ({ word, picture, style }) => {
  for (const { name, texts = TEXTS, more = '', isLast, found } of CASES) {
    const printed = await print(texts, more, isLast, style)
    const { result } = await compareOfficeFiles(word, printed, ['a.docx', 'b.pdf'])
    expect.soft(summarize(result), name).toEqual([picture, ...found])
  }
})

test('a text that stands in the next shape as well is found in each of them', async () => {
  const shapes = [
    { text: 'Ames signs', place: [50, 13, 70, 46] as const, x: 132, y: 139 },
    { text: 'Bird reads', place: [168, 2, 60, 37] as const, x: 245, y: 139 },
    { text: 'Ames signs', place: [50, 13, 70, 46] as const, x: 132, y: 219 },
  ]
  const word = makeDocx([BEFORE, ...shapes.map(float), BEHIND].map((own) => paragraph(own)).join(''))
  const texts = [{ text: BEFORE, x: 72, y: 90 }, ...shapes, { text: BEHIND, x: 72, y: 280 }]
  const compareWith = async (printed: typeof texts) =>
    compareOfficeFiles(word, await makePdf({ pages: [{ texts: printed }] }), ['a.docx', 'b.pdf'])
  expect(summarize((await compareWith(texts)).result)).toEqual([])
  expect(summarize((await compareWith(texts.toSpliced(3, 1))).result)).toEqual(['para_delete: Ames signs>'])
})
