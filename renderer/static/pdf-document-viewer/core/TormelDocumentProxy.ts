import type { BookmarkNode } from '../worker/buildBookmarkTree'
import type { DocumentLoadingTask } from './library/DocumentLoadingTask'
import { LoadedDocumentProxy } from './library/LoadedDocumentProxy'
import type { PDFDocumentProxy, PDFPageProxy } from './library/pdfLibrary'
import { type ElementRecords, groupElementsByPage, type PageElement } from './pageText/groupElementsByPage'
import type { TormelTransport } from './TormelTransport'

/** The PDF library's document, with the engine that draws it. */
export class TormelDocumentProxy extends LoadedDocumentProxy {
  readonly tormelTransport: TormelTransport

  constructor(transport: TormelTransport, document: PDFDocumentProxy, task: DocumentLoadingTask) {
    super(document, task)
    this.tormelTransport = transport
  }

  override async loadPage(pageNumber: number): Promise<PDFPageProxy> {
    const strategy = this.tormelTransport.prefetchStrategy
    if (strategy?.isValid()) await strategy.ensurePageData(pageNumber)
    return super.loadPage(pageNumber)
  }

  getPdfiumOutline(): Promise<BookmarkNode[]> {
    return this.tormelTransport.getDocumentOutline(false)
  }

  getPageInfoElements(records: ElementRecords): Promise<PageElement[][]> {
    return groupElementsByPage(records)
  }
}

export function createDocumentProxy(
  transport: TormelTransport,
  document: PDFDocumentProxy,
  task: DocumentLoadingTask,
): TormelDocumentProxy {
  return new TormelDocumentProxy(transport, document, task)
}
