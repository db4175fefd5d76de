import { makePdf, numberedPages } from '@tests/fixtures/makePdf'
import { startEngineWorker, VIEWER_FILES } from '@tests/fixtures/startEngineWorker'
import { getDocument, PDFWorker } from '@viewer/core/library/pdfLibrary'
import { expect, onTestFinished, test } from 'vitest'

const PAGES = 80
const IMAGE = { width: 1190, height: 1684 }
const WARM_UP_PAGES = 5

async function timed<Result>(work: () => Promise<Result>): Promise<[milliseconds: number, result: Result]> {
  const start = performance.now()
  const result = await work()
  return [performance.now() - start, result]
}

const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1]

function report(what: string, engine: number, library: number) {
  const times = `engine ${engine.toFixed(1)} ms, PDF library ${library.toFixed(1)} ms`
  console.log(`${what}: ${times}, ratio ${(engine / library).toFixed(2)}`)
}

test('the engine against the PDF library on a document of 80 full pages', async () => {
  const data = await makePdf({ pages: numberedPages(PAGES, 40) })

  const [engineOpening, { channel, worker }] = await timed(async () => {
    const engine = await startEngineWorker()
    await engine.load(data.slice())
    return engine
  })
  const standardFontDataUrl = `${VIEWER_FILES}assets/standard_fonts/`
  const [libraryOpening, { library, port }] = await timed(async () => {
    const port = new Worker(`${VIEWER_FILES}worker/pdf.worker.js`, { type: 'module' })
    const task = getDocument({ data: data.slice(), standardFontDataUrl, worker: PDFWorker.create({ port }) })
    return { library: await task.promise, port }
  })
  onTestFinished(() => {
    worker.terminate()
    port.terminate()
  })
  report('Opening, with the start of the worker', engineOpening, libraryOpening)

  async function drawWithLibrary(index: number) {
    const page = await library.getPage(index + 1)
    const canvas = Object.assign(document.createElement('canvas'), IMAGE)
    await page.render({ canvas, viewport: page.getViewport({ scale: 2 }) }).promise
    // A canvas only records what is drawn until somebody needs its pixels.
    canvas.getContext('2d')?.getImageData(0, 0, 1, 1)
  }
  // In turns, so that a busy moment of the machine hits both.
  const engineTimes: number[] = []
  const libraryTimes: number[] = []
  for (let index = 0; index < PAGES / 2; index++) {
    const request = { index, ...IMAGE, rotation: 0, devicePixelRatio: 1 }
    const [engineTime, bitmap] = await timed(() => channel.sendWithPromise('RenderPageImage', request))
    bitmap.close()
    const [libraryTime] = await timed(() => drawWithLibrary(index))
    if (index < WARM_UP_PAGES) continue
    engineTimes.push(engineTime)
    libraryTimes.push(libraryTime)
  }
  report('A page image of 1190 x 1684 (median)', median(engineTimes), median(libraryTimes))

  const [engineText, lastPage] = await timed(async () => {
    let text = ''
    for (let pageIndex = 0; pageIndex < PAGES; pageIndex++) {
      const count = await channel.sendWithPromise('GetCharCount', pageIndex)
      text = await channel.sendWithPromise('GetTextContent', { pageIndex, index: 0, count })
    }
    return text
  })
  const [libraryText] = await timed(async () => {
    for (let number = 1; number <= PAGES; number++) await (await library.getPage(number)).getTextContent()
  })
  report('Text of all pages (the engine with a box a character, in reading order)', engineText, libraryText)

  expect(lastPage).toContain('Clause 80.40')
  expect(median(engineTimes) / median(libraryTimes)).toBeLessThanOrEqual(0.8)
})
