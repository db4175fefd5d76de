/** The key under which the main process keeps a live request, so that the page can cancel it. */
export type CancelToken = string | number

/** One field of a multipart form. A file that has a place on disk travels as that path, never as bytes. */
export type BridgeFormEntry =
  | { key: string; value: string; isFile?: false }
  | { key: string; isFile: true; path: string /** Its name on disk when absent. */; name?: string }
  | { key: string; isFile: true; buffer: ArrayBuffer | Uint8Array; name: string; type: string }

export interface BridgeHttpRequest {
  method: string
  /** Complete: scheme, host, path and query. */
  url: string
  headers?: Record<string, string>
  data?: string | Uint8Array | ArrayBuffer | BridgeFormEntry[]
  /** True when `data` is a list of form entries. */
  isFormData?: boolean
  cancelToken?: CancelToken
  /** Asks for "upload-progress" messages while a form is being sent. */
  needCheckUploadProgress?: boolean
}

/** Names are in lower case. Only "set-cookie" is a list. */
export type BridgeHeaders = Record<string, string | string[]>

/** The answer for every status, failures included. */
export interface BridgeHttpResponse {
  statusCode: number
  statusMessage: string
  headers: BridgeHeaders
  data: Uint8Array<ArrayBuffer>
}

/** Why a stream ended early: the server refused it, or the connection failed. */
type StreamFailure =
  | { statusCode: number; statusMessage: string; headers: BridgeHeaders; cancelToken?: CancelToken }
  | { error: string | { message: string }; cancelToken?: CancelToken }

/** An event of the main process as the page receives it: the data of a window message. */
export type ShellMessage =
  | { event: 'window-maximized' }
  | { event: 'window-unmaximized' }
  | { event: 'upload-progress'; data: { loaded: number; total: number; cancelToken?: CancelToken } }
  | { event: 'release-notes'; data: { version: string; size: string } }
  | { event: 'update-client-progress'; data: { progress: string; total: string; transferred: string } }
  | { event: 'update-client-error'; data: { message: string } }
  | { event: 'update-client-downloaded' }
  | {
      event: 'http-stream-data'
      data: { chunk: Uint8Array<ArrayBuffer>; headers: BridgeHeaders; cancelToken?: CancelToken }
    }
  | { event: 'http-stream-end'; data: { cancelToken?: CancelToken } }
  | { event: 'http-stream-error'; data: StreamFailure }

/** The page's only way to the main process. All but `http` return at once, without acknowledgement. */
export interface Client {
  closeWindow(): void
  minimizeWindow(): void
  maximizeWindow(): void
  unmaximizeWindow(): void
  setWindowFullScreen(isFullScreen: boolean): void
  /** Opens an http, https or mailto address outside the client. */
  openLink(url: string): void
  setLoginWindowSize(): void
  /** Rejects with the failure's message as plain text; with "请求取消" when the request was cancelled. */
  http(request: BridgeHttpRequest): Promise<BridgeHttpResponse>
  /** The answer arrives as the three "http-stream-…" messages. */
  httpStream(request: BridgeHttpRequest): void
  cancelHttpRequest(token: CancelToken): void
  setAppReady(): void
  checkForUpdates(): void
  downloadUpdate(): void
  quitAndInstall(): void
}
