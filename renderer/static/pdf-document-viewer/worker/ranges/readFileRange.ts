import { type Chunk, findMissingChunks, mergeChunkRuns } from './chunks'
import type { RemoteFile } from './RemoteFile'
import { fetchRangesParallel, readRangeSync } from './rangeRequests'

/** The bytes [begin, end) of the file, after fetching those that are missing. */
export async function readFileRange(file: RemoteFile, begin: number, end: number): Promise<Uint8Array<ArrayBuffer>> {
  const chunks = chunksToFetch(file, begin, end)
  await fetchRangesParallel(file, mergeChunkRuns(chunks), chunks)
  return file.buffer.slice(begin, end)
}

/** Reads a range of a file as `readFileRange` does, but blocks the thread. */
export function readFileRangeSync(file: RemoteFile, begin: number, end: number): Uint8Array {
  const chunks = chunksToFetch(file, begin, end)
  for (const run of mergeChunkRuns(chunks)) readRangeSync(file, run)
  for (const chunk of chunks) chunk.dataReceived = true
  return file.buffer.slice(begin, end)
}

function chunksToFetch(file: RemoteFile, begin: number, end: number): Chunk[] {
  file.ensureChunkTable()
  if (file.size === 0) throw new Error("The document's server does not tell its size")
  return findMissingChunks(file.chunks, begin, end - 1)
}
