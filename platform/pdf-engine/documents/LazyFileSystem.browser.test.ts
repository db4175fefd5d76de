import { makePdf, numberedPages } from '@tests/fixtures/makePdf'
import { expect, onTestFinished, test, vi } from 'vitest'
import { CHUNK_SIZE } from './ChunkLoader'
import { LazyFileSystem } from './LazyFileSystem'

async function serve() {
  const images = [{ box: [0, 0, 9, 9] as const, bytes: 2 * CHUNK_SIZE }]
  const bytes = await makePdf({ pages: [{ images }, ...numberedPages(3)] })
  const url = URL.createObjectURL(new Blob([bytes]))
  onTestFinished(() => URL.revokeObjectURL(url))
  // Addresses of blobs answer ranges, but no HEAD.
  const { open } = XMLHttpRequest.prototype
  const spy = vi.spyOn(XMLHttpRequest.prototype, 'open').mockImplementation(function (this: XMLHttpRequest) {
    open.call(this, 'GET', url, false)
  })
  onTestFinished(() => spy.mockRestore())
  const files = new LazyFileSystem()
  files.add('/', 'a.pdf', url)
  return { bytes, file: files.open('/a.pdf') }
}

test('reads a file by ranges, every byte value intact', async () => {
  const { bytes, file } = await serve()
  expect(file.read(file.size - 300, 300)).toEqual(bytes.slice(-300))
  expect(file.read(0, file.size).join()).toBe(bytes.join())
})

test.each([
  { name: 'an error status', spy: () => vi.spyOn(XMLHttpRequest.prototype, 'status', 'get').mockReturnValue(500) },
  { name: 'half a range', spy: () => vi.spyOn(XMLHttpRequest.prototype, 'responseText', 'get').mockReturnValue('%PD') },
])('$name fails the read and is not kept', async ({ spy }) => {
  const { bytes, file } = await serve()
  const fault = spy()
  expect(() => file.read(0, 8)).toThrow('The server')
  fault.mockRestore()
  expect(file.read(0, 8)).toEqual(bytes.slice(0, 8))
})
