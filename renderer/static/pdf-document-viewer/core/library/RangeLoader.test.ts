/*
 * Checks the range loader against a stubbed server that holds a small known file. Each test
 * scripts the first answers, reads or prefetches, and then compares both the bytes returned and
 * the list of ranges asked for. That list is what proves that nothing is fetched twice. The stub
 * for fetch and the fake timers are global, so they are undone after each test.
 */
import { STALL_LIMIT_MS } from '@viewer/worker/ranges/fetchUnlessStalled'
import { afterEach, expect, test, vi } from 'vitest'
import { RangeLoader } from './RangeLoader'

/**
 * Each byte is its offset plus one, so no byte equals the zero of a buffer nobody has filled. With
 * chunks of 10 the 45 bytes make five chunks, the last one holding 5.
 */
const FILE = Uint8Array.from({ length: 45 }, (_, offset) => offset + 1)
const ADDRESS = 'http://server.test/file.pdf'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/** A loader with chunks of 10 bytes. `answers` come first; after them the server answers properly. */
function createLoader(...answers: ((signal: AbortSignal) => Response)[]) {
  const asked: string[] = []
  vi.stubGlobal(
    'fetch',
    async (_: string, { headers, signal }: { headers: { range: string }; signal: AbortSignal }) => {
      const range = headers.range.replace('bytes=', '')
      asked.push(range)
      const [start, end] = range.split('-').map(Number)
      // A range header names its last byte, while slice stops before its end, hence the added one.
      return answers.shift()?.(signal) ?? new Response(FILE.slice(start, end + 1), { status: 206 })
    },
  )
  return { asked, loader: new RangeLoader({ address: ADDRESS, size: FILE.length }, 10, new AbortController().signal) }
}

test('overlapping reads fetch each chunk once, neighbours in one request', async () => {
  const { loader, asked } = createLoader()
  // The first read needs chunks 1 and 2. The second overlaps it and asks for chunks 0, 3 and 4
  // alone, as two runs, because the chunks between them are already under way. Its end of 99 is
  // cut to the file's 45 bytes.
  const [middle, all] = await Promise.all([loader.read(19, 21), loader.read(0, 99)])
  await loader.read(5, 45)
  expect([middle, all]).toEqual([FILE.slice(19, 21), FILE])
  expect(asked).toEqual(['10-29', '0-9', '30-44'])
})

test.each([
  { name: 'an error page', answer: () => new Response('0123456789', { status: 502 }) },
  { name: 'half an answer', answer: () => new Response(FILE.slice(0, 4), { status: 206 }) },
])('$name fails the read and is not taken for the file', async ({ answer }) => {
  const { loader } = createLoader(answer)
  await expect(loader.read(0, 10)).rejects.toThrow("The document's server")
  // The scripted answer is used up, so this read gets the real bytes. It passes only if the failed
  // chunk was neither kept as loaded nor left as under way.
  expect(await loader.read(0, 10)).toEqual(FILE.slice(0, 10))
})

test('a slow answer is waited for as long as it keeps coming, a silent one is not', async () => {
  vi.useFakeTimers()
  let send = () => {}
  const start = (signal: AbortSignal) => (body: ReadableStreamDefaultController) => {
    send = () => body.enqueue(new Uint8Array(1))
    // The stubbed fetch does not tie the signal to the body, so the abort is passed to the stream
    // by hand.
    signal.addEventListener('abort', () => body.error(signal.reason))
  }
  const { loader } = createLoader((signal) => new Response(new ReadableStream({ start: start(signal) })))
  const failed = vi.fn()
  loader.read(0, 10).catch(failed)
  // Three pieces, each a millisecond before the limit, add up to far more than one limit without a
  // failure: the clock starts anew with each piece.
  for (let piece = 0; piece < 3; piece++) {
    await vi.advanceTimersByTimeAsync(STALL_LIMIT_MS - 1)
    send()
  }
  expect(failed).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(STALL_LIMIT_MS + 1)
  expect(failed).toHaveBeenCalledWith(new Error("The document's server stopped answering"))
})

test("a page's ranges come in one request counted in chunks; a chunk that came in part is fetched again", async () => {
  const headers = { 'content-range': 'bytes 0-0,3-3/5', 'x-range-unit': '10' }
  const body = Uint8Array.from([...FILE.slice(0, 10), ...FILE.slice(30, 35)])
  const { loader, asked } = createLoader(() => new Response(body, { headers }))
  // Bytes from 2 fall in chunk 0 and those from 31 in chunk 3, so the request says "0-0,3-3". The
  // body brings only 5 of chunk 3's 10 bytes, which is why the later read asks for 10-39 and not
  // 10-29.
  const ranges = [2, 31].map((begin) => ({ begin, end: begin + 3 }))
  await loader.prefetch({ ranges, pageNumber: 1, cause: '', supportMultipleRange: true, pdfUrl: ADDRESS })
  expect(await loader.read(0, 40)).toEqual(FILE.slice(0, 40))
  expect(asked).toEqual(['0-0,3-3', '10-39'])
})

test('what a running download has brought is not fetched by range', async () => {
  const { loader, asked } = createLoader()
  // Three pieces of 7 bytes make 21: chunks 0 and 1 are complete, though pieces straddle their
  // borders, and chunk 2 has a single byte and must be fetched whole.
  for (const begin of [0, 7, 14]) loader.append(FILE.slice(begin, begin + 7))
  expect(await loader.read(0, 30)).toEqual(FILE.slice(0, 30))
  expect(asked).toEqual(['20-29'])
})
