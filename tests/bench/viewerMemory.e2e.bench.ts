import { launchChromium } from '@scripts/launchChromium'
import { expect, onTestFinished, test } from 'vitest'
import { makePdf, numberedPages } from '../fixtures/makePdf'
import { bundleForPage } from '../harness/bundleForPage'
import { serveDocuments } from '../harness/serveDocuments'
import { startReopening } from '../harness/startReopening'

test.each([
  { name: 'in one viewer', newViewers: false },
  { name: 'each time in a new viewer', newViewers: true },
])('a document opened and closed 50 times $name', async ({ name, newViewers }) => {
  const { address } = await serveDocuments({ '/file.pdf': await makePdf({ pages: numberedPages(80, 40) }) })
  // The browser has no optimising compilers: their growing store of code would be counted as heap.
  const browser = await launchChromium(['--js-flags=--no-opt --no-maglev --no-sparkplug'])
  onTestFinished(() => browser.close())
  const page = await browser.newPage()
  await page.goto(address)
  await page.addScriptTag({ content: await bundleForPage('tests/fixtures/viewersSideBySide.ts', 'fixture') })

  const measureAfter = await startReopening(page, '/file.pdf', newViewers)
  const fifth = await measureAfter(5)
  const last = await measureAfter(45)
  const bytes = ({ heapBytes, bufferBytes }: typeof last) => heapBytes + bufferBytes
  console.log(
    `${name}, 50th / 5th: memory ${(bytes(last) / bytes(fifth)).toFixed(3)},`,
    `nodes ${last.nodes} / ${fifth.nodes}, listeners ${last.listeners} / ${fifth.listeners}, no worker left`,
  )
  expect(bytes(last) / bytes(fifth)).toBeLessThan(1.1)
})
