import type { DocumentLoadingTask } from './DocumentLoadingTask'
import { LibraryDocumentProxy } from './libraryProxies'
import type { PDFDocumentProxy, PDFPageProxy } from './pdfLibrary'

/** A document that our loader feeds: what needs further bytes fails, instead of hanging, when they do not come. */
export class LoadedDocumentProxy extends LibraryDocumentProxy {
  readonly #task: DocumentLoadingTask
  readonly #pages = new Map<number, PDFPageProxy>()

  constructor(document: PDFDocumentProxy, task: DocumentLoadingTask) {
    super(document)
    this.#task = task
  }

  /**
   * Gives no answer once the document is closed. The library's page viewer cannot take back its requests, hundreds
   * of them for a long document: it would log each failure, and stumble over a page that came late.
   */
  override getPage(pageNumber: number): Promise<PDFPageProxy> {
    return this.loadPage(pageNumber).finally(() => this.#task.destroyed && new Promise(() => {}))
  }

  /** Loads a page for a caller that has to hear of the document's closing: it fails then. */
  async loadPage(pageNumber: number): Promise<PDFPageProxy> {
    return (
      this.#pages.get(pageNumber) ??
      this.#adopt(pageNumber, await this.#task.unlessRangeFails(super.getPage(pageNumber)))
    )
  }

  override getData(): Promise<Uint8Array> {
    return this.#task.unlessRangeFails(super.getData())
  }

  override saveDocument(): Promise<Uint8Array<ArrayBuffer>> {
    return this.#task.unlessRangeFails(super.saveDocument())
  }

  override getAttachmentContent(id: string): Promise<Uint8Array | null> {
    return this.#task.unlessRangeFails(super.getAttachmentContent(id))
  }

  /** Calls that overlap get the same page from the library, and it can be adopted only once. */
  #adopt(pageNumber: number, libraryPage: PDFPageProxy): PDFPageProxy {
    const page = this.#pages.get(pageNumber) ?? this.#task.createPDFPageProxy?.(libraryPage) ?? libraryPage
    this.#pages.set(pageNumber, page)
    return page
  }
}
