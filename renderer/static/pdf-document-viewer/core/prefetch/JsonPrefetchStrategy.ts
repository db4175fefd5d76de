import type { PrefetchRequest } from '@viewer/worker/EngineWorkerMessage'
import { isSharedMemorySupported } from '../isSharedMemorySupported'
import { PrefetchStrategyBase, type PrefetchTransport } from './PrefetchStrategyBase'

type ByteRanges = readonly (readonly [begin: number, end: number])[]

/** The server's list of the bytes that each page needs. */
export interface PageDataRanges {
  /** By page number; entry 0 is what is needed before any page. */
  ranges: { readonly [pageNumber: number]: ByteRanges | undefined } | null
  numPages: number
}

export type PageDataSource = (url: string) => Promise<PageDataRanges | null> | PageDataRanges | null

/** Loads all bytes of a page in one go before the page is opened, at most once for each page. */
export class JsonPrefetchStrategy extends PrefetchStrategyBase {
  /** The list, or null when it could not be had. */
  readonly promise: Promise<PageDataRanges | null>
  readonly #pendingByPage = new Map<number, Promise<void>>()

  constructor(
    transport: PrefetchTransport,
    readonly getDocData?: PageDataSource,
  ) {
    super(transport)
    // without the list the document still opens, its bytes fetched as they are read
    this.promise = this.#readList().catch(() => null)
  }

  isValid(): boolean {
    return typeof this.getDocData === 'function'
  }

  async ensurePageData(pageNumber: number): Promise<void> {
    const ranges = (await this.promise)?.ranges?.[pageNumber]
    if (!ranges?.length) return
    const pending = this.#pendingByPage.get(pageNumber) ?? this.#prefetch(this.#createRequest(pageNumber, ranges))
    this.#pendingByPage.set(pageNumber, pending)
    return pending
  }

  /** What the PDF library reads to open the document: its structure, the first page and, as a check, the last. */
  async ensureFirstView(): Promise<void> {
    await this.ensurePageData(0)
    const lastPage = (await this.promise)?.numPages ?? 1
    await Promise.all([
      this.ensurePageData(1),
      this.ensurePageData(lastPage).catch(() => console.error('Prefetch the last page data failed!')),
    ])
  }

  async #readList(): Promise<PageDataRanges | null> {
    return this.getDocData?.(this.pdfiumTransport.appOptions.get('defaultUrl')) ?? null
  }

  #createRequest(pageNumber: number, ranges: ByteRanges): PrefetchRequest {
    const options = this.pdfiumTransport.appOptions
    const url = options.get('defaultUrl')
    return {
      ranges: ranges.map(([begin, end]) => ({ begin, end })),
      pageNumber,
      cause: options.get('pdfBugEnabled') ? `ensurePage${pageNumber}` : '',
      supportMultipleRange: options.get('supportMultipleRange') ?? false,
      pdfUrl: new URL(options.get('resolvePageDataUrl')?.(url) ?? url, document.baseURI).href,
    }
  }

  /** The request goes to whoever loads the file's ranges. A file that came whole lacks nothing. */
  async #prefetch(request: PrefetchRequest): Promise<void> {
    const task = this.loadingTask
    if (!task || !(await task.source).isRangeSupported) return
    await (isSharedMemorySupported() ? task : this.pdfiumTransport).prefetchPageData(request)
  }
}
