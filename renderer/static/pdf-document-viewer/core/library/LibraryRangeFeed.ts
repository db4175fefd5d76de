import { PDFDataRangeTransport } from './pdfLibrary'
import type { RangedSource } from './requestDocumentSource'

interface ByteRange {
  begin: number
  end: number
}

export interface RangeFeedOptions {
  /** The library takes the buffer away, so these bytes must be a copy. */
  readRange(range: ByteRange): Promise<Uint8Array>
  /** The library has no way to hear of a failed range: it would wait for ever. */
  onFailure(error: unknown): void
  signal: AbortSignal
}

/** Gives the PDF library the ranges that it asks for. */
export class LibraryRangeFeed extends PDFDataRangeTransport {
  readonly #failed: ByteRange[] = []
  #aborted = false

  constructor(
    { size, filename }: RangedSource,
    private readonly options: RangeFeedOptions,
  ) {
    super(size, null, false, filename)
  }

  override async requestDataRange(begin: number, end: number) {
    try {
      const bytes = await this.options.readRange({ begin, end })
      if (this.#isWanted) this.onDataRange(begin, bytes)
    } catch (error) {
      if (!this.#isWanted) return
      this.#failed.push({ begin, end })
      this.options.onFailure(error)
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
