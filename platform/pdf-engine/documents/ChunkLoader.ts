/** The least that is asked for, in bytes. PDFium reads in steps of 512, far too small to ask anybody for. */
export const CHUNK_SIZE = 64 * 1024

/** Turns reads into requests for whole chunks, each chunk asked for until it has arrived once. */
export class ChunkLoader {
  readonly #loaded = new Set<number>()

  constructor(
    private readonly size: number,
    private readonly load: (offset: number, length: number) => void,
  ) {}

  /** Loads what is missing of these bytes. Neighbouring chunks go into one request. */
  ensure(offset: number, length: number) {
    const end = Math.ceil((offset + length) / CHUNK_SIZE)
    for (let first = Math.floor(offset / CHUNK_SIZE); first < end; first++) {
      if (this.#loaded.has(first)) continue
      let next = first + 1
      while (next < end && !this.#loaded.has(next)) next++
      this.load(first * CHUNK_SIZE, Math.min(next * CHUNK_SIZE, this.size) - first * CHUNK_SIZE)
      for (let chunk = first; chunk < next; chunk++) this.#loaded.add(chunk)
    }
  }
}
