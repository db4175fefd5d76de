/*
 * Tests loading through a whole `TormelSDK`: how documents are spread over modules, what they
 * leave in memory, and how failures are contained. Most checks go through page text or the number
 * of documents a module holds, since both show at once when documents get mixed up or a place is
 * not given back. The last group replaces the server with a function that can be made to fail.
 */
import { makePdf, numberedPages } from '@tests/fixtures/makePdf'
import { openInEngine, pageText } from '@tests/fixtures/openInEngine'
import { describe, expect, test, vi } from 'vitest'
import { getPageCount } from './commands/document/getPageCount'
import { TormelSDK } from './TormelSDK'

/**
 * The counts come in the order in which the modules were created.
 */
const documentsPerModule = (sdk: TormelSDK) => [...sdk.distributor.modules].map(({ $docCount }) => $docCount)

test('five documents take two modules and answer only for themselves', async () => {
  const sdk = new TormelSDK()
  const open = async (name: string) => (await openInEngine({ pages: [name] }, {}, sdk)).document
  const documents = [await open('A'), await open('B'), await open('C'), await open('D'), await open('E')]
  expect(documents.map((document) => pageText(document)).join('')).toBe('A\nB\nC\nD\nE\n')
  expect(documentsPerModule(sdk)).toEqual([4, 1])

  documents[1].destroy()
  // A second call must do nothing. If it lowered the count again, the first module would go from 4
  // to 2, and the next document would bring it to 3 instead of 4.
  documents[1].destroy()
  expect(pageText(await open('F'))).toBe('F\n')
  expect(documentsPerModule(sdk)).toEqual([4, 1])
  // Its id may be the new document's by now.
  expect(() => pageText(documents[1])).toThrow('The document is destroyed')
})

test('loads that start together do not crowd into one module', async () => {
  const sdk = new TormelSDK()
  const data = await makePdf({ pages: ['A'] })
  // One document is already open, so the pool has a module with three places left for the four
  // loads below.
  const { module } = (await openInEngine(data, {}, sdk)).document.context
  // Needed by the one load that finds no room and has to create a module.
  const moduleOptions = { wasmBinary: module.wasmBinary }
  // Three loads fill the first module and the fourth gets a new one. This holds because a place is
  // counted as soon as it is chosen, not when the document has been opened.
  await Promise.all([1, 2, 3, 4].map(() => sdk.loadDocument({ data, moduleOptions })))
  expect(documentsPerModule(sdk)).toEqual([4, 1])
})

test('a hundred documents leave the memory where the first ten left it, and no block behind', async () => {
  const sdk = new TormelSDK()
  const data = await makePdf({
    pages: [{ lines: ['A first sentence.', '合同条款'], images: [{ box: [0, 0, 99, 99], bytes: 500_000 }] }, 'Two'],
    outline: [{ title: 'One', page: 0, children: [{ title: 'Two', page: 1 }] }],
    layers: [{ name: 'Marks', visible: true }],
  })
  // Opens the document, runs commands that allocate in different ways, closes it and returns its
  // module, which stays usable for the next round.
  async function useDocument() {
    const { document, run } = await openInEngine(data, {}, sdk)
    const { module } = document.context
    const layers = run('getDocLayers')
    run('getPageImageData', { page: 0, width: 200, height: 283, rotation: 0, layers })
    for (const name of ['getMetadata', 'getDocBookmarks', 'getDocAnnotations', 'saveDocument'] as const) run(name)
    run('isScannedPage', 1)
    run('getTextRects', 0, pageText(document).length, 0)
    run('getTextInRect', 0, [0, 842, 595, 0])
    run('getTextInRectWithoutLineBreak', 0, [0, 0, 595, 842])
    run('getNeighborIndexes', 0, 0, 1)
    run('getCharStyle', 0, 0)
    run('getColorAtPoint', 0, 1, 1)
    document.destroy()
    return module
  }
  // Ten documents in all let the memory grow to its working size. It never shrinks, so any later
  // growth means that blocks were not freed.
  const module = await useDocument()
  for (let count = 1; count < 10; count++) await useDocument()
  const size = sdk.getMemorySize(module)

  // The memory's size would hide a leak of a few bytes.
  const live = new Set<number>()
  // Replaced only after the warm-up, so `live` tracks the blocks of the ninety documents that
  // follow. Deleting an address that it does not hold has no effect.
  const { malloc, free } = module
  module.malloc = (bytes) => {
    const ptr = malloc(bytes)
    live.add(ptr)
    return ptr
  }
  module.free = (ptr) => {
    live.delete(ptr)
    free(ptr)
  }
  for (let count = 10; count < 100; count++) await useDocument()
  expect(sdk.getMemorySize(module)).toBe(size)
  // Every block allocated since the replacement has been freed, however small.
  expect(live.size).toBe(0)
})

