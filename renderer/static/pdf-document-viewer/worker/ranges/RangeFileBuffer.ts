import type { EngineDocument } from '@engine/EngineDocument'
import type { Chunk } from './chunks'

/**
 * The worker's one copy of the file: a plain array until the engine has opened the document,
 * from then on the document's own block in the engine's memory.
 */
export class RangeFileBuffer {
  #fileBuffer = new Uint8Array(0)
  /** Looks the engine's memory up at each access, since growing replaces it. */
  #proxy?: () => Uint8Array

  allocate(fileSize: number) {
    if (!this.#proxy) this.#fileBuffer = new Uint8Array(fileSize)
  }

  slice(begin: number, end: number): Uint8Array<ArrayBuffer> {
    return this.#bytes.slice(begin, end)
  }

  /** Throws when the bytes do not fit in the file at that offset. */
  set(bytes: Uint8Array, offset: number) {
    this.#bytes.set(bytes, offset)
  }

  initializeProxy({ context, ptr, length }: EngineDocument, chunks: readonly Chunk[]) {
    this.#proxy = () => context.module.HEAPU8.subarray(ptr, ptr + length)
    this.syncChunks(chunks)
  }

  /** Moves what has arrived so far into the engine's memory. */
  private syncChunks(chunks: readonly Chunk[]) {
    for (const { start, end, dataReceived } of chunks) {
      if (dataReceived) this.set(this.#fileBuffer.subarray(start, end + 1), start)
    }
    this.#fileBuffer = new Uint8Array(0)
  }

  get #bytes(): Uint8Array {
    return this.#proxy?.() ?? this.#fileBuffer
  }
}
