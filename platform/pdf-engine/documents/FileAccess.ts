import { HandleTable } from '../HandleTable'
import type { Pdfium } from '../Pdfium'

/** Where a document's bytes come from. */
export interface ByteSource {
  size: number
  /** Exactly `length` bytes, valid until the next call into the module. Throws when they cannot be had. */
  read(offset: number, length: number): Uint8Array
}

/** Lets PDFium read from byte sources. */
export class FileAccess {
  readonly #sources = new HandleTable<ByteSource>('file')
  readonly #getBlock: number
  #failure: { error: unknown } | undefined

  constructor(private readonly pdfium: Pdfium) {
    this.#getBlock = pdfium.api.pdfium.addFunction(this.#readBlock, 'iiiii')
  }

  /** Gives an FPDF_FILEACCESS record, to be handed back to `close`. */
  open(source: ByteSource): number {
    return this.pdfium.heap.giveInts([source.size, this.#getBlock, this.#sources.add(source)])
  }

  close(access: number) {
    this.#sources.delete(this.pdfium.heap.int(access + 8))
    this.pdfium.heap.free(access)
  }

  /**
   * Runs work that may read, and throws when a read failed. PDFium itself carries on without the bytes, so a lost
   * connection would otherwise pass for an empty page. `discard` releases the worthless result.
   */
  checked<T>(work: () => T, discard?: (result: T) => void): T {
    const earlier = this.#takeFailure()
    const result = work()
    const failure = this.#takeFailure()
    // this may be a step of other checked work, which must still hear of its own
    this.#failure = earlier
    if (!failure) return result
    discard?.(result)
    throw failure.error
  }

  #takeFailure() {
    const failure = this.#failure
    this.#failure = undefined
    return failure
  }

  // An exception must not unwind through PDFium, which would be left half way through its work.
  readonly #readBlock = (handle: number, offset: number, destination: number, length: number) => {
    try {
      const source = this.#sources.get(handle)
      if (offset < 0 || offset + length > source.size) return 0
      const bytes = source.read(offset, length)
      this.pdfium.heap.HEAPU8.set(bytes, destination)
      return 1
    } catch (error) {
      this.#failure = { error }
      return 0
    }
  }
}
