import type { PrefetchRequest } from '../EngineWorkerMessage'
import type { Run } from './chunks'
import { cyrb53 } from './cyrb53'

/** Bytes of the file and their place in it. */
export interface Piece {
  start: number
  data: Uint8Array
}

/** `address` must be absolute. */
export function appendQueryParams(address: string, params: Record<string, string>): string {
  const url = new URL(address)
  for (const [key, value] of Object.entries(params)) url.searchParams.append(key, value)
  return url.href
}

/** The page-data server counts in chunks. The checksum gives each set of ranges an address of its own to cache. */
export function createMultiRangeRequest(
  { pdfUrl, cause }: Pick<PrefetchRequest, 'pdfUrl' | 'cause'>,
  runs: readonly Run[],
  chunkSize: number,
) {
  const parts = runs.map(({ start, end }) => `${start / chunkSize}-${Math.floor(end / chunkSize)}`)
  const range = `bytes=${parts.join(',')}`
  return {
    address: appendQueryParams(pdfUrl, { checksum: String(cyrb53(range)), ...(cause && { causedBy: cause }) }),
    headers: { range, 'x-range-unit': String(chunkSize) },
  }
}

/** Cuts the body into the pieces that "content-range" lists, in units of "x-range-unit". */
export async function parseMultiRangeResponse(response: Response): Promise<Piece[]> {
  if (!response.ok) throw new Error('Failed to prefetch page data.')
  const unit = Number(response.headers.get('x-range-unit') ?? 1)
  const contentRange = response.headers.get('content-range')
  if (contentRange === null) {
    console.warn('Wong response format, content-range header is required!')
    throw new Error('Failed to prefetch page data.')
  }
  const body = new Uint8Array(await response.arrayBuffer())
  const parts = contentRange.replace(/^bytes\s*|\/\d+$/g, '').split(/,\s*/)
  let position = 0
  return parts.map((part) => {
    const [first, last] = part.split('-').map(Number)
    const length = (last - first + 1) * unit
    if (!(length > 0)) throw new Error(`Unreadable content-range: ${contentRange}`)
    position += length
    return { start: first * unit, data: body.subarray(position - length, position) }
  })
}
