import { fetchUnlessStalled } from '@viewer/worker/ranges/fetchUnlessStalled'
import { DEFAULT_CHUNK_SIZE, type DocumentParameters } from './DocumentParameters'
import { ResponseException } from './pdfLibrary'

export interface WholeSource {
  isRangeSupported: false
  bytes: Uint8Array<ArrayBuffer>
  filename?: string
}

export interface RangedSource {
  isRangeSupported: true
  /** Absolute. */
  address: string
  size: number
  /** The file from its start, when it is to arrive in the background too. */
  stream?: ReadableStream<Uint8Array>
  filename?: string
}

export type DocumentSource = WholeSource | RangedSource

export type ProgressListener = (progress: { loaded: number; total: number; percent: number }) => void

/** Downloads the file, unless its server offers ranges and it is large enough for them to pay. */
export async function requestDocumentSource(
  parameters: DocumentParameters,
  signal: AbortSignal,
  onProgress: ProgressListener,
): Promise<DocumentSource> {
  const { url, data, disableRange, disableStream, streamHttpMethod } = parameters
  if (data) return { isRangeSupported: false, bytes: new Uint8Array(data instanceof Uint8Array ? data : data.slice(0)) }
  if (!url) throw new Error('A document needs an address or its bytes')

  const address = new URL(url, document.baseURI).href
  const mayUseRanges = !disableRange && /^https?:/.test(address)
  const worthRanges = ({ ok, headers }: Response) =>
    mayUseRanges &&
    ok &&
    headers.get('Accept-Ranges') === 'bytes' &&
    getFileSize(headers) > 2 * (parameters.rangeChunkSize || DEFAULT_CHUNK_SIZE)
  const ranged = ({ headers }: Response, stream?: ReadableStream<Uint8Array>): RangedSource => {
    return { isRangeSupported: true, address, size: getFileSize(headers), stream, filename: getFilename(headers) }
  }

  if (mayUseRanges && streamHttpMethod === 'HEAD') {
    const head = await fetchUnlessStalled(address, { method: 'HEAD', signal })
    if (worthRanges(head)) return ranged(head)
  }
  const response = await fetchUnlessStalled(address, { signal })
  const { ok, status, headers, body } = response
  if (!ok) {
    throw new ResponseException(
      `Unexpected server response (${status}) while retrieving the PDF.`,
      status,
      status === 404,
    )
  }
  if (!worthRanges(response)) {
    return { isRangeSupported: false, bytes: await download(response, onProgress), filename: getFilename(headers) }
  }
  if (!disableStream) return ranged(response, body ?? undefined)
  await body?.cancel()
  return ranged(response)
}

async function download({ headers, body }: Response, onProgress: ProgressListener) {
  const total = getFileSize(headers)
  const pieces: Uint8Array[] = []
  let loaded = 0
  const write = (piece: Uint8Array) => {
    pieces.push(piece)
    loaded += piece.length
    onProgress({ loaded, total, percent: total ? Math.round((loaded / total) * 100) : Number.NaN })
  }
  // Safari can't loop over a stream.
  await body?.pipeTo(new WritableStream({ write }))
  // the library would repair half a file and show it as if it were all
  if (loaded < total) throw new Error(`The document's server sent ${loaded} of ${total} bytes`)
  const bytes = new Uint8Array(loaded)
  let offset = 0
  for (const piece of pieces) {
    bytes.set(piece, offset)
    offset += piece.length
  }
  return bytes
}

/** 0 when unknown: the length of a compressed answer is not the file's. */
function getFileSize(headers: Headers): number {
  const isPlain = (headers.get('Content-Encoding') ?? 'identity') === 'identity'
  return (isPlain && Number(headers.get('Content-Length'))) || 0
}

function getFilename(headers: Headers): string | undefined {
  const disposition = headers.get('Content-Disposition') ?? ''
  const match =
    /filename\*=utf-8'[^']*'([^;]+)/i.exec(disposition) ?? /filename=(?:"([^"]+)"|([^;]+))/i.exec(disposition)
  const name = (match?.[1] ?? match?.[2])?.trim()
  try {
    return name && decodeURIComponent(name)
  } catch {
    return name
  }
}
