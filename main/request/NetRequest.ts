import type { ClientRequest, IncomingMessage } from 'electron'

/** What the carrier uses of an answer of Electron's `net`. */
export interface NetResponse extends Pick<IncomingMessage, 'statusCode' | 'statusMessage' | 'headers'> {
  on(event: 'data', listener: (chunk: Buffer) => void): unknown
  on(event: 'end', listener: () => void): unknown
  on(event: 'error', listener: (error: Error) => void): unknown
}

/** What the carrier uses of a request of Electron's `net`. */
export interface NetRequest extends Pick<ClientRequest, 'chunkedEncoding' | 'write' | 'abort' | 'getUploadProgress'> {
  on(event: 'response', listener: (response: NetResponse) => void): unknown
  on(event: 'error', listener: (error: Error) => void): unknown
  end(chunk?: string | Buffer): unknown
}

export interface NetRequestOptions {
  method: string
  url: string
  headers: Record<string, string>
  useSessionCookies: boolean
}
