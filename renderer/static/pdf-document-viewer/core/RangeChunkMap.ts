/** The bytes of a file that is loaded in chunks, and which of the chunks have arrived. Ranges are [begin, end). */
export class RangeChunkMap {
  /** Indexed by file offset; zero where nothing has arrived. */
  readonly bytes: Uint8Array<ArrayBuffer>
  readonly loadedChunks = new Set<number>()

  constructor(
    length: number,
    readonly chunkSize = 65536,
  ) {
    this.bytes = new Uint8Array(length)
  }

  getBeginChunk(begin: number): number {
    return Math.floor(begin / this.chunkSize)
  }

  getEndChunk(end: number): number {
    return Math.floor((end - 1) / this.chunkSize) + 1
  }

  getChunks(begin: number, end: number): number[] {
    const first = this.getBeginChunk(begin)
    return Array.from({ length: this.getEndChunk(end) - first }, (_, offset) => first + offset)
  }

  getMissingChunks(begin: number, end: number): number[] {
    return this.getChunks(begin, Math.min(end, this.bytes.length)).filter((chunk) => !this.loadedChunks.has(chunk))
  }

  /** Notes that the bytes [begin, end) are in place. Only the chunks that they fill completely count as loaded. */
  markLoaded(begin: number, end: number) {
    const wholeBegin = Math.ceil(begin / this.chunkSize) * this.chunkSize
    const wholeEnd = end >= this.bytes.length ? this.bytes.length : end - (end % this.chunkSize)
    if (wholeBegin >= wholeEnd) return
    for (const chunk of this.getChunks(wholeBegin, wholeEnd)) this.loadedChunks.add(chunk)
  }
}
