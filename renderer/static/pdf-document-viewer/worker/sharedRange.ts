import type { RangeRequest } from './EngineWorkerMessage'

/** Slot 0 of a request's shared block holds one of these; the bytes follow, one to a slot. */
const WAITING = 0
const SERVED = 1
const FAILED = 2

/** Shared memory exists only on pages that are isolated from other origins. */
export function isSharedMemorySupported(): boolean {
  return typeof SharedArrayBuffer !== 'undefined' && typeof Atomics !== 'undefined'
}

export function createRangeRequest(start: number, end: number): RangeRequest {
  const sab = new SharedArrayBuffer((end - start + 1) * Int32Array.BYTES_PER_ELEMENT)
  return { start, end, sab, cause: `wasm:${start}-${end}` }
}

/** The worker's side: blocks the thread until the page has served or refused the request. */
export function waitForRange({ start, end, sab }: RangeRequest): Uint8Array {
  const slots = new Int32Array(sab)
  Atomics.wait(slots, 0, WAITING)
  if (Atomics.load(slots, 0) === FAILED) throw new Error(`Bytes ${start}-${end} of the document could not be loaded`)
  return new Uint8Array(slots.subarray(1))
}

/** The page's side: `bytes` begin at the request's `start`; what they do not cover reads as zero. */
export function serveRange({ start, end, sab }: RangeRequest, bytes?: Uint8Array) {
  if (bytes) new Int32Array(sab).set(bytes.subarray(0, end - start), 1)
  release(sab, SERVED)
}

/** The page's side: fails the engine's read, so that it does not take zeros for the document's bytes. */
export function refuseRange({ sab }: RangeRequest) {
  release(sab, FAILED)
}

function release(sab: SharedArrayBuffer, outcome: number) {
  const slots = new Int32Array(sab)
  Atomics.store(slots, 0, outcome)
  Atomics.notify(slots, 0)
}
