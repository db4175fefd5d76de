/*
 * Drives a real engine worker through its message channels, with small PDFs made for each test.
 * `start` brings up the worker and its channel, and `open` also loads a document, so tests of the
 * time before loading or of a failed start use `start` alone. The expected values follow from the
 * text, colours and sizes that each test puts into its PDF.
 */
import { makePdf, type PdfSpec } from '@tests/fixtures/makePdf'
import { pixelsOf, startEngineWorker, type WorkerSettings } from '@tests/fixtures/startEngineWorker'
import { expect, onTestFinished, test } from 'vitest'

async function start(settings?: WorkerSettings) {
  const engine = await startEngineWorker(settings)
  // Registered as soon as the worker is there, so it is stopped even when the test fails later on.
  onTestFinished(() => engine.worker.terminate())
  return engine
}

async function open(spec: PdfSpec, settings?: WorkerSettings) {
  const { channel, load } = await start(settings)
  await load(await makePdf(spec))
  return channel
}

/**
 * What the image requests share. Each test adds the pixel size and, where needed, another page
 * index.
 */
const image = { index: 0, rotation: 0, devicePixelRatio: 1 }

test('hands each request to its command, the arguments in their places', async () => {
  const channel = await open({
    pages: ['Cover', { rotate: 180, lines: ['One two. Three four.', 'Five'] }],
    outline: [{ title: 'A', page: 0, children: [{ title: 'B', page: 1 }] }],
  })
  const ask = channel.sendWithPromise.bind(channel)
  const pageIndex = 1
  expect(await ask('GetPageAngle', 1)).toBe(180)
  // In "One two. Three four." the characters 0 to 3 are "One" and a space, so three characters
  // from index 4 are "two".
  expect(await ask('GetTextContent', { pageIndex, index: 4, count: 3 })).toBe('two')
  expect(await ask('GetTextRects', { pageIndex, index: 4, count: 3 })).toHaveLength(3)
  expect(await ask('GetCharRects', { pageIndex, index: 4, count: 2 })).toHaveLength(2)
  const [[left, top]] = await ask('GetCharRects', { pageIndex, index: 4, count: 1 })
  // A point just inside the box of character 4. With no tolerance, it can only match that
  // character, hence [4, 4].
  const point = { x: left + 1, y: top + 5, xTolerance: 0, yTolerance: 0 }
  expect(await ask('GetCharIndexNearPoint', { index: pageIndex, ...point })).toEqual([4, 4])
  // Character 4 belongs to "One two.", the first sentence, which begins at 0.
  expect((await ask('GetExpandSentenceIndexRange', { pageIndex, startIndex: 4 }))[0]).toBe(0)
  expect(await ask('GetDocumentOutline')).toMatchObject([{ title: 'A', children: [{ title: 'B', children: [] }] }])
  // In the flat list children are positions in that list: the 1 under A points to B.
  expect(await ask('GetDocumentOutline', true)).toMatchObject([{ title: 'A', children: [1] }, { title: 'B' }])
  expect(new TextDecoder().decode((await ask('SaveDocument')).subarray(0, 5))).toBe('%PDF-')
  expect(await ask('LoadPage', 0)).toBeUndefined()
  // The first call drops the objects of the page loaded above; the second finds none left.
  expect([await ask('CleanPage', 0), await ask('CleanPage', 0)]).toEqual([true, false])
  await expect(ask('GetCharCount', 7)).rejects.toThrow('page is not found at index 7')
})

test('images that are asked for together each keep their own pixels', async () => {
  const colors = [
    [255, 0, 0],
    [0, 0, 255],
  ] as const
  const channel = await open({ pages: colors.map((color) => ({ rects: [{ box: [0, 0, 595, 842], color }] })) })
  // Both requests are sent before either is answered, so a pixel buffer shared between them would
  // show up as a wrong colour.
  const bitmaps = await Promise.all(
    [0, 1].map((index) => channel.sendWithPromise('RenderPageImage', { ...image, index, width: 20, height: 30 })),
  )
  expect(bitmaps.map(({ width, height }) => [width, height])).toEqual([
    [20, 30],
    [20, 30],
  ])
  // The first three bytes are red, green and blue of the top left pixel; alpha is left out.
  expect(bitmaps.map((bitmap) => [...pixelsOf(bitmap).subarray(0, 3)])).toEqual(colors)
})

