import { makeDocx, paragraph, run, table } from '@tests/fixtures/makeDocx'
import { printInChromium } from '@tests/fixtures/printInChromium'
import { summarize } from '@tests/fixtures/summarize'
import { compareOfficeFiles } from '@tests/harness/compareOfficeFiles'
import { fileBrowser } from '@tests/harness/fileBrowser'
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'

const CLAUSE = 'The tenant keeps the rooms in good repair and pays the rent in advance.'
/** Thin lines on white, which saving with loss makes paler. Both colours are as bright. */
const rule = (color: string) =>
  Array.from({ length: 40 }, (_, row) => `<path d="M0 ${2 * row + 0.5}h240" stroke="${color}" stroke-width="1"/>`).join(
    '',
  )
/** What Word has pasted, and what its print shows. */
const DRAWN = {
  ames: '<path d="M10 60C20 10 40 10 45 60S60 90 70 40 90 20 95 60 130 90 140 50 200 80 240 40" fill="none" stroke="navy"/>',
  bird: '<path d="M10 40C40 90 60 90 65 30S80 10 99 70 130 90 135 30 170 20 190 60 210 90 240 70" fill="none" stroke="navy"/>',
  prices: '<text y="30" font-size="16">Rent 1,480.00</text><text y="60" font-size="16">Charges 230.00</text>',
  otherPrices: '<text y="30" font-size="16">Rent 1,430.00</text><text y="60" font-size="16">Charges 230.00</text>',
  blue: rule('#00f'),
  red: rule('#5e0000'),
}
type Name = keyof typeof DRAWN

let page: Page
const pasted = {} as Record<Name, Uint8Array>
const printed = {} as Record<Name, string>
beforeAll(async () => {
  page = await (await fileBrowser()).newPage()
  for (const name of Object.keys(DRAWN) as Name[]) {
    await page.setContent(`<svg width="250" height="100" stroke-width="3" style="display: block">${DRAWN[name]}</svg>`)
    const svg = page.locator('svg')
    pasted[name] = await svg.screenshot()
    const resaved = await svg.screenshot({ type: 'jpeg', quality: 75 })
    printed[name] = `<img src="data:image/jpeg;base64,${resaved.toString('base64')}" width="200">`
  }
}, 120_000)

const inWord = (name: Name) => `<w:r><w:drawing><a:blip r:embed="${name}"/></w:drawing></w:r>`
function makeWord(): Uint8Array {
  const others = Object.entries(pasted).map(([name, content]) => ({ path: `word/${name}.png`, type: 'image', content }))
  const signatures = table(
    ['Landlord', 'Tenant'],
    [paragraph(inWord('ames')), paragraph(inWord('bird'))],
    ['Ann Ames', 'Ben Bird'],
  )
  return makeDocx(paragraph(CLAUSE) + paragraph(run('The prices: ') + inWord('prices')) + signatures, { others })
}

const print = (prices: Name, ...signatures: (Name | undefined)[]) =>
  printInChromium(page, {
    html: `<p>${CLAUSE}<p>The prices:<p>${printed[prices]}<table width="100%"><tr><td>Landlord<td>Tenant
      <tr>${signatures.map((name) => `<td>${name ? printed[name] : ''}`).join('')}<tr><td>Ann Ames<td>Ben Bird</table>`,
  })

test.each<{ name: string; pictures: [Name, ...(Name | undefined)[]]; lost: number; added: number }>([
  { name: 'the same, saved with loss and beside other text', pictures: ['prices', 'ames', 'bird'], lost: 0, added: 0 },
  { name: 'another digit', pictures: ['otherPrices', 'ames', 'bird'], lost: 1, added: 1 },
  { name: 'a missing signature', pictures: ['prices', 'ames', undefined], lost: 1, added: 0 },
  { name: 'one signature twice', pictures: ['prices', 'ames', 'ames'], lost: 1, added: 1 },
  { name: 'signatures that changed places', pictures: ['prices', 'bird', 'ames'], lost: 1, added: 1 },
])('the pictures of a Word document in its print: $name', async ({ pictures, lost, added }) => {
  const { result } = await compareOfficeFiles(makeWord(), await print(...pictures), ['a.docx', 'b.pdf'])
  const found = summarize(result).map((difference) => difference.replace(/^\w+: /, ''))
  expect(found.sort()).toEqual([...Array(added).fill('>[图片]'), ...Array(lost).fill('[图片]>')])
})

test.each<{ name: Name; found: string[] }>([
  { name: 'blue', found: [] },
  { name: 'red', found: ['para_replace: [图片]>[图片]'] },
])('a picture with thin blue lines in a print that has them $name, saved with loss', async ({ name, found }) => {
  const others = [{ path: 'word/blue.png', type: 'image', content: pasted.blue }]
  const word = makeDocx(paragraph(CLAUSE) + paragraph(inWord('blue')), { others })
  const print = await printInChromium(page, { html: `<p>${CLAUSE}<p>${printed[name]}` })
  expect(summarize((await compareOfficeFiles(word, print, ['a.docx', 'b.pdf'])).result)).toEqual(found)
})

test.each([
  { name: 'the same part', top: 0, height: 40, found: [] },
  { name: 'another part', top: -30, height: 40, found: ['para_replace: [图片]>[图片]'] },
  { name: 'the whole', top: 0, height: 80, found: ['para_replace: [图片]>[图片]'] },
])('a picture that Word crops, where its print shows $name', async ({ top, height, found }) => {
  const cropped = '<w:r><w:drawing><pic><a:blip r:embed="prices"/><a:srcRect b="50000"/></pic></w:drawing></w:r>'
  const others = [{ path: 'word/prices.png', type: 'image', content: pasted.prices }]
  const word = makeDocx(paragraph(CLAUSE) + paragraph(cropped), { others })
  const html = `<p>${CLAUSE}<div style="height: ${height}px; overflow: hidden">
    <div style="margin-top: ${top}px">${printed.prices}</div></div>`
  const { result } = await compareOfficeFiles(word, await printInChromium(page, { html }), ['a.docx', 'b.pdf'])
  expect(summarize(result)).toEqual(found)
})