// The callback is async because the files must exist before the table of cases below is built.
describe('a file that does not open', async () => {
  const good = await makePdf({ pages: numberedPages(3) })
  const locked = await makePdf({ pages: ['Secret'], password: 'key' })
  const CORRUPT = 'file not in PDF format or corrupted'

  // The empty file still gets a block of one byte, and so an id. The damaged one keeps its first
  // nine bytes and has every later one altered.
  test.each([
    { name: 'empty', data: new Uint8Array(0), reason: CORRUPT },
    { name: 'not a PDF', data: new TextEncoder().encode('<html>Not found</html>'), reason: CORRUPT },
    { name: 'truncated', data: good.slice(0, 60), reason: CORRUPT },
    { name: 'damaged', data: good.map((byte, index) => (index < 9 ? byte : byte ^ 0x55)), reason: CORRUPT },
    { name: 'encrypted', data: locked, reason: 'password required or incorrect password' },
  ])('$name: tells why, has no pages, and does not harm the next', async ({ data, reason }) => {
    const { document, run } = await openInEngine(data)
    // Loading does not throw for such a file: the document exists with handle 0, and the reason is
    // in `lastError`.
    expect([document.handle, document.pagesCount, document.lastError]).toEqual([0, 0, reason])
    // Without a document the engine answers 0 for the page, which `requirePage` turns into this
    // error.
    expect(() => run('getPageInfo')).toThrow('page is not found at index 0')
    expect(() => run('getCharCount', 0)).toThrow('page is not found at index 0')

    // The same bytes as in the encrypted case, now opened with their password.
    const next = (await openInEngine(locked, { password: 'key' })).document
    expect([next.lastError, pageText(next)]).toEqual(['success', 'Secret\n'])
  })
})

test('a command cannot start another, and the next one runs normally', async () => {
  const { document, run } = await openInEngine({ pages: ['A'] })
  expect(() =>
    document.executeCommand({
      // The inner call comes while the outer command is still running, so it is refused, and its
      // error leaves through the outer one.
      getCommand: () => (context) => context.commandExecutor.execute({ getCommand: getPageCount }),
    }),
  ).toThrow('Nested command call is forbidden!')
  // The refusal must not leave the executor marked as busy.
  expect(run('getPageCount')).toBe(1)
})

describe('a document read by ranges', async () => {
  // Large images keep the pages' bytes apart, so that loading the document does not already fetch
  // all that a later command needs.
  const images = [{ box: [0, 400, 100, 500], bytes: 300_000 }] as const
  const file = await makePdf({ pages: ['One', 'Two', 'Three'].map((line) => ({ lines: [line], images })) })
  // `end` is exclusive, as in `subarray`, so the answer has exactly the length asked for.
  const serve = (_channel: unknown, { start, end }: { start: number; end: number }) => file.subarray(start, end)
  const fail = () => {
    throw new Error('server is down')
  }
  // The data has the right length but only zeros. Whatever the engine reads must first come
  // through `getRangeData`.
  const open = (sdk: TormelSDK, getRangeData: typeof serve) =>
    openInEngine(new Uint8Array(file.length), { isRangeSupported: true, moduleOptions: { getRangeData } }, sdk)

  test('a failed read fails the load at once and gives the place in the module back', async () => {
    const sdk = new TormelSDK()
    const getRangeData = vi.fn<typeof serve>(fail)
    await expect(open(sdk, getRangeData)).rejects.toThrow('server is down')
    // After the first failure the reader throws the kept error for the rest of the call and does
    // not ask the server again.
    expect(getRangeData).toHaveBeenCalledOnce()
    // The module stays in the pool with a count of 0, while the document is gone from the SDK's
    // maps.
    expect([documentsPerModule(sdk), sdk.docs.size, sdk.modules.size]).toEqual([[0], 0, 0])
  })

  test('a failed read fails the command instead of giving half a page, and the next try gives the whole', async () => {
    const getRangeData = vi.fn(serve)
    const { document, run } = await open(new TormelSDK(), getRangeData)
    const options = { page: 1, width: 119, height: 168, rotation: 0 }
    // The load was served, so the failure strikes only when the page is drawn.
    getRangeData.mockImplementation(fail)
    expect(() => run('getPageImageData', options)).toThrow('server is down')

    getRangeData.mockImplementation(serve)
    const whole = await openInEngine(file)
    // The document is opened afresh before this call, so nothing the engine noted about the
    // missing bytes remains. The image must equal that of a file held whole in memory.
    expect(run('getPageImageData', options)).toEqual(whole.run('getPageImageData', options))
    expect(pageText(document, 1)).toBe('Two\n')
  })

  test('a change to the document survives a failed read', async () => {
    const getRangeData = vi.fn(serve)
    const { run } = await open(new TormelSDK(), getRangeData)
    // This command is among the remembered edits, which are run again after a reopening.
    run('setDocBookmarks', JSON.stringify([{ title: 'Kept', page: 0, children: [] }]))
    // One failed read is enough to fail the whole command, and the reads after it are served
    // again.
    getRangeData.mockImplementationOnce(fail)
    expect(() => run('saveDocument')).toThrow('server is down')

    // Reopening starts from the original bytes, so the bookmark is in this file only because the
    // edit was repeated.
    const saved = await openInEngine(run('saveDocument'))
    expect(saved.run('getDocBookmarks')).toMatchObject([{ title: 'Kept' }])
    expect(pageText(saved.document, 2)).toBe('Three\n')
  })
})
