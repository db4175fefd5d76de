import type { Chunk, Run } from './chunks'
import { fetchUnlessStalled, STALL_LIMIT_MS } from './fetchUnlessStalled'
import type { RemoteFile } from './RemoteFile'

export type FileOnServer = Pick<RemoteFile, 'address' | 'size'>

/** 0 when the server does not tell. */
export function getFileSizeByHead(address: string): number {
  const request = new XMLHttpRequest()
  request.open('HEAD', address, false)
  request.timeout = STALL_LIMIT_MS
  request.send()
  checkStatus(request.status)
  return Number(request.getResponseHeader('Content-Length')) || 0
}

/** Blocks the thread: for the engine, which cannot wait in any other way. */
export function readRangeSync(file: RemoteFile, run: Run) {
  const request = new XMLHttpRequest()
  request.open('GET', file.address, false)
  request.responseType = 'arraybuffer'
  // A blocking request shows no progress, so it gets more time for each megabyte.
  request.timeout = STALL_LIMIT_MS * Math.ceil((run.end - run.start + 1) / 2 ** 20)
  request.setRequestHeader('Range', rangeHeader(run))
  request.send()
  checkStatus(request.status)
  file.buffer.set(bytesOfRun(file, run, request.response), run.start)
}

/** Writes the runs and marks their chunks only when every one of them has arrived. */
export async function fetchRangesParallel(file: RemoteFile, runs: readonly Run[], chunks: readonly Chunk[]) {
  const bodies = await Promise.all(runs.map((run) => fetchRun(file, run)))
  for (const [index, run] of runs.entries()) file.buffer.set(bodies[index], run.start)
  for (const chunk of chunks) chunk.dataReceived = true
}

export async function fetchRun(file: FileOnServer, run: Run, signal?: AbortSignal): Promise<Uint8Array> {
  const response = await fetchUnlessStalled(file.address, { headers: { range: rangeHeader(run) }, signal })
  checkStatus(response.status)
  return bytesOfRun(file, run, await response.arrayBuffer())
}

function rangeHeader({ start, end }: Run): string {
  return `bytes=${start}-${end}`
}

function checkStatus(status: number) {
  if (status < 200 || status > 299) throw new Error(`The document's server answered with status ${status}`)
}

/** A received chunk is never fetched again, so an error page or half an answer must not pass for one. */
function bytesOfRun(file: FileOnServer, { start, end }: Run, body: ArrayBuffer): Uint8Array {
  const bytes = new Uint8Array(body)
  if (bytes.length === end - start + 1) return bytes
  // A server may ignore the range and send the whole file.
  if (bytes.length === file.size) return bytes.subarray(start, end + 1)
  throw new Error(`The document's server sent ${bytes.length} bytes for the range ${start}-${end}`)
}
