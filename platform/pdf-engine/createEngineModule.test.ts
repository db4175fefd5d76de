import { makePdf, numberedPages } from '@tests/fixtures/makePdf'
import { PDFDict, PDFName } from 'pdf-lib'
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { createEngineModule } from './createEngineModule'
import { CHUNK_SIZE } from './documents/ChunkLoader'
import { ERROR_CODES } from './EngineBindings'
import type { EngineModule } from './EngineModule'
import { DocumentOpenError, readDocumentLayout } from './readDocumentLayout'
import { readEngineBinary } from './readEngineBinary'

const start = async (maxWasmMemory?: number) =>
  createEngineModule({ wasmBinary: await readEngineBinary(), maxWasmMemory })

let engine: EngineModule
beforeAll(async () => {
  engine = await start()
})

test('without its module file the engine does not start', async () => {
  await expect(createEngineModule({})).rejects.toThrow('module file')
})

test('it starts wherever the program lies, also below a folder with a Chinese name', async () => {
  const { argv } = process
  onTestFinished(() => {
    process.argv = argv
  })
  process.argv = [argv[0], '/home/李/合同/worker.js']
  await expect(start()).resolves.toBeDefined()
})

test('a block beyond the memory limit is refused, and smaller ones still come', async () => {
  const limited = await start(64 * 2 ** 20)
  expect(() => limited.malloc(63 * 2 ** 20)).toThrow('no memory')
  expect(() => engine.malloc(2 ** 32 + 8)).toThrow('no memory')
  expect(limited.malloc(2 ** 20)).toBeGreaterThan(0)
})

test('a protected document opens with its password only, and a good open clears the error', async () => {
  const bytes = await makePdf({ pages: ['Secret'], password: '口令' })
  expect(() => readDocumentLayout(engine, bytes, { password: 'wrong' })).toThrow('needs a password')
  expect(readDocumentLayout(engine, bytes, { password: '口令' }).pages[0].blocks).toHaveLength(1)
  expect(engine.FPDF.getLastError()).toBe(ERROR_CODES.SUCCESS)
})

test('a file cut off or overwritten anywhere is read or refused, and does the module no harm', async () => {
  const whole = await makePdf({ pages: ['甲方\nParty', 'Two'], outline: [{ title: 'One', page: 0 }] })
  const expected = readDocumentLayout(engine, whole)
  let refused = 0
  for (let at = 0; at < whole.length; at += 23) {
    for (const damaged of [whole.slice(0, at), whole.slice().fill(0x39, at, at + 9)]) {
      try {
        readDocumentLayout(engine, damaged)
      } catch (error) {
        expect(error).toBeInstanceOf(DocumentOpenError)
        refused++
      }
    }
  }
  expect(refused).toBeGreaterThan(0)
  expect(readDocumentLayout(engine, whole)).toEqual(expected)
})

test('an outline that runs in a circle is read once', async () => {
  const bytes = await makePdf({
    pages: ['One', 'Two'],
    outline: [
      { title: '总则', page: 1, children: [{ title: 'Loose' }] },
      { title: 'End', page: 0 },
    ],
    edit({ catalog }) {
      const root = catalog.lookup(PDFName.of('Outlines'), PDFDict)
      root.lookup(PDFName.of('Last'), PDFDict).set(PDFName.of('Next'), root.get(PDFName.of('First')) ?? root)
    },
  })
  expect(readDocumentLayout(engine, bytes).outline).toEqual([
    { title: '总则', page: 1, level: 0 },
    { title: 'Loose', page: -1, level: 1 },
    { title: 'End', page: 0, level: 0 },
  ])
})

test('asks for the bytes it needs in whole chunks, each once, and again after a failure', async () => {
  const images = [{ box: [0, 0, 9, 9] as const, bytes: 5 * CHUNK_SIZE }]
  const bytes = await makePdf({ pages: numberedPages(8).map((page) => ({ ...page, images })) })
  const module = await start()
  const ptr = module.malloc(bytes.length)
  const asked: number[] = []
  let isOffline = true
  module.setRangeData = (id, offset, length) => {
    if (isOffline) throw new Error('offline')
    for (let at = offset; at < offset + length; at += CHUNK_SIZE) asked.push(at / CHUNK_SIZE)
    module.HEAPU8.set(bytes.subarray(offset, offset + length), id + offset)
  }
  const { FPDF } = module

  expect([FPDF.openFromMemory(ptr, bytes.length, ''), FPDF.getLastError()]).toEqual([0, ERROR_CODES.FILE])
  isOffline = false
  const doc = FPDF.openFromMemory(ptr, bytes.length, '')
  expect(FPDF.loadPage(doc, 0)).not.toBe(0)
  expect(asked.every(Number.isInteger)).toBe(true)
  expect(new Set(asked).size).toBe(asked.length)
  expect(asked.length).toBeLessThan(bytes.length / CHUNK_SIZE / 3)
  isOffline = true
  expect(() => FPDF.loadPage(doc, 5)).toThrow('offline')
})

test('a page for which the memory does not suffice fails, and does not pass for an empty one', async () => {
  const bytes = await makePdf({
    pages: [''],
    edit(document) {
      const { context } = document
      // the parts fit into the memory, but not once more when they are joined
      const part = context.register(context.flateStream('BT /Latin 12 Tf 72 700 Td (Price) Tj ET'.padEnd(2 * 2 ** 20)))
      document.getPage(0).node.set(PDFName.of('Contents'), context.obj(new Array(13).fill(part)))
    },
  })
  const crowded = await start()
  // the block is never written to, so the machine does not have to provide it
  crowded.malloc(2 ** 31 - 48 * 2 ** 20)
  expect(() => readDocumentLayout(crowded, bytes)).toThrow('out of memory on page 1')
})
