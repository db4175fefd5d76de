/** Bytes of the file from `start` to `end`, both included, as in an HTTP range. */
export interface Run {
  start: number
  end: number
}

export interface Chunk extends Run {
  dataReceived: boolean
}

/** The chunk table of a file. Only the last chunk can be shorter than `chunkSize`. */
export function createChunks(fileSize: number, chunkSize: number): Chunk[] {
  return Array.from({ length: Math.ceil(fileSize / chunkSize) }, (_, index) => ({
    start: index * chunkSize,
    end: Math.min((index + 1) * chunkSize, fileSize) - 1,
    dataReceived: false,
  }))
}

/** The chunks of the table that hold any of the bytes `begin` to `last` and have not arrived. */
export function findMissingChunks(table: readonly Chunk[], begin: number, last: number): Chunk[] {
  if (table.length === 0 || last < begin) return []
  const chunkSize = table[0].end + 1
  return table
    .slice(Math.floor(begin / chunkSize), Math.floor(last / chunkSize) + 1)
    .filter((chunk) => !chunk.dataReceived)
}

/** The missing chunks of several ranges, `end` included: each chunk once, in the order of the ranges. */
export function findMissingChunksOfRanges(
  table: readonly Chunk[],
  ranges: readonly { begin: number; end: number }[],
): Chunk[] {
  return [...new Set(ranges.flatMap(({ begin, end }) => findMissingChunks(table, begin, end)))]
}

/** Joins chunks that follow each other in the list and in the file. */
export function mergeChunkRuns(chunks: readonly Run[]): Run[] {
  const runs: Run[] = []
  for (const { start, end } of chunks) {
    const current = runs.at(-1)
    if (current && start === current.end + 1) current.end = end
    else runs.push({ start, end })
  }
  return runs
}
