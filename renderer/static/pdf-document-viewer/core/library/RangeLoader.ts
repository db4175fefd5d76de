import type { PrefetchRequest } from '@viewer/worker/EngineWorkerMessage'
import { mergeChunkRuns, type Run } from '@viewer/worker/ranges/chunks'
import { fetchUnlessStalled } from '@viewer/worker/ranges/fetchUnlessStalled'
import { createMultiRangeRequest, parseMultiRangeResponse } from '@viewer/worker/ranges/multiRange'
import { type FileOnServer, fetchRun } from '@viewer/worker/ranges/rangeRequests'
import { RangeChunkMap } from '../RangeChunkMap'

/** Loads a file by ranges on the page thread, for the PDF library and the engine alike: each chunk once. */
export class RangeLoader {
  readonly #map: RangeChunkMap
  readonly #underWay = new Map<number, Promise<void>>()
  #streamed = 0

  constructor(
    private readonly file: FileOnServer,
    chunkSize: number,
    private readonly signal: AbortSignal,
  ) {
    this.#map = new RangeChunkMap(file.size, chunkSize)
  }

  /** The bytes [begin, end) as a view of the loader's own buffer: copy them before handing them on. */
  async read(begin: number, end: number): Promise<Uint8Array> {
    await this.#load(this.#map.getMissingChunks(begin, end))
    return this.#map.bytes.subarray(begin, end)
  }

  async prefetch(request: PrefetchRequest): Promise<void> {
    const chunks = [...new Set(request.ranges.flatMap(({ begin, end }) => this.#map.getMissingChunks(begin, end + 1)))]
    if (!request.supportMultipleRange) return this.#load(chunks)
    if (chunks.length === 0) return
    const { address, headers } = createMultiRangeRequest(request, this.#toRuns(chunks), this.#map.chunkSize)
    try {
      const response = await fetchUnlessStalled(address, { headers, signal: this.signal })
      for (const { start, data } of await parseMultiRangeResponse(response)) this.#write(start, data)
    } catch {
      // what did not arrive is fetched when it is read
      if (!this.signal.aborted) console.warn(`Failed to prefetch page ${request.pageNumber} data.`)
    }
  }

  /** Takes the next piece of a download that runs through the file from its start. */
  append(piece: Uint8Array) {
    const chunkStart = this.#streamed - (this.#streamed % this.#map.chunkSize)
    this.#map.bytes.set(piece, this.#streamed)
    this.#streamed += piece.length
    this.#map.markLoaded(chunkStart, this.#streamed)
  }

  async #load(chunks: readonly number[]): Promise<void> {
    for (const run of this.#toRuns(chunks.filter((chunk) => !this.#underWay.has(chunk)))) {
      const ofRun = this.#map.getChunks(run.start, run.end + 1)
      const request = fetchRun(this.file, run, this.signal)
        .then((bytes) => this.#write(run.start, bytes))
        .finally(() => {
          for (const chunk of ofRun) this.#underWay.delete(chunk)
        })
      for (const chunk of ofRun) this.#underWay.set(chunk, request)
    }
    await Promise.all(new Set(chunks.map((chunk) => this.#underWay.get(chunk))))
  }

  #write(start: number, bytes: Uint8Array) {
    this.#map.bytes.set(bytes, start)
    this.#map.markLoaded(start, start + bytes.length)
  }

  #toRuns(chunks: readonly number[]): Run[] {
    const { chunkSize } = this.#map
    return mergeChunkRuns(
      chunks.map((chunk) => ({ start: chunk * chunkSize, end: Math.min((chunk + 1) * chunkSize, this.file.size) - 1 })),
    )
  }
}
