/** `end` is excluded. */
export interface ByteRange {
  begin: number
  end: number
}

export type ReadRange = (range: ByteRange) => Promise<Uint8Array>

/** The most that is joined into one read, in bytes: its first range waits for its last. */
const JOINED_LIMIT = 2 ** 20

/** A range that is being read or waits to be. Those who share it take their part of `bytes`. */
interface Read extends ByteRange {
  bytes: Promise<Uint8Array>
  hasStarted: boolean
}

const touches = (a: ByteRange, b: ByteRange) => a.begin <= b.end && b.begin <= a.end

/**
 * The PDF library opens a document by asking for dozens of neighbouring chunks at once, each by itself. Here a
 * range next to one that is being read waits for it, and is then read in one piece with all that have joined it
 * meanwhile. Any other is read at once. Every caller gets bytes of its own.
 */
export function joinNeighbouringReads(readRange: ReadRange): ReadRange {
  const reads = new Set<Read>()

  function join(range: ByteRange): Read | undefined {
    for (const read of reads) {
      const joined = { begin: Math.min(read.begin, range.begin), end: Math.max(read.end, range.end) }
      if (!read.hasStarted && touches(read, range) && joined.end - joined.begin <= JOINED_LIMIT)
        return Object.assign(read, joined)
    }
  }

  function add(range: ByteRange): Read {
    const neighbour = [...reads].find((other) => touches(other, range))
    const start = () => {
      read.hasStarted = true
      return readRange({ begin: read.begin, end: read.end })
    }
    // a neighbour that has not started is full, and no reason to wait
    const turn = Promise.allSettled([neighbour?.hasStarted && neighbour.bytes])
    const read: Read = { ...range, hasStarted: false, bytes: turn.then(start).finally(() => reads.delete(read)) }
    reads.add(read)
    return read
  }

  return async (range) => {
    const read = join(range) ?? add(range)
    const bytes = await read.bytes
    return bytes.slice(range.begin - read.begin, range.end - read.begin)
  }
}
