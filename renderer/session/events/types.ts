import type { CancelToken } from '@bridge/types'

interface StreamEvent<Payload = unknown> {
  /** "message" when the server names none. */
  event: string
  data: Payload
}

interface StreamCallbacks<Payload = unknown> {
  onmessage?(event: StreamEvent<Payload>): void
  onclose?(): void
  onerror?(failure: unknown): void
}

export interface HttpEventOptions<Payload = unknown> extends StreamCallbacks<Payload> {
  /** The body. */
  params?: object
  /** Cancels the stream. In the browser that ends in `onerror`; on the desktop no callback runs afterwards. */
  signal?: AbortSignal
  /** Desktop only: the name under which `cancelDesktopHttp` finds the stream. */
  cancelToken?: CancelToken
}

/** The POST that opens a stream, and who hears of it. */
export interface StreamRequest extends Omit<HttpEventOptions, 'params'> {
  url: string
  headers: Record<string, string>
  body?: string | Uint8Array<ArrayBuffer> | FormData
  /** Payloads may be enciphered even when the answer does not say so: proxies drop headers they do not know. */
  allowDecryptFallback: boolean
}
