import { makePdf } from '@tests/fixtures/makePdf'
import { beforeAll, expect, test } from 'vitest'
import { createEngineModule } from '../createEngineModule'
import type { EngineModule } from '../EngineModule'
import { readDocumentLayout } from '../readDocumentLayout'
import { readEngineBinary } from '../readEngineBinary'

let engine: EngineModule
beforeAll(async () => {
  engine = await createEngineModule({ wasmBinary: await readEngineBinary() })
})

/** Each character is 12 points wide, and the lines that strike it out lie at 196. */
const CLAUSE = { text: '卖方对此不承担责任', x: 72, y: 200 }
const strip = (top: number, bottom = top + 1.25, from = 72, to = 180) =>
  `${from} ${top} ${to - from} ${bottom - top} re f `
const shading = Array.from({ length: 20 }, (_, index) => `${0.8 + index / 100} g ${strip(185 + 1.2 * index)}`)

test.each([
  { name: 'a line through a word', drawn: '120 196 m 132 196 l S', struck: '不' },
  { name: 'a narrow box through a word', drawn: strip(195.7, 196.3, 120, 132), struck: '不' },
  { name: 'a double line', drawn: '120 195 m 132 195 l 120 197 m 132 197 l S', struck: '不' },
  {
    name: 'lines that follow each other',
    drawn: [72, 84, 96].map((x) => strip(196, 196.5, x, x + 12)),
    struck: '卖方对',
  },
  {
    name: 'a line through a coloured text',
    drawn: `1 1 0 rg ${strip(188, 203)} 0 g ${strip(196, 196.5)}`,
    struck: CLAUSE.text,
  },
  {
    name: 'a line through a whole cell, drawn with its borders',
    drawn: '72 186 108 20 re 72 196 m 180 196 l S',
    struck: CLAUSE.text,
  },
  {
    name: 'a line that meets the border of its cell',
    drawn: [strip(196, 196.5), strip(196, 196.5, 180, 180.5), strip(196.5, 216, 180, 180.5)],
    struck: CLAUSE.text,
  },
  { name: 'a flat box across a line', drawn: '60 190 140 7 re S', struck: CLAUSE.text },
  { name: 'the edge of a box that is too low', drawn: '60 170 150 26 re S', struck: '' },
  {
    name: 'the edge of one with round corners',
    drawn: '60 180 m 60 190 62 196 70 196 c 200 196 l 208 196 210 190 210 180 c 210 170 l 60 170 l s',
    struck: '',
  },
  { name: 'shading whose colour changes', drawn: shading, struck: '' },
])('$name strikes out $struck', async ({ drawn, struck }) => {
  const pdf = await makePdf({
    pages: [{ texts: [CLAUSE] }],
    edit(document) {
      const content = `q 1 0 0 -1 0 842 cm ${[drawn].flat().join(' ')} Q`
      document.getPage(0).node.addContentStream(document.context.register(document.context.stream(content)))
    },
  })
  const [page] = readDocumentLayout(engine, pdf, { keepInvisibleText: false }).pages
  const chars = page.blocks.flatMap(({ lines }) => lines.flatMap((line) => line.chars))
  expect(chars.map(({ text }) => text).join('')).toBe(CLAUSE.text)
  const own = chars.filter(({ looks }) => looks?.includes('struck'))
  expect(own.map(({ text }) => text).join('')).toBe(struck)
})

test('what somebody writes on a blank is no exponent, though higher and smaller, but may have one', async () => {
  const texts = [
    { text: '面积为', x: 72, y: 100 },
    { text: '（含公摊）。', x: 180, y: 100 },
    { text: '尾款________元。', x: 72, y: 140 },
    { text: '120m', x: 130, y: 98, size: 10 },
    { text: '2', x: 155, y: 94, size: 6 },
    { text: '*', x: 104, y: 134, size: 6 },
    { text: '3600', x: 107, y: 138, size: 10 },
  ]
  const pdf = await makePdf({ pages: [{ texts, rects: [{ box: [108, 101.5, 180, 102], color: [0, 0, 0] }] }] })
  const [page] = readDocumentLayout(engine, pdf, { keepInvisibleText: false }).pages
  const lines = page.blocks.flatMap((block) => block.lines)
  expect(lines.map(({ chars }) => chars.map(({ text }) => text).join(''))).toEqual([
    '面积为 120m2 （含公摊）。',
    '尾款________ *3600 元。',
  ])
  const raised = lines.flatMap(({ chars }) => chars.filter(({ looks }) => looks))
  expect(raised.map(({ text }) => text)).toEqual(['2', '*'])
})
