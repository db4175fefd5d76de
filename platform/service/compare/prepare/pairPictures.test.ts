import { cell, makeDocx, paragraph, run, table } from '@tests/fixtures/makeDocx'
import { makePdf, type PageSpec } from '@tests/fixtures/makePdf'
import type { OfficePart } from '@tests/fixtures/officeParts'
import { printInChromium } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { fileBrowser } from '@tests/harness/fileBrowser'
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { type Passage, tokensOf } from '../../documents/Passage'
import { readPdf } from '../../documents/readPdf'
import { isPicture } from '../../documents/Token'
import { tokenizeNode } from '../../documents/tokenize'
import { compareDocuments } from '../compareDocuments'

const TEXTS = ['The rent is paid in advance.', 'Bird insures the house.', 'Signed for Ames:']
const atFoot = { box: [400, 740, 460, 800], grey: 7 } as const
const besideName = { box: [200, 100, 260, 160], grey: 7 } as const

const print = (isSigned: boolean) =>
  makePdf({
    pages: TEXTS.map((text, page): PageSpec => {
      return { lines: [text], images: isSigned && page === 2 ? [atFoot, besideName] : [atFoot] }
    }),
  })

test.each([
  { name: 'is there', isSigned: true, found: [] },
  { name: 'is missing', isSigned: false, found: ['para_delete: [图片]>'] },
])('a seal at the foot of each page stands beside a signature, too, where it $name', async ({ isSigned, found }) => {
  const printed = await readPdf(await print(isSigned), 'b.pdf')
  const [{ tokens }] = printed.page_footer
  const seal = (): Passage => ({ kind: 'paragraph', numbering: 0, tokens: [{ ...tokens[0], chars: [] }] })
  const body = TEXTS.map((text, id): Passage => {
    return { kind: 'paragraph', numbering: 0, tokens: tokenizeNode(id, [{ text }]) }
  })
  const word = { body: [...body, seal()], page_header: [], page_footer: [seal()], pages: [] }
  expect(summarize(compareDocuments(word, printed))).toEqual(found)
})

test('signatures side by side that have changed places are listed', async () => {
  const print = async (...greys: number[]) => {
    const images = greys.map((grey, at): NonNullable<PageSpec['images']>[number] => {
      return { box: [100 + 150 * at, 300, 200 + 150 * at, 340], grey }
    })
    return readPdf(await makePdf({ pages: [{ lines: [TEXTS[0]], images }] }), 'b.pdf')
  }
  const [same, exchanged] = [await print(7, 9), await print(9, 7)]
  const signatures = tokensOf(same.body).filter(isPicture)
  const texts = [tokenizeNode(0, [{ text: TEXTS[0] }]), signatures.map((token) => ({ ...token, chars: [] }))]
  const body = texts.map((tokens): Passage => ({ kind: 'paragraph', numbering: 0, tokens }))
  const word = { body, page_header: [], page_footer: [], pages: [] }
  expect(summarize(compareDocuments(word, same))).toEqual([])
  expect(summarize(compareDocuments(word, exchanged))).not.toEqual([])
})

const drawing = (kind: 'inline' | 'anchor', name: string) =>
  `<w:r><w:drawing><w:${kind}><a:blip r:embed="${name}"/></w:${kind}></w:drawing></w:r>`
const TICK = drawing('inline', 'tick')
const htmlRow = (...cells: string[]) => `<tr>${cells.map((own) => `<td>${own}`).join('')}`

test('a picture in a cell or a line of text belongs there, in Word and in print', async () => {
  const page = await (await fileBrowser()).newPage()
  const draw = async (color: string, size: number) => {
    await page.setContent(`<div style="width: ${size}px; height: ${size}px; background: ${color}">`)
    return page.locator('div').screenshot()
  }
  const files = { tick: await draw('green', 12), photo: await draw('linear-gradient(red, blue)', 90) }
  const others = Object.entries(files).map(([name, content]) => ({ path: `word/${name}.png`, type: 'image', content }))
  const image = (name: keyof typeof files, style = '') =>
    `<img style="${style}" src="data:image/png;base64,${files[name].toString('base64')}">`
  const tick = image('tick')

  const word = makeDocx(
    paragraph(TEXTS[0]) +
      table(['Question', 'Yes', 'No'], ['Any lawsuits?', cell(paragraph(TICK)), ''], ['Taxes paid?', 'x', '']) +
      paragraph(`${run('Bird insures against ')}${TICK}${run(' fire, or against water.')}`) +
      table([cell(paragraph(drawing('inline', 'photo')) + paragraph('The gate')), 'Harbour Street']) +
      paragraph(`${drawing('anchor', 'tick')}${run('The lease ends in May, and not before.')}`),
    { others },
  )
  const print = async ([yes, no]: string[], [fire, water]: string[], style = 'border: 1px solid') => {
    const html = `<style>table { border-collapse: collapse } td { ${style}; padding: 4px }</style><p>${TEXTS[0]}
      <table>${htmlRow('Question', 'Yes', 'No')}${htmlRow('Any lawsuits?', yes, no)}${htmlRow('Taxes paid?', 'x', '')}</table>
      <p>Bird insures against ${fire} fire, or against ${water} water.
      <table>${htmlRow(`${image('photo')}<br>The gate`, 'Harbour Street')}</table>
      <p>The lease ends in May, ${tick} and not before.`
    return summarize(
      (await compareOfficeFiles(word, await printInChromium(page, { html }), ['a.docx', 'b.pdf'])).result,
    )
  }
  expect(await print([tick, ''], [tick, ''])).toEqual([])
  // without lines its column is only guessed
  expect((await print([tick, ''], [tick, ''], 'border: 0')).join()).not.toContain('图片')
  expect(await print(['', tick], [tick, ''])).toEqual(['cells_change: [图片]>', 'cells_change: >[图片]'])
  expect(await print([tick, ''], ['', tick])).toEqual(['chars_change: [图片]>, >[图片]'])
})

