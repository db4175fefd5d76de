import { makePdf, numberedPages } from '@tests/fixtures/makePdf'
import { startEngineWorker, VIEWER_FILES } from '@tests/fixtures/startEngineWorker'
import { getDocument, PDFWorker } from '@viewer/core/library/pdfLibrary'
import { PDFDocument } from 'pdf-lib'
import { expect, onTestFinished, test } from 'vitest'
import { commands } from 'vitest/browser'
import { median } from './median'

const PAGES = 80
const OPENINGS = 5
const IMAGE = { width: 1190, height: 1684 }

type Bytes = Uint8Array<ArrayBuffer>

/** The demo's contract, over and over, with `across` x `across` of its widely spaced pages on each sheet. */
async function makeLongContract(across: 1 | 2): Promise<Bytes> {
  const source = await PDFDocument.load(await commands.readFile('renderer/static/data/demo/pdf1', 'base64'))
  const long = await PDFDocument.create()
  const pages = await long.embedPdf(source, source.getPageIndices())
  const { width, height } = pages[0].scale(1 / across)
  for (let sheet = 0, next = 0; sheet < PAGES; sheet++) {
    const page = long.addPage([width * across, height * across])
    for (let place = 0; place < across ** 2; place++) {
      const corner = { x: (place % across) * width, y: Math.floor(place / across) * height }
      page.drawPage(pages[next++ % pages.length], { ...corner, width, height })
    }
  }
  return new Uint8Array(await long.save())
}

/** Full pages of about 1,200 characters, with embedded fonts and tables, as in the documents that people compare. */
const contract = await makeLongContract(2)
/** With so little to draw, the fixed cost of making the bitmap takes most of the engine's lead. */
const sparseContract = await makeLongContract(1)
/** The library's best case: the browser draws the glyphs of a standard font for it. */
const plainText = await makePdf({ pages: numberedPages(PAGES, 40) })

type Side = 'engine' | 'library'
type Times = Record<Side, number[]>

/** Milliseconds of each round. The sides take turns, also at going first, so that a busy machine hits both alike. */
async function timeInTurns(rounds: number, work: Record<Side, (round: number) => Promise<unknown>>): Promise<Times> {
  const times: Times = { engine: [], library: [] }
  for (let round = 0; round < rounds; round++) {
    const order: Side[] = round % 2 ? ['library', 'engine'] : ['engine', 'library']
    for (const side of order) {
      const start = performance.now()
      await work[side](round)
      times[side].push(performance.now() - start)
    }
  }
  return times
}

const sum = (times: number[]) => times.reduce((total, time) => total + time)

function report(what: string, times: Times, summarize: (times: number[]) => number): number {
  const [engine, library] = [summarize(times.engine), summarize(times.library)]
  const ratio = engine / library
  console.log(
    `${what}: engine ${engine.toFixed(1)} ms, PDF library ${library.toFixed(1)} ms, ratio ${ratio.toFixed(2)}`,
  )
  return ratio
}

async function openInEngine(data: Bytes) {
  const { worker, channel, load } = await startEngineWorker()
  onTestFinished(() => worker.terminate())
  await load(data.slice())
  return channel
}

function openInLibrary(data: Bytes) {
  const port = new Worker(`${VIEWER_FILES}worker/pdf.worker.js`, { type: 'module' })
  onTestFinished(() => port.terminate())
  const standardFontDataUrl = `${VIEWER_FILES}assets/standard_fonts/`
  return getDocument({ data: data.slice(), standardFontDataUrl, worker: PDFWorker.create({ port }) }).promise
}

test('opening a contract of 80 pages', async () => {
  const times = await timeInTurns(OPENINGS, {
    engine: () => openInEngine(contract),
    library: () => openInLibrary(contract),
  })
  report('Opening, with the start of the worker (median)', times, median)
})

async function timePageImages(data: Bytes): Promise<Times> {
  const [channel, library] = await Promise.all([openInEngine(data), openInLibrary(data)])
  return timeInTurns(PAGES, {
    async engine(index) {
      const bitmap = await channel.sendWithPromise('RenderPageImage', {
        index,
        ...IMAGE,
        rotation: 0,
        devicePixelRatio: 1,
      })
      bitmap.close()
    },
    async library(index) {
      const page = await library.getPage(index + 1)
      const canvas = Object.assign(document.createElement('canvas'), IMAGE)
      await page.render({ canvas, viewport: page.getViewport({ scale: 2 }) }).promise
      // A canvas only records what is drawn until somebody needs its pixels.
      canvas.getContext('2d')?.getImageData(0, 0, 1, 1)
      // Freed here as the bitmap is, or the collector would do it in the other side's time.
      canvas.width = 0
    },
  })
}

test('the image of each page', async () => {
  const ratio = report('A page image of 1190 x 1684 (median)', await timePageImages(contract), median)
  report('The same for pages of about 300 characters (median)', await timePageImages(sparseContract), median)
  report('The same for plain text in a standard font (median)', await timePageImages(plainText), median)
  expect(ratio).toBeLessThanOrEqual(0.8)
})

test('the text of all pages', async () => {
  const [channel, library] = await Promise.all([openInEngine(contract), openInLibrary(contract)])
  let text = ''
  const times = await timeInTurns(PAGES, {
    async engine(pageIndex) {
      const count = await channel.sendWithPromise('GetCharCount', pageIndex)
      text += await channel.sendWithPromise('GetTextContent', { pageIndex, index: 0, count })
    },
    library: async (index) => (await library.getPage(index + 1)).getTextContent(),
  })
  report('Text of all pages (the engine with a box a character, in reading order)', times, sum)
  expect(text).toContain('合同')
})
