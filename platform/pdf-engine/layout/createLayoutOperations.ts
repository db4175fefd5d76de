import type { OpenPages } from '../documents/OpenPages'
import type { LayoutOperations } from '../EngineBindings'
import { HandleTable } from '../HandleTable'
import type { Pdfium } from '../Pdfium'
import type { OpenText } from '../text/createTextOperations'
import { TextModel } from '../text/TextModel'
import { textInRect } from '../text/textInRect'
import { toBlock } from './arrangeLines'
import { boxBetween } from './boxes'
import { LayoutPage } from './LayoutPage'
import type { Box, LayoutBlock } from './PageLayout'
import { regroupBlocks } from './regroupBlocks'
import { readPictureFile } from './whole-page/readPictureFile'
import { releaseFonts } from './whole-page/readShapes'
import { readWholePage } from './whole-page/readWholePage'

interface LayoutDocument {
  doc: number
  keepInvisibleText: boolean
  handleByIndex: Map<number, number>
}

interface OpenLayoutPage {
  layout: LayoutPage
  users: number
  /** The latest answer of `getRectText`, which its caller does not free. */
  rectText: number
}

/** There is one way of finding rough blocks. */
const ROUGH_BLOCK_SOURCE = 1

export function createLayoutOperations(
  pdfium: Pdfium,
  pages: OpenPages,
  texts: HandleTable<OpenText>,
): LayoutOperations {
  const { heap } = pdfium
  const documents = new HandleTable<LayoutDocument>('layout document')
  const layoutPages = new HandleTable<OpenLayoutPage>('layout page')

  function release(handle: number) {
    const { layout, rectText } = layoutPages.get(handle)
    heap.free(rectText)
    pages.close(layout.page)
    layoutPages.delete(handle)
  }

  function readBoxes(ptr: number, count: number): Box[] {
    return Array.from({ length: count }, (_, index) => {
      const [x1, y1, x2, y2] = heap.HEAPF64.subarray(ptr / 8 + index * 4)
      return boxBetween(x1, y1, x2, y2)
    })
  }

  return {
    openLayoutDocument: (doc, ...settings) =>
      documents.add({ doc, keepInvisibleText: Boolean(settings[8]), handleByIndex: new Map() }),
    closeLayoutDocument(layoutDoc) {
      for (const handle of documents.get(layoutDoc).handleByIndex.values()) release(handle)
      documents.delete(layoutDoc)
    },
    loadLayoutPage(layoutDoc, index) {
      const { doc, keepInvisibleText, handleByIndex } = documents.get(layoutDoc)
      let handle = handleByIndex.get(index)
      if (!handle) {
        const page = pages.open(doc, index)
        if (!page) return 0
        handle = layoutPages.add({ layout: new LayoutPage(pdfium, page, keepInvisibleText), users: 0, rectText: 0 })
        handleByIndex.set(index, handle)
      }
      layoutPages.get(handle).users++
      return handle
    },
    closeLayoutPage(layoutDoc, index) {
      const { handleByIndex } = documents.get(layoutDoc)
      const handle = handleByIndex.get(index)
      if (!handle || --layoutPages.get(handle).users > 0) return
      handleByIndex.delete(index)
      release(handle)
    },
    loadLayoutTextPage(layoutPage, blocksPtr, blockCount, _pageBlocksPtr, _pageBlockCount, rough) {
      const { layout } = layoutPages.get(layoutPage)
      const model = new TextModel(arrange(layout.blocks, readBoxes(blocksPtr, blockCount), rough))
      // The text may outlive its layout page, and needs the page for styles.
      pages.retain(layout.page)
      return texts.add({ model, layout })
    },
    closeLayoutTextPage(text) {
      pages.close(texts.get(text).layout.page)
      texts.delete(text)
    },
    getRoughBlockSource: () => ROUGH_BLOCK_SOURCE,
    getRoughBlocks(layoutPage, countCell) {
      const numbers = Float64Array.from(layoutPages.get(layoutPage).layout.blocks.flatMap(({ box }) => box))
      heap.setInts(countCell, [numbers.length])
      return heap.give(new Uint8Array(numbers.buffer))
    },
    getRectText(layoutPage, x1, y1, x2, y2, lengthCell) {
      const open = layoutPages.get(layoutPage)
      const text = textInRect(open.layout.blocks, boxBetween(x1, y1, x2, y2))
      const previous = open.rectText
      open.rectText = heap.giveText(text, lengthCell)
      heap.free(previous)
      return open.rectText
    },
    isScannedPage: (layoutPage) => layoutPages.get(layoutPage).layout.isScanned,
    readWholePage: (doc, index, options) => readWholePage(pdfium, pages, doc, index, options),
    readPictureFile: (bytes) => readPictureFile(pdfium, bytes),
    releaseFonts: (fonts) => releaseFonts(pdfium, fonts),
  }
}

function arrange(blocks: LayoutBlock[], outlines: Box[], rough: boolean): LayoutBlock[] {
  // Rough blocks may overlap (a watermark crosses a paragraph), so their outlines alone would mix them up.
  if (rough && outlines.join() === blocks.map(({ box }) => box).join()) return blocks
  if (rough || outlines.length) return regroupBlocks(blocks, outlines)
  return blocks.length ? [toBlock(blocks.flatMap(({ lines }) => lines))] : []
}
