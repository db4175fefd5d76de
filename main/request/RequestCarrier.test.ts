import { once } from 'node:events'
import { truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { buffer, text } from 'node:stream/consumers'
import { gzipSync } from 'node:zlib'
import type { BridgeFormEntry, BridgeHttpRequest, ShellMessage } from '@bridge/types'
import { ClientRequest } from '@platform/desktop/net/ClientRequest'
import { createNodeCarrier } from '@tests/harness/createNodeClient'
import { serveHttp } from '@tests/harness/serveHttp'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { CookieJar } from 'tough-cookie'
import { describe, expect, test, vi } from 'vitest'
import { RequestCarrier } from './RequestCarrier'

const MB = 1024 * 1024
const NOBODY_LISTENS = 'http://127.0.0.1:1/'
const decode = (bytes: Uint8Array) => new TextDecoder().decode(bytes)

function setUp() {
  const carrier = createNodeCarrier()
  const messages: ShellMessage[] = []
  const send = (message: ShellMessage) => messages.push(message)
  const http = (url: string, rest?: Partial<BridgeHttpRequest>) =>
    carrier.handleHttpRequest({ method: 'GET', url, ...rest }, send)
  return {
    carrier,
    messages,
    http,
    upload: (url: string, data: BridgeFormEntry[], cancelToken = 'upload') =>
      http(url, { method: 'POST', data, isFormData: true, needCheckUploadProgress: true, cancelToken }),
    stream: (url: string) => carrier.handleHttpStreamRequest({ method: 'POST', url, cancelToken: 7 }, send),
  }
}

function fileOfSize(size: number) {
  const path = join(temporaryFolder(), 'scan.pdf')
  writeFileSync(path, '')
  truncateSync(path, size)
  return { key: 'file', isFile: true, path } as const
}

describe('a request with a complete answer', () => {
  test.each([
    { status: 204, body: '' },
    { status: 500, body: '{"type":4}' },
  ])('resolves for status $status and leaves no entry behind', async ({ status, body }) => {
    const { carrier, http } = setUp()
    const url = await serveHttp((_, response) => response.writeHead(status, { 'X-Binary-Key': 'k' }).end(body))
    const answer = await http(url, { cancelToken: 'a' })
    expect(answer).toMatchObject({ statusCode: status, headers: { 'x-binary-key': 'k' } })
    expect(decode(answer.data)).toBe(body)
    expect(answer.data.buffer.byteLength).toBe(body.length)
    expect(carrier.httpMap.size).toBe(0)
  })

  test.each([
    { name: 'text', data: '{"名":1}', received: '{"名":1}' },
    { name: 'a view on part of a buffer', data: new TextEncoder().encode('abcd').subarray(1, 3), received: 'bc' },
  ])('sends $name as the body', async ({ data, received }) => {
    const url = await serveHttp((request, response) => request.pipe(response))
    expect(decode((await setUp().http(url, { method: 'DELETE', data })).data)).toBe(received)
  })

  test('follows a redirect with the cookie it set, keeps the token from another host, and unpacks the answer', async () => {
    const other = await serveHttp(({ method, headers }, response) => {
      const seen = JSON.stringify([method, headers.cookie, headers.authorization])
      response.writeHead(200, { 'content-encoding': 'gzip' }).end(gzipSync(seen))
    })
    const url = await serveHttp((_, response) =>
      response.writeHead(302, { location: other, 'set-cookie': 's=1' }).end(),
    )
    const answer = await setUp().http(url, { method: 'POST', data: 'x', headers: { Authorization: 'Bearer t' } })
    expect(JSON.parse(decode(answer.data))).toEqual(['GET', 's=1', null])
  })

  test('rejects with plain text when the connection fails, breaks off or the address is unusable', async () => {
    const { carrier, http } = setUp()
    const broken = await serveHttp((_, response) => response.write('half', () => response.destroy()))
    await expect(http(NOBODY_LISTENS, { cancelToken: 1 })).rejects.toMatch('ECONNREFUSED')
    await expect(http(broken, { cancelToken: 2 })).rejects.toBe('aborted')
    await expect(http('file:///etc/hosts', { cancelToken: 3 })).rejects.toMatch('not supported')
    expect(carrier.httpMap.size).toBe(0)
  })
})

describe('a form', () => {
  test('arrives with its parts in order, named and typed', async () => {
    const path = join(temporaryFolder(), '合同.docx')
    writeFileSync(path, 'from disk')
    const url = await serveHttp(async (request, response) => {
      const body = await buffer(request)
      const { 'content-type': type = '', 'content-length': length } = request.headers
      response.writeHead(Number(length) === body.length ? 200 : 411, { 'content-type': type }).end(body)
    })
    const answer = await setUp().upload(url, [
      { key: 'config', value: '{"名":1}' },
      { key: 'file1', isFile: true, path },
      { key: 'file1', isFile: true, path, name: '北京/合同 "终稿".docx' },
      { key: 'neither', isFile: true, path: '' },
      { key: 'file2', isFile: true, buffer: new TextEncoder().encode('bytes'), name: 'a\r\nb.bin', type: 'image/png' },
    ])
    expect(answer.statusCode).toBe(200)
    const headers = { 'content-type': String(answer.headers['content-type']) }
    const parts = [...(await new Response(answer.data, { headers }).formData())].map(async ([key, value]) =>
      typeof value === 'string' ? [key, value] : [key, value.name, value.type, await value.text()],
    )
    expect(await Promise.all(parts)).toEqual([
      ['config', '{"名":1}'],
      ['file1', '合同.docx', expect.stringContaining('wordprocessingml.document'), 'from disk'],
      ['file1', '北京/合同 "终稿".docx', expect.stringContaining('wordprocessingml.document'), 'from disk'],
      ['file2', 'a\r\nb.bin', 'image/png', 'bytes'],
    ])
  })

  test('fails when a file has gone, or shrinks on the way', async () => {
    const { upload } = setUp()
    const file = fileOfSize(100 * MB)
    const url = await serveHttp((request, response) => {
      truncateSync(file.path, MB)
      request.resume().on('end', () => response.end())
    })
    await expect(upload(url, [{ ...file, path: `${file.path}.moved` }])).rejects.toMatch('ENOENT')
    await expect(upload(url, [file])).rejects.toMatch('changed while it was being sent')
  })

  test.each([30, 100])('of %i MB reports what a stalled server has taken, and settles when cancelled', async (size) => {
    const { carrier, messages, upload } = setUp()
    const closed: Promise<unknown>[] = []
    let resume = () => {}
    const url = await serveHttp((request) => {
      closed.push(new Promise((resolve) => request.on('close', resolve)))
      resume = () => request.resume()
    })
    const answer = upload(url, [fileOfSize(size * MB)])
    await expect.poll(() => messages.length).toBeGreaterThan(2)
    carrier.cancelRequest('upload')
    await expect(answer).rejects.toBe('请求取消')

    const total = expect.closeTo(size * MB, -3)
    const loaded = expect.toSatisfy((bytes: number) => bytes > 0 && bytes < 25 * MB)
    expect(messages.at(-1)).toEqual({ event: 'upload-progress', data: { loaded, total, cancelToken: 'upload' } })
    resume()
    await closed[0]
  })

  test('that is cancelled before its files were looked at is never sent', async () => {
    const { carrier, upload } = setUp()
    const answer = upload(NOBODY_LISTENS, [fileOfSize(1)])
    carrier.cancelRequest('upload')
    await expect(answer).rejects.toBe('请求取消')
  })
})

describe('a stream', () => {
  test('hands over its parts as they come, then its end', async () => {
    const { carrier, messages, stream } = setUp()
    let finish = () => {}
    stream(
      await serveHttp((_, response) => {
        response.writeHead(200, { 'x-binary-key': 'k' }).write('1')
        finish = () => response.end('2')
      }),
    )
    await expect.poll(() => messages.length).toBe(1)
    finish()
    const part = (byte: number) => ({
      event: 'http-stream-data',
      data: { chunk: Uint8Array.of(byte), headers: { 'x-binary-key': 'k' }, cancelToken: 7 },
    })
    await expect
      .poll(() => messages)
      .toMatchObject([part(49), part(50), { event: 'http-stream-end', data: { cancelToken: 7 } }])
    expect(carrier.httpMap.size).toBe(0)
  })

  test.each([
    {
      name: 'refused',
      serve: () => serveHttp((_, response) => response.writeHead(401).end('no')),
      data: { statusCode: 401, statusMessage: 'Unauthorized' },
    },
    {
      name: 'broken off',
      serve: () => serveHttp((_, response) => response.write('', () => response.socket?.end())),
      data: { error: { message: 'aborted' } },
    },
    { name: 'unreachable', serve: () => NOBODY_LISTENS, data: { error: expect.stringContaining('ECONNREFUSED') } },
    { name: 'without an address', serve: () => 'nonsense', data: { error: 'Invalid URL' } },
  ])('$name ends with one error', async ({ serve, data }) => {
    const { carrier, messages, stream } = setUp()
    stream(await serve())
    await expect.poll(() => carrier.httpMap.size).toBe(0)
    expect(messages).toMatchObject([{ event: 'http-stream-error', data: { ...data, cancelToken: 7 } }])
  })

  test.each(['cancelRequest', 'cancelStreams'] as const)('is closed and silent after %s', async (cancel) => {
    const { carrier, messages, stream } = setUp()
    const closed: Promise<unknown>[] = []
    stream(
      await serveHttp(async (request, response) => {
        closed.push(once(response, 'close'))
        response.write(`${await text(request)}first`)
      }),
    )
    await expect.poll(() => messages.length).toBe(1)
    carrier[cancel](7)
    await closed[0]
    carrier.cancelRequest(7)
    expect(messages).toHaveLength(1)
    expect(carrier.httpMap.size).toBe(0)
  })
})

test.each([
  { abort: () => {}, lines: ['Response destroyed for token:', 'Request aborted for token:'] },
  {
    abort() {
      throw new Error('gone')
    },
    lines: ['Error aborting request:'],
  },
])('the log tells what cancelling did: $lines', async ({ abort, lines }) => {
  const [write, send] = [vi.fn(), vi.fn()]
  const log = { info: write, warn: write, error: write }
  const carrier = new RequestCarrier(
    (options) => Object.assign(new ClientRequest(options, new CookieJar()), { abort }),
    log,
  )
  const url = await serveHttp((_, response) => response.write('first'))
  carrier.handleHttpStreamRequest({ method: 'GET', url, cancelToken: 7 }, send)
  await expect.poll(() => send).toHaveBeenCalled()
  carrier.cancelRequest(7)
  expect(write.mock.calls.map(([line]) => line).slice(1, -1)).toEqual(lines)
  expect(carrier.httpMap.size).toBe(0)
})
