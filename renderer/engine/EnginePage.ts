/*
 * Opens the engine page and the layout page of one index on demand, keeps their handles and closes
 * them in `destroy`. A layout page belongs to the document's layout document, which is opened
 * first if need be and must still be open when the page is closed. Blocks set by the viewer stay
 * with the document, so they outlast this record.
 */
import { type ElementBlockInfo, PAGE_BLOCK_TYPE, type PageRect } from './ElementBlockInfo'
import type { EngineDocument } from './EngineDocument'
import { EngineTextPage } from './EngineTextPage'
import type { ExecuteContext } from './ExecuteContext'

/** The engine answers 0 for any object of a page that it cannot load. */
export function requirePage(handle: number, pageIndex: number): number {
  if (!handle) throw new Error(`page is not found at index ${pageIndex}`)
  return handle
}

/** The engine objects of one page, each opened on first need. */
export class EnginePage {
  /** The engine page. */
  ptr?: number
  /** The layout page. */
  tormelPtr?: number
  readonly text = new EngineTextPage(this)

  constructor(
    readonly index: number,
    readonly doc: EngineDocument,
  ) {}

  get tormelDoc(): number | undefined {
    return this.doc.tormelDoc
  }

  get elementBlockInfos(): ElementBlockInfo[] {
    return this.doc.getPageElementBlocks(this.index).filter(({ type }) => type !== PAGE_BLOCK_TYPE)
  }

  get elementBlocks(): PageRect[] {
    return this.elementBlockInfos.map(({ outline }) => outline)
  }

  /**
   * These outlines only accompany element blocks: without any of those, the layout text ignores
   * them.
   */
  get pageBlockOutlines(): PageRect[] {
    return this.doc
      .getPageElementBlocks(this.index)
      .filter(({ type }) => type === PAGE_BLOCK_TYPE)
      .map(({ outline }) => outline)
  }

  load({ FPDF, docHandle }: ExecuteContext): number {
    // `requirePage` throws before the assignment, so a failed load leaves nothing behind and the
    // next call tries again.
    this.ptr ??= requirePage(FPDF.loadPage(docHandle, this.index), this.index)
    return this.ptr
  }

  loadTormelPage(context: ExecuteContext): number {
    this.tormelPtr ??= requirePage(context.FPDF.loadLayoutPage(this.doc.loadTormelDoc(context), this.index), this.index)
    return this.tormelPtr
  }

  closeTormelPage({ FPDF }: ExecuteContext) {
    // The engine closes a layout page by document and index, not by its handle.
    if (this.tormelPtr && this.tormelDoc) FPDF.closeLayoutPage(this.tormelDoc, this.index)
    this.tormelPtr = undefined
  }

  destroy(context: ExecuteContext) {
    this.closeTormelPage(context)
    if (this.ptr) context.FPDF.closePage(this.ptr)
    this.ptr = undefined
    this.text.destroy(context)
  }
}
