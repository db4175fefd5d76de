import { type ByteRange, joinNeighbouringReads, type ReadRange } from './joinNeighbouringReads'
import { PDFDataRangeTransport } from './pdfLibrary'
import type { RangedSource } from './requestDocumentSource'

export interface RangeFeedOptions {
  readRange: ReadRange
  /** The library has no way to hear of a failed range: it would wait for ever. */
  onFailure(error: unknown): void
  signal: AbortSignal
}

/** Gives the PDF library the ranges that it asks for. */
export class LibraryRangeFeed extends PDFDataRangeTransport {
  readonly #failed: ByteRange[] = []
  /** Gives copies, which the library needs: it takes their buffers away. */
  readonly #readRange: ReadRange
  #aborted = false

  constructor(
    { size, filename }: RangedSource,
    private readonly options: RangeFeedOptions,
  ) {
    super(size, null, false, filename)
    this.#readRange = joinNeighbouringReads(options.readRange)
  }

  override async requestDataRange(begin: number, end: number) {
    try {
      const bytes = await this.#readRange({ begin, end })
      if (this.#isWanted) this.onDataRange(begin, bytes)
    } catch (error) {
      if (!this.#isWanted) return
      this.#failed.push({ begin, end })
      this.options.onFailure(error)
    }
  }

  /** The library begins with these two chunks, one after the other, and only once its worker has started. */
  preloadEnds(chunkSize: number) {
    for (const begin of [0, Math.floor((this.length - 1) / chunkSize) * chunkSize]) {
      // a failure shows when the library asks
      this.#readRange({ begin, end: Math.min(begin + chunkSize, this.length) }).catch(() => {})
    }
  }

  /** The library never asks twice for a range, so after an outage we do it in its place. */
  retryFailedRanges() {
    for (const { begin, end } of this.#failed.splice(0)) this.requestDataRange(begin, end)
  }

  override abort() {
    this.#aborted = true
  }

  get #isWanted(): boolean {
    return !this.#aborted && !this.options.signal.aborted
  }
}
