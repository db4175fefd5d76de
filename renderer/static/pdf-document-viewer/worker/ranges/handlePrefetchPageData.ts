import type { PrefetchRequest } from '../EngineWorkerMessage'
import { findMissingChunksOfRanges, mergeChunkRuns } from './chunks'
import { prefetchMultipleRanges } from './prefetchMultipleRanges'
import type { RemoteFile } from './RemoteFile'
import { fetchRangesParallel } from './rangeRequests'

/** Loads what a page needs in one go, before its readers would ask for it piece by piece. */
export async function handlePrefetchPageData(file: RemoteFile, request: PrefetchRequest) {
  file.ensureChunkTable()
  if (request.supportMultipleRange) {
    await prefetchMultipleRanges(file, request)
    return
  }
  const chunks = findMissingChunksOfRanges(file.chunks, request.ranges)
  await fetchRangesParallel(file, mergeChunkRuns(chunks), chunks)
}