test.each([
  { name: 'draws Chinese text in the shipped font when the document embeds none', settings: {}, drawn: true },
  { name: 'takes no font when external fonts are off', settings: { disableExternalFont: true }, drawn: false },
  { name: 'asks only the font server that it is given', settings: { fontHostServer: 'data:,' }, drawn: false },
])('$name', async ({ settings, drawn }) => {
  const channel = await open({ pages: [{ size: [40, 40], texts: [{ text: '国', x: 0, y: 35, size: 40 }] }] }, settings)
  const pixels = pixelsOf(await channel.sendWithPromise('RenderPageImage', { ...image, width: 40, height: 40 }))
  // Every fourth byte is a pixel's red value, so this counts dark pixels among 40 × 40 = 1600. The
  // character fills the page, and more than 300 dark ones mean that it was drawn.
  const inkedPixels = pixels.filter((value, index) => index % 4 === 0 && value < 128).length
  expect(inkedPixels > 300).toBe(drawn)
})

test('splits words by the shipped word list', async () => {
  const channel = await open({ pages: ['乙方支付违约金'] }, { wordsFileSrc: '../assets/words.txt' })
  await channel.sendWithPromise('LoadWordDictionary')
  expect(await channel.sendWithPromise('GetWordSegmentation', '乙方支付违约金')).toBe('乙方 支付 违约金')
  // Character 5 lies within 违约金, which covers 4 to 6. The end is excluded, hence [4, 7].
  expect(await channel.sendWithPromise('GetExpandWordIndexRange', { pageIndex: 0, startIndex: 5 })).toEqual([4, 7])
})

test('an error page does not become the word list', async () => {
  const channel = await open({ pages: ['A'] }, { wordsFileSrc: '../assets/missing.txt' })
  // `fetch` does not reject on a 404, so without a check of the status the error page's text would
  // be taken for words.
  await expect(channel.sendWithPromise('LoadWordDictionary')).rejects.toThrow('status 404')
})

test("before the document is open, requests fail and only the global channel's configuration counts", async () => {
  const { globalEnd, channel, load } = await start()
  await expect(channel.sendWithPromise('GetCharCount', 0)).rejects.toThrow('No document is open')
  globalEnd.send('SetEngineConfig', { selectTextUseRoughElement: false })
  // Is answered without an error but has no document to act on, so the false sent just before
  // still holds when the document loads.
  await channel.sendWithPromise('SetEngineConfig', { selectTextUseRoughElement: true })
  await load(await makePdf({ pages: [{ lines: ['甲'], texts: [{ text: '乙', x: 72, y: 400 }] }] }))

  const text = () => channel.sendWithPromise('GetTextContent', { pageIndex: 0, index: 0, count: 9 })
  // With the setting off the two texts, though far apart on the page, come as one line. The same
  // request after the change gives two, which shows that the open document takes the setting.
  expect(await text()).toBe('甲乙\n')
  await channel.sendWithPromise('SetEngineConfig', { selectTextUseRoughElement: true })
  expect(await text()).toBe('甲\n乙\n')
})

test('says so when the engine does not start', async () => {
  await expect(start({ wasmPath: '../assets/missing.wasm' })).rejects.toThrow('EngineFailed')
})

test('says why a document does not open', async () => {
  // The worker's failure notice must carry the engine's own reason, not just the fact that loading
  // failed.
  await expect(open({ pages: ['A'], password: 'key' }, { password: 'wrong' })).rejects.toThrow(
    'DocumentFailed: password required or incorrect password',
  )
})