let page: Page
let signature: { others: OfficePart[]; image: string }
beforeAll(async () => {
  page = await (await fileBrowser()).newPage()
  const line = 'M10 60C20 10 40 10 45 60S60 90 70 40 90 20 95 60 130 90 140 50 200 80 240 40'
  await page.setContent(
    `<svg width="250" height="100"><path d="${line}" fill="none" stroke="navy" stroke-width="3"/></svg>`,
  )
  const content = await page.locator('svg').screenshot()
  signature = {
    others: [{ path: 'word/signature.png', type: 'image', content }],
    image: `<img width="150" src="data:image/png;base64,${content.toString('base64')}">`,
  }
}, 120_000)

const older = (style: string) =>
  `<w:r><w:pict><v:shape style="${style}"><v:imagedata r:id="signature"/></v:shape></w:pict></w:r>`

type Sides = [ames: string, bird: string]

test.each<{ place: string; word: (...sides: Sides) => string; html: (...sides: Sides) => string }>([
  {
    place: 'behind a name',
    word: (ames, bird) =>
      paragraph(run('For the seller, Ames: ') + ames) + paragraph(run('For the buyer, Bird: ') + bird),
    html: (ames, bird) => `<p>For the seller, Ames: ${ames}<p>For the buyer, Bird: ${bird}`,
  },
  {
    place: 'above a name',
    word: (ames, bird) =>
      paragraph(ames) + paragraph('Ann Ames, director') + paragraph(bird) + paragraph('Ben Bird, manager'),
    html: (ames, bird) => `<p>${ames}<p>Ann Ames, director<p>${bird}<p>Ben Bird, manager`,
  },
  {
    place: 'between two names in a line',
    word: (ames, bird) => paragraph(`${run('Seller: ')}${ames}<w:r><w:tab/></w:r>${run('Buyer: ')}${bird}`),
    html: (ames, bird) => `<p>Seller: ${ames}<span style="margin-left: 40px">Buyer: ${bird}</span>`,
  },
  {
    place: 'in a row without lines',
    word: (ames, bird) =>
      table(['The seller', 'The buyer'], [paragraph(ames), paragraph(bird)], ['Ann Ames', 'Ben Bird']),
    html: (ames, bird) =>
      `<table width="100%">${htmlRow('The seller', 'The buyer')}${htmlRow(ames, bird)}${htmlRow('Ann Ames', 'Ben Bird')}</table>`,
  },
  {
    place: 'among the lines of a cell',
    word: (ames, bird) =>
      table([
        cell(paragraph('The seller') + paragraph(ames) + paragraph('Ann Ames')),
        cell(paragraph('The buyer') + paragraph(bird) + paragraph('Ben Bird')),
      ]),
    html: (ames, bird) =>
      `<table width="100%" style="vertical-align: top">${htmlRow(`The seller<br>${ames}<br>Ann Ames`, `The buyer<br>${bird}<br>Ben Bird`)}</table>`,
  },
])('a signature that stands $place belongs to it, in Word and in print', async ({ word, html }) => {
  const { others, image } = signature
  const makeWord = (...sides: Sides) => makeDocx(paragraph(TEXTS[0]) + word(...sides) + paragraph(TEXTS[1]), { others })
  const print = (...sides: Sides) => printInChromium(page, { html: `<p>${TEXTS[0]}${html(...sides)}<p>${TEXTS[1]}` })
  const compare = async (left: Uint8Array, right: Uint8Array, names: string[]) =>
    summarize((await compareOfficeFiles(left, right, names)).result).join()

  const signed = drawing('inline', 'signature')
  const [byAmes, byBird] = [makeWord(signed, ''), makeWord('', signed)]
  const [printedAmes, printedBird] = [await print(image, ''), await print('', image)]
  expect(await compare(byAmes, printedAmes, ['a.docx', 'b.pdf'])).toBe('')
  expect(await compare(byBird, printedBird, ['a.docx', 'b.pdf'])).toBe('')
  // it may be listed by the name that it has passed
  expect(await compare(byAmes, printedBird, ['a.docx', 'b.pdf'])).not.toBe('')
  expect(await compare(printedAmes, byBird, ['a.pdf', 'b.docx'])).not.toBe('')
  expect(await compare(printedAmes, printedBird, ['a.pdf', 'b.pdf'])).not.toBe('')
})

test.each([
  { name: 'a picture that has its own place', picture: drawing('anchor', 'signature'), found: [] },
  { name: 'an older one', picture: older('position:absolute;width:150pt'), found: [] },
  {
    name: 'one that is set like a character',
    picture: older('width:150pt'),
    found: ['para_delete: [图片]>', 'para_insert: >[图片]'],
  },
])('$name, printed below the next paragraph', async ({ picture, found }) => {
  const { others, image } = signature
  const word = makeDocx([picture, ...TEXTS].map((text) => paragraph(text)).join(''), { others })
  const printed = await printInChromium(page, { html: `<p>${TEXTS[0]}<p>${image}<p>${TEXTS[1]}<p>${TEXTS[2]}` })
  expect(summarize((await compareOfficeFiles(word, printed, ['a.docx', 'b.pdf'])).result)).toEqual(found)
})
