import { type Chunk, createChunks } from './chunks'
import { RangeFileBuffer } from './RangeFileBuffer'
import { getFileSizeByHead } from './rangeRequests'

/** The document on its server, and the chunks of it that the worker holds. */
export class RemoteFile {
  readonly buffer = new RangeFileBuffer()
  address = ''
  chunkSize = 65536
  /** 0 until the chunk table is built. */
  size = 0
  chunks: Chunk[] = []

  /** Asks the server for the file's size, unless that is known. */
  ensureChunkTable() {
    if (this.size > 0) return
    this.size = getFileSizeByHead(this.address)
    this.buffer.allocate(this.size)
    this.chunks = createChunks(this.size, this.chunkSize)
  }
}
