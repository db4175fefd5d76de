import { deflateSync, gzipSync } from 'node:zlib'
import { readEngineBinary } from '@platform/pdf-engine/readEngineBinary'
import { makePdf } from '@tests/fixtures/makePdf'
import { serveHttp } from '@tests/harness/serveHttp'
import { afterEach, expect, test, vi } from 'vitest'
import { DocManager, fetchWasmBinary, getFontData } from './index'

const wasmBinary = await readEngineBinary()
const data = await makePdf({ pages: ['One page'] })

afterEach(() => {
  DocManager.destroy()
  vi.restoreAllMocks()
})

test.each([
  { name: 'gzip', body: gzipSync('\0asm1') },
  { name: 'zlib', body: deflateSync('\0asm1') },
  { name: 'a file that the transfer has already inflated', body: Buffer.from('\0asm1') },
])('fetchWasmBinary reads $name', async ({ body }) => {
  const bytes = await fetchWasmBinary(await serveHttp((_, response) => response.end(body)))
  expect(new TextDecoder().decode(bytes)).toBe('\0asm1')
})

test('a compressed module file is fetched until it arrives, and then serves every later module', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const answers = [
    { status: 404, body: '' },
    { status: 200, body: 'not compressed' },
    { status: 200, body: gzipSync(wasmBinary, { level: 1 }) },
  ]
  const server = await serveHttp((_, response) => {
    const { status, body } = answers.shift() ?? { status: 500, body: '' }
    response.writeHead(status).end(body)
  })
  const moduleOptions = () => ({ locateFile: () => `${server}engine.wasm.gz?version=1` })

  await expect(DocManager.preloadWasmModule(moduleOptions())).rejects.toThrow()
  expect(await DocManager.loadDocument({ data, moduleOptions: moduleOptions() })).toBeUndefined()
  await DocManager.preloadWasmModule(moduleOptions())
  DocManager.destroy()
  expect((await DocManager.loadDocument({ data, moduleOptions: moduleOptions() }))?.pagesCount).toBe(1)
})

test('a preloaded module takes loads without options of their own, until the manager is destroyed', async () => {
  await DocManager.preloadWasmModule({ wasmBinary })
  await DocManager.preloadWasmModule({ locateFile: () => 'never asked for' })
  const document = await DocManager.loadDocument({ data })
  expect(document?.pagesCount).toBe(1)

  DocManager.destroy()
  expect(document?.destroyed).toBe(true)
  await expect(DocManager.loadDocument({ data })).rejects.toThrow('No engine module has room')
})

test('the demonstration reports a file without pages, and the debug proxy traces its calls', async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {})
  const moduleOptions = { wasmBinary, wasmDebug: true }
  expect(await getFontData({ data: new Uint8Array(9), password: 'secret', moduleOptions })).toEqual({
    pageImage: undefined,
    fontList: expect.any(String),
  })
  expect(log).toHaveBeenCalledWith('Load document state: file not in PDF format or corrupted')
  expect(log).toHaveBeenCalledWith('Cannot render PDF pages: PDF is empty')
  expect(log).toHaveBeenCalledWith('after getPageCount(0), memory:', expect.stringMatching(/^[\d.]+M$/))
  expect(log.mock.calls.join()).not.toContain('secret')
})
