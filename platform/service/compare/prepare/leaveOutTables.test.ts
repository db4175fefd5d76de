import { makeDocx, paragraph, table } from '@tests/fixtures/makeDocx'
import { makePdf, type PageSpec } from '@tests/fixtures/makePdf'
import { printInChromium } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { describe, expect, test } from 'vitest'

const CLAUSE = 'The tenant has seen the rooms, and takes them as they are.'
const ROWS = [
  ['Defects', 'None'],
  ['Signed', ''],
]
const draw = (shapes: string) => `<svg width="200" height="90" stroke="black" style="display: block">${shapes}</svg>`
const bars = (...heights: number[]) =>
  heights.map((height, at) => `<rect x="${20 + 40 * at}" y="${80 - height}" width="20" height="${height}"/>`).join('')
const axes = '<path d="M10 5V80H190V5ZM10 30H190M10 55H190" fill="none"/>'

test.each([
  { name: 'nothing but room to sign', signed: '', below: '', found: [] },
  { name: 'a mark', signed: draw('<path d="M20 40L40 60L80 10" fill="none"/>'), below: '', found: ['>[图片]'] },
  { name: 'a filled box', signed: draw('<rect x="20" y="20" width="12" height="12"/>'), below: '', found: ['>[图片]'] },
  { name: 'a chart below it', signed: '', below: draw(axes + bars(30, 60, 45)), found: ['>[图片]'] },
  {
    name: 'a plan below it',
    signed: '',
    below: `${draw('<path d="M5 5H195V85H5ZM90 5V85" fill="none"/>')}
      <p style="margin: -60px 0 50px 30px">Kitchen</p>`,
    found: ['>Kitchen', '>[图片]'],
  },
])('the print of a table shows $name', async ({ signed, below, found }) => {
  const page = await (await fileBrowser()).newPage()
  const html = `<style>table { border-collapse: collapse } td { border: 1px solid; width: 200px; height: 110px }</style>
    <p>${CLAUSE}<table><tr><td>Defects<td>None<tr><td>Signed<td>${signed}</table>${below}<p>${CLAUSE}`
  const word = makeDocx(paragraph(CLAUSE) + table(...ROWS) + paragraph(CLAUSE))
  const { result } = await compareOfficeFiles(word, await printInChromium(page, { html }), ['a.docx', 'b.pdf'])
  expect(
    summarize(result)
      .map((difference) => difference.replace(/^\w+: /, ''))
      .sort(),
  ).toEqual(found)
})

test('a frame that stands apart from the lines of its table belongs to them', async () => {
  const lines = [
    ...[0, 239].map((down) => [72, 120 + down, 400, 121 + down]),
    ...[0, 327].map((across) => [72 + across, 120, 73 + across, 360]),
    [74.5, 240, 397.5, 240.5],
    [150, 122.5, 150.5, 240],
    [236, 240, 236.5, 357.5],
  ]
  const rects = lines.map(([x1, y1, x2, y2]) => ({ box: [x1, y1, x2, y2] as const, color: [0, 0, 0] as const }))
  const place = (text: string, x: number, y: number) => ({ text, x, y })
  const texts = [
    place(CLAUSE, 72, 100),
    place('Defects', 80, 150),
    place('None', 160, 150),
    place('Signed', 80, 270),
    place(CLAUSE, 72, 390),
  ]
  const word = makeDocx(paragraph(CLAUSE) + table(...ROWS) + paragraph(CLAUSE))
  const { result } = await compareOfficeFiles(word, await makePdf({ pages: [{ texts, rects }] }), ['a.docx', 'b.pdf'])
  expect(summarize(result)).toEqual([])
})

describe('the shading of blank cells', () => {
  const shade = (y: number, right = 400) =>
    [72, 200].map((left) => ({
      box: [left, y, left === 72 ? 200 : right, y + 16] as const,
      color: [200, 200, 200] as const,
    }))
  const image = { box: [90, 160, 190, 190] as const }

  test.each<{ name: string; page: PageSpec; found: string[] }>([
    { name: 'belongs to their table', page: { rects: [134, 166, 198].flatMap((y) => shade(y)) }, found: [] },
    {
      name: 'counts where no row is as wide',
      page: { rects: [...shade(134), ...shade(166, 300)] },
      found: ['>[图片]', '>[图片]'],
    },
    {
      name: 'counts on a picture',
      page: { rects: [...shade(134), ...shade(166)], images: [image] },
      found: ['>[图片]', '>[图片]', '>[图片]'],
    },
  ])('$name', async ({ page, found }) => {
    const texts = [
      { text: CLAUSE, x: 80, y: 100 },
      { text: 'Defects', x: 80, y: 130 },
      { text: CLAUSE, x: 80, y: 300 },
    ]
    const word = makeDocx(paragraph(CLAUSE) + table(['Defects', ''], ['', ''], ['', '']) + paragraph(CLAUSE))
    const print = await makePdf({ pages: [{ ...page, texts }] })
    const { result } = await compareOfficeFiles(word, print, ['a.docx', 'b.pdf'])
    expect(summarize(result).map((difference) => difference.replace(/^\w+: /, ''))).toEqual(found)
  })
})
