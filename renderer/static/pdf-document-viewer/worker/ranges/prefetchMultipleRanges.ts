/*
 * Merges the page's missing chunks into runs, asks for them together, copies the returned pieces
 * into the file's buffer and then marks the chunks they cover. A failed request or an unreadable
 * answer is logged and returned as false instead of thrown.
 */
import type { PrefetchRequest } from '../EngineWorkerMessage'
import { findMissingChunksOfRanges, mergeChunkRuns } from './chunks'
import { fetchUnlessStalled } from './fetchUnlessStalled'
import { createMultiRangeRequest, parseMultiRangeResponse } from './multiRange'
import type { RemoteFile } from './RemoteFile'

/** Fetches a page's missing chunks with one request. What does not arrive is fetched when it is read. */
export async function prefetchMultipleRanges(file: RemoteFile, request: PrefetchRequest): Promise<boolean> {
  const chunks = findMissingChunksOfRanges(file.chunks, request.ranges)
  if (chunks.length === 0) return true
  const { address, headers } = createMultiRangeRequest(request, mergeChunkRuns(chunks), file.chunkSize)
  try {
    const pieces = await parseMultiRangeResponse(await fetchUnlessStalled(address, { headers }))
    for (const { start, data } of pieces) file.buffer.set(data, start)
    // Ends are inclusive: 100 bytes from 0 give the run 0-99.
    const covered = mergeChunkRuns(pieces.map(({ start, data }) => ({ start, end: start + data.length - 1 })))
    for (const chunk of chunks) {
      // One covered run must hold the whole chunk: 0-99 leaves a chunk 64-127 unmarked.
      chunk.dataReceived ||= covered.some(({ start, end }) => start <= chunk.start && chunk.end <= end)
    }
    return true
  } catch {
    console.warn(`Failed to prefetch page ${request.pageNumber} data.`)
    return false
  }
}
