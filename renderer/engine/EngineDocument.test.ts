/*
 * Runs `EngineDocument` against a real engine and checks what it keeps between commands and what
 * it lets go. Page text shows when a layout has been built anew, and spies count how often the
 * engine was asked. The later tests cover a command on a second opening of the bytes, and the
 * dictionary that documents of one module share.
 */
import { openInEngine, pageText } from '@tests/fixtures/openInEngine'
import { expect, test, vi } from 'vitest'
import { getPageAnnotations } from './commands/document/getPageAnnotations'
import { setDocAnnotations } from './commands/document/setDocAnnotations'
import type { ElementBlockInfo } from './ElementBlockInfo'
import { TormelSDK } from './TormelSDK'

/** Two lines of one paragraph, and far below them another. */
const pages = [{ lines: ['甲方付款', '乙方交货'], texts: [{ text: '附件', x: 72, y: 400 }] }]
/**
 * The closing zero ends the list for the engine. It is a function because `loadTextSegment` calls
 * it only when it is about to load a dictionary.
 */
const wordList = (words: string) => () => new TextEncoder().encode(`${words}\0`)

test('element blocks replace the blocks that the engine finds, also on a page whose text is open', async () => {
  const { document } = await openInEngine({ pages })
  expect(pageText(document)).toBe('甲方付款乙方交货\n附件\n')

  const blocks: ElementBlockInfo[] = [
    { type: 'PAGE_BLOCK_ITEM', outline: [0, 0, 595, 842] },
    { type: 'TABLE_CELL', outline: [70, 58, 200, 76] },
    { type: 'TABLE_CELL', outline: [70, 77, 200, 95] },
  ]
  // Cleaning the page drops the text opened above, so the next read is laid out by the two cells,
  // one line in each.
  document.setElementBlock(0, blocks)
  expect(pageText(document)).toBe('甲方付款\n乙方交货\n附件\n')
  expect([document.getPageElementBlocks(0), document.getPageElementBlocks(1)]).toEqual([blocks, []])

  // With the page block alone no element outlines remain, so the layout falls back to the engine's
  // own blocks and joins the two lines again.
  document.setElementBlock(0, blocks.slice(0, 1))
  expect(pageText(document)).toBe('甲方付款乙方交货\n附件\n')
})

test("switching rough blocks off lays the open pages out again, and leaves the caller's record alone", async () => {
  const config = { selectTextUseRoughElement: true }
  const { document } = await openInEngine({ pages }, { config })
  const layOut = vi.spyOn(document.context.FPDF, 'loadLayoutTextPage')
  pageText(document)
  // The value is unchanged, so the open layout text stays and the second read builds nothing.
  document.setConfigItem({ selectTextUseRoughElement: true })
  pageText(document)
  expect(layOut).toHaveBeenCalledOnce()

  // A changed value closes the layout text. With neither set nor rough blocks, all three lines run
  // together.
  document.setConfigItem({ selectTextUseRoughElement: false })
  expect(pageText(document)).toBe('甲方付款乙方交货附件\n')
  expect(config.selectTextUseRoughElement).toBe(true)
})

test('the scanned answer is asked once a page, outlives its record, and leaves its open text valid', async () => {
  const { document, run } = await openInEngine({ pages: ['Text', { images: [{ box: [0, 0, 595, 842] }] }] })
  const ask = vi.spyOn(document.context.FPDF, 'isScannedPage')
  pageText(document)
  expect([run('isScannedPage', 0), run('isScannedPage', 1)]).toEqual([false, true])
  expect(run('getTextInRectWithoutLineBreak', 0, [0, 0, 595, 842])).toBe('Text')
  // The first call deletes the page's record, so the second finds none and returns false.
  expect([document.cleanPage(0), document.cleanPage(0)]).toEqual([true, false])
  expect([run('isScannedPage', 0), run('isScannedPage', 1)]).toEqual([false, true])
  // Four questions cost two engine calls, one a page: the answers are kept in the document, not in
  // the page record that was cleaned.
  expect(ask).toHaveBeenCalledTimes(2)
})

test('what a command changes on a copy does not last, in a protected document either', async () => {
  // The second opening uses the password of the first, so the copy can be opened too.
  const { document, run } = await openInEngine({ pages, password: 'abc' }, { password: 'abc' })
  const square = { Subtype: { _type: 4, data: 'Square' } }
  const page = { Type: 'Page', page: 0, pageId: 'page_0', Annots: ['ann_new'], qel_annots: [] }
  const json = JSON.stringify({ objects: { page_0: page, ann_new: square } })
  const keysOnCopy = document.executeOnCopy((context) => {
    setDocAnnotations(json)(context)
    // The keys are read inside the command, because the copy is closed as soon as it returns.
    return Object.keys(getPageAnnotations(0)(context).objects)
  })
  expect(keysOnCopy).toEqual(['page_0', 'ann_new'])
  expect(Object.keys(run('getPageAnnotations', 0).objects)).toEqual(['page_0'])
})

test('the word dictionary is loaded once a module, and only by a document with segmentation on', async () => {
  const sdk = new TormelSDK()
  const open = (enableWordSegmentation: boolean) => openInEngine({ pages }, { enableWordSegmentation }, sdk)
  // A module takes four documents, so these three share one, and with it one dictionary.
  const [off, first, second] = [await open(false), await open(true), await open(true)]
  const wordAtOne = ({ run }: typeof off) => run('getExpandWordIndexRange', 0, 1)

  // With segmentation off the list is stored but not loaded, so the character at 1 still stands
  // alone as [1, 2].
  off.document.loadTextSegment(wordList('甲方付'))
  expect(wordAtOne(first)).toEqual([1, 2])

  first.document.loadTextSegment(wordList('甲方\n付款'))
  // Ignored, since the module already has a dictionary: 甲方 gives [0, 2], where 方付 would have given
  // [1, 3].
  second.document.loadTextSegment(wordList('方付'))
  expect([off, first, second].map(wordAtOne)).toEqual([
    [1, 2],
    [0, 2],
    [0, 2],
  ])
  expect(first.run('getWordSegmentation', '甲方付款')).toBe('甲方 付款')
})
