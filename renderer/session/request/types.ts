import type { BridgeHeaders, CancelToken } from '@bridge/types'

/** An id as the server sent it, or as an address holds it. */
export type Id = number | string

/** Query parameters by name. Members that are null or absent are left out. */
export type Query = object

export interface UploadProgress {
  loaded: number
  total: number
}

export interface RequestOptions {
  /** Below the API base, beginning with "/"; it may hold a query. A complete address is used as it stands. */
  url: string
  /** "GET" when absent. */
  method?: string
  params?: Query
  /** Bytes and forms are sent as they are, anything else as JSON. */
  data?: unknown
  headers?: Record<string, string>
  /** "blob" settles with the whole answer, for its file name; "arraybuffer" with the bytes. */
  responseType?: 'blob' | 'arraybuffer'
  /**
   * Milliseconds, 0 for no limit. In the browser the server may stay silent for so long, two minutes without it. On the
   * desktop the whole request may take so long, and without it any time.
   */
  timeout?: number
  onUploadProgress?: (progress: UploadProgress) => void
  /** Browser only. */
  onDownloadProgress?: (progress: UploadProgress) => void
  /** The token of a cancel source; on the desktop also any text or number, to be named to `cancelHttp`. */
  cancelToken?: AbortSignal | CancelToken
  /** Replaces the API base. Browser client only. */
  baseURL?: string
  /** An upload that has waited in the queue belongs to the session it was queued in: a new one never sends it again. */
  isQueued?: boolean
  /** Of use only to who is signed in: anybody else stays on the page, and is not sent to sign-in. */
  isOptional?: boolean
}

/** What the caller of an API function may add to its request. */
export type CallerOptions = Pick<
  RequestOptions,
  'onUploadProgress' | 'cancelToken' | 'timeout' | 'headers' | 'isQueued'
>

/** An answer as the interceptors get it, on either road. */
export interface Answer<Body = unknown> {
  status: number
  headers: BridgeHeaders
  data: Body
  /** The caller's own options. */
  config: RequestOptions
}

/** A request that did not succeed: `response` is absent when no answer came at all. */
export interface RequestError {
  response?: Answer
  cause?: unknown
}

/** The answer to a "blob" request: a blob in the browser, bytes on the desktop. */
export interface FileAnswer {
  data: Blob | Uint8Array<ArrayBuffer>
  headers: BridgeHeaders
}

/** The body of a successful answer. One whose status is "error" never gets to the caller as a success. */
export interface ApiEnvelope<Data = unknown> {
  status?: 'ok'
  data: Data
  message?: string
}

export interface Paged<Item> {
  items: Item[]
  total: number
}

/** Settles with the decoded body (null for status 204) and rejects with `{ message }`. */
export interface RequestFunction {
  (options: RequestOptions & { responseType: 'blob' }): Promise<FileAnswer>
  (options: RequestOptions & { responseType: 'arraybuffer' }): Promise<Uint8Array<ArrayBuffer>>
  <Body = ApiEnvelope>(options: RequestOptions): Promise<Body>
}

/** The steps around a request. The results of the last two are what the request settles with. */
export interface Interceptors {
  requestInterceptor?(options: RequestOptions): RequestOptions | Promise<RequestOptions>
  responseInterceptor?(answer: Answer): unknown
  responseErrorInterceptor?(error: RequestError): unknown
}
