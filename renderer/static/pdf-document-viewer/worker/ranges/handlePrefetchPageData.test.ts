/*
 * Prefetches parts of a 45-byte file from a local HTTP server, then compares the requests it saw,
 * the chunks marked as received and the bytes in the buffer. `serveFile` sets up the server and a
 * `RemoteFile` whose chunk table is already built. The two groups differ in how they fail: with
 * one request a run a wrong answer rejects the prefetch, while with one request for all runs it
 * only logs a warning.
 */
import type { IncomingMessage } from 'node:http'
import { serveHttp } from '@tests/harness/serveHttp'
import { afterEach, describe, expect, test, vi } from 'vitest'
import { createChunks } from './chunks'
import { cyrb53 } from './cyrb53'
import { handlePrefetchPageData } from './handlePrefetchPageData'
import { RemoteFile } from './RemoteFile'

/** Four chunks of 10 bytes and one of 5. No byte is 0, so a 0 in the buffer has not been written. */
const FILE = Uint8Array.from({ length: 45 }, (_, index) => index + 1)
/**
 * `end` is excluded here, unlike in the ranges and headers: `part(0, 20)` is the range 0-19.
 */
const part = (begin: number, end: number) => [...FILE.subarray(begin, end)]

interface Answer {
  status?: number
  headers?: Record<string, string>
  body?: number[]
}

async function serveFile(answer: (request: IncomingMessage) => Answer) {
  const requests: IncomingMessage[] = []
  const address = await serveHttp((request, response) => {
    requests.push(request)
    const { status = 206, headers, body = [] } = answer(request)
    response.writeHead(status, headers).end(Uint8Array.from(body))
  })
  // With `size` set, `ensureChunkTable` returns at once and allocates nothing, so the buffer is
  // allocated by hand below.
  const file = Object.assign(new RemoteFile(), { address, chunkSize: 10, size: 45, chunks: createChunks(45, 10) })
  file.buffer.allocate(45)
  /** Asks for chunks 0, 1 and 4. */
  const prefetch = (supportMultipleRange: boolean) =>
    handlePrefetchPageData(file, {
      ranges: [
        { begin: 3, end: 10 },
        { begin: 41, end: 42 },
      ],
      pageNumber: 3,
      cause: 'ensurePage3',
      supportMultipleRange,
      pdfUrl: `${address}data?id=7`,
    })
  const received = () => file.chunks.flatMap((chunk, index) => (chunk.dataReceived ? [index] : []))
  return { requests, prefetch, received, bytes: () => [...file.buffer.slice(0, 45)] }
}

/**
 * Bytes 20 to 39 belong to chunks 2 and 3, which were not asked for and stay 0.
 */
const PREFETCHED = [...part(0, 20), ...Array(20).fill(0), ...part(40, 45)]

afterEach(() => vi.restoreAllMocks())

describe('one request a run', () => {
  const answerRange = ({ headers }: IncomingMessage): Answer => ({
    body: headers.range === 'bytes=0-19' ? part(0, 20) : part(40, 45),
  })

  test.each([
    { name: 'serves ranges', answer: answerRange },
    { name: 'sends the whole file', answer: () => ({ status: 200, body: part(0, 45) }) },
  ])('fetches each missing run once from a server that $name', async ({ answer }) => {
    const { prefetch, requests, bytes } = await serveFile(answer)
    await prefetch(false)
    // The second call finds nothing missing, so the server still sees just two requests.
    await prefetch(false)
    // Sorted, so that the test does not depend on which request arrives first.
    expect(requests.map(({ headers }) => headers.range).sort()).toEqual(['bytes=0-19', 'bytes=40-44'])
    expect(bytes()).toEqual(PREFETCHED)
  })

  // The 404 carries 5 bytes, exactly the length of the run 40-44, so its length alone would not
  // give it away.
  test.each([
    { bad: { status: 404, body: part(0, 5) }, message: 'status 404' },
    { bad: { status: 500 }, message: 'status 500' },
    { bad: { body: part(40, 42) }, message: 'sent 2 bytes for the range 40-44' },
  ])('keeps nothing when one answer is wrong: $message', async ({ bad, message }) => {
    // The first run is answered correctly, yet its bytes must not be kept either.
    const { prefetch, received, bytes } = await serveFile((request) =>
      request.headers.range === 'bytes=0-19' ? answerRange(request) : bad,
    )
    await expect(prefetch(false)).rejects.toThrow(message)
    expect(received()).toEqual([])
    expect(bytes()).toEqual(Array(45).fill(0))
  })
})

describe('one request for all runs', () => {
  // Counted in chunks of 10 bytes: 0-1 is bytes 0-19, 4-4 is the short last chunk, and 5 is the
  // number of chunks.
  const inChunks = { 'content-range': 'bytes 0-1, 4-4/5', 'x-range-unit': '10' }
  // The runs follow each other with nothing between them, 20 bytes and then 5.
  const body = [...part(0, 20), ...part(40, 45)]

  test.each([
    { unit: 'chunks', headers: inChunks },
    { unit: 'bytes', headers: { 'content-range': 'bytes 0-19,40-44/45' } },
  ])('asks in chunks and reads an answer in $unit', async ({ headers }) => {
    const { prefetch, requests, bytes } = await serveFile(() => ({ headers, body }))
    await prefetch(true)
    await prefetch(true)
    // An array has to match in length too, so this also shows that the second prefetch sent
    // nothing.
    expect(requests).toMatchObject([
      {
        url: `/data?id=7&checksum=${cyrb53('bytes=0-1,4-4')}&causedBy=ensurePage3`,
        headers: { range: 'bytes=0-1,4-4', 'x-range-unit': '10' },
      },
    ])
    expect(bytes()).toEqual(PREFETCHED)
  })

  test('marks only the chunks that a cut-off answer covers', async () => {
    // 15 bytes fill chunk 0 but only half of chunk 1, which therefore stays missing.
    const { prefetch, received } = await serveFile(() => ({ headers: inChunks, body: part(0, 15) }))
    await prefetch(true)
    expect(received()).toEqual([0])
  })

  // The first case has a readable header and a full body, so the status alone must make it fail.
  test.each<Answer & { name: string }>([
    { name: 'an error status', status: 500, headers: inChunks, body },
    { name: 'no content-range', body },
    { name: 'an unreadable content-range', headers: { 'content-range': 'bytes */45' }, body },
  ])('$name is a warning, and leaves the chunks to be fetched later', async (answer) => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
    const { prefetch, received } = await serveFile(() => answer)
    // Resolves in spite of the bad answer.
    await prefetch(true)
    expect(warn).toHaveBeenLastCalledWith('Failed to prefetch page 3 data.')
    expect(received()).toEqual([])
  })
})

test('the checksum is the published hash, which the server computes too', () => {
  // `map` also passes the index, which `cyrb53` ignores because it takes one parameter.
  expect(['a', 'revenge'].map(cyrb53)).toEqual([7929297801672961, 4051478007546757])
})
