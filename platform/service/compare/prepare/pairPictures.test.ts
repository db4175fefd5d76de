import { cell, makeDocx, paragraph, run, table } from '@tests/fixtures/makeDocx'
import { makePdf, type PageSpec } from '@tests/fixtures/makePdf'
import { printInChromium } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { expect, test } from 'vitest'
import type { Passage } from '../../documents/Passage'
import { readPdf } from '../../documents/readPdf'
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
