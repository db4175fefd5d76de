import { printInChromium } from '@tests/fixtures/printInChromium'
import { fileBrowser } from '@tests/harness/fileBrowser'
import { expect, test } from 'vitest'
import { readPdf } from '../documents/readPdf'
import { textOf } from '../documents/Token'
import { countText } from './CountedText'
import { Vocabulary } from './Vocabulary'

test.each(['', '; border: 1px solid'])(
  'a number that goes on in the next line of a narrow cell is one word%s',
  async (border) => {
    const rows = [
      ['Price', '24130.00', '24130.00'],
      ['Steel in t', '24130.356', '24130.356'],
      ['Account', '4301021109100234', '4301021109100234'],
      ['Long account', '3205230011010000023456', '3205230011010000023456'],
      ['Two prices', '386.50<br>9.50', '386.50 9.50'],
      ['Two sums', '386500<br>95000', '386500 95000'],
      ['Two phones', '8441109<br>8441203', '8441109 8441203'],
    ]
    const html = `<style>td { width: 45pt; padding: 2pt 5pt; font-size: 12pt; overflow-wrap: anywhere; border: ${border} }</style>
    <table style="table-layout: fixed; width: 110pt; border-collapse: collapse">
    ${rows.map(([name, number]) => `<tr><td>${name}<td>${number}`).join('')}</table>`
    const page = await (await fileBrowser()).newPage()
    const { passages } = countText(await readPdf(await printInChromium(page, { html }), 'a.pdf'), [], new Vocabulary())
    expect(passages.map(({ tokens }) => tokens.map(({ text }) => text).join(' '))).toEqual(
      rows.map(([name, , words]) => `${name} ${words}`),
    )
  },
)

test.each(['工程师', '6222024301001234567'])('a number that a page cuts is one, too, beside %s', async (beside) => {
  const staff = [
    '李明 110101198001011234',
    '王芳 110101198202022345',
    '张伟 110101198303033456',
    '刘洋 110101198404044567',
  ].map((person) => `${person} ${beside}`)
  // the page has room for two rows and a half
  const html = `<style>body { margin: 0; font-size: 12pt; line-height: 15pt; orphans: 1; widows: 1 }
    td { width: 80pt; padding: 0 5pt; overflow-wrap: anywhere; border: 1px solid }</style>
    <table style="table-layout: fixed; width: 160pt; border-collapse: collapse; margin-top: 624pt">
    ${staff.map((row) => `<tr><td>${row.split(' ').join('<td>')}`).join('')}</table>`
  const page = await (await fileBrowser()).newPage()
  const { passages } = countText(await readPdf(await printInChromium(page, { html }), 'a.pdf'), [], new Vocabulary())
  expect(passages.map(({ tokens }) => textOf(tokens))).toEqual(staff)
})

test('two people of a group that a page parts keep their own numbers', async () => {
  const html = `<style>body { margin: 0; font-size: 12pt; line-height: 15pt } td { padding: 0 3pt; border: 1px solid }</style>
    <table style="border-collapse: collapse; margin-top: 680pt">
    <tr><td rowspan=2>钢筋组<td>6222024301001234999<tr><td>62220243010012</table>`
  const page = await (await fileBrowser()).newPage()
  const { passages } = countText(await readPdf(await printInChromium(page, { html }), 'a.pdf'), [], new Vocabulary())
  const words = passages.flatMap(({ tokens }) => tokens.map(({ text }) => text))
  expect(words).toEqual(expect.arrayContaining(['6222024301001234999', '62220243010012']))
})
