import { EventEmitter } from 'node:events'
import http from 'node:http'
import https from 'node:https'
import { pipeline } from 'node:stream'
import { createBrotliDecompress, createUnzip } from 'node:zlib'
import type { NetRequest, NetRequestOptions, NetResponse } from '@main/request/NetRequest'

/** Where a session keeps its cookies. */
export interface CookieStore {
  /** The value of the "cookie" header for an address; empty when there is none. */
  getCookieString(url: string): Promise<string>
  setCookie(header: string, url: string): Promise<unknown>
}

const MAX_REDIRECTS = 20
const REDIRECTS = [301, 302, 303, 307, 308]

/** Electron fails a request that sets one of these itself. */
const FORBIDDEN_HEADER = /^(content-length|host|trailer|te|upgrade|cookie2|keep-alive|transfer-encoding|proxy-.*)$/

/** A body goes out in slices of this many bytes, which are the steps of its progress. */
const SLICE_SIZE = 256 * 1024

/**
 * A request of Electron's `net` over Node's HTTP client: session cookies, redirects, compressed answers, and a body
 * that is held back until its length is known unless `chunkedEncoding` is set.
 */
export class ClientRequest extends EventEmitter implements NetRequest {
  chunkedEncoding = false
  readonly #lifetime = new AbortController()
  #options: NetRequestOptions
  #body: Buffer[] = []
  #chunked?: Promise<http.ClientRequest>
  #progress = { active: false, started: false, current: 0, total: 0 }
  #redirects = 0

  constructor(
    options: NetRequestOptions,
    private readonly cookies: CookieStore,
  ) {
    super()
    const headers = Object.entries(options.headers).map(([name, value]) => [name.toLowerCase(), value])
    this.#options = { ...options, url: new URL(options.url).href, headers: Object.fromEntries(headers) }
  }

  write(chunk: string | Buffer, _encoding?: string, callback?: () => void) {
    if (this.chunkedEncoding) {
      this.#chunked ??= this.#connect({ 'transfer-encoding': 'chunked' })
      this.#chunked.then((outgoing) => outgoing.write(chunk, callback)).catch(this.#fail)
    } else {
      this.#body.push(typeof chunk === 'string' ? Buffer.from(chunk) : chunk)
      callback?.()
    }
  }

  end(chunk?: string | Buffer) {
    if (chunk?.length) this.write(chunk)
    if (this.#chunked) this.#chunked.then((outgoing) => outgoing.end()).catch(this.#fail)
    else this.#sendWhole().catch(this.#fail)
  }

  abort() {
    this.#lifetime.abort()
  }

  getUploadProgress() {
    return { ...this.#progress }
  }

  readonly #fail = (error: unknown) => {
    if (this.#lifetime.signal.aborted) return
    this.abort()
    this.emit('error', error)
  }

  async #sendWhole() {
    const body = Buffer.concat(this.#body)
    const total = body.length
    const outgoing = await this.#connect(total ? { 'content-length': String(total) } : {})
    const progress = { active: true, started: true, current: 0, total }
    this.#progress = progress
    while (progress.current < total) {
      const chunk = body.subarray(progress.current, progress.current + SLICE_SIZE)
      await new Promise((resolve) => outgoing.write(chunk, resolve))
      if (outgoing.destroyed) return
      progress.current += chunk.length
    }
    outgoing.end()
  }

  async #connect(framing: Record<string, string>): Promise<http.ClientRequest> {
    const { method, url, useSessionCookies } = this.#options
    if (Object.keys(this.#options.headers).some((name) => FORBIDDEN_HEADER.test(name))) {
      throw new Error('net::ERR_INVALID_ARGUMENT')
    }
    const cookie = useSessionCookies ? await this.cookies.getCookieString(url) : ''
    const { signal } = this.#lifetime
    signal.throwIfAborted()
    const headers = { 'accept-encoding': 'gzip, br', ...(cookie && { cookie }), ...this.#options.headers, ...framing }
    const outgoing = (url.startsWith('https:') ? https : http).request(url, { method, headers })
    let answered = false
    // once there is an answer, it reports the failures
    outgoing.on('error', (error) => answered || this.#fail(error))
    outgoing.on('response', (incoming) => {
      answered = true
      this.#receive(incoming).catch(this.#fail)
    })
    signal.addEventListener('abort', () => outgoing.destroy())
    return outgoing
  }

  async #receive(incoming: http.IncomingMessage) {
    const { statusCode = 0, statusMessage = '', headers } = incoming
    const { url, method, useSessionCookies } = this.#options
    if (useSessionCookies) for (const header of headers['set-cookie'] ?? []) await this.cookies.setCookie(header, url)
    if (this.#lifetime.signal.aborted) return

    if (REDIRECTS.includes(statusCode) && headers.location) {
      incoming.destroy()
      return this.#redirect(statusCode, new URL(headers.location, url))
    }
    const given = Object.entries(headers).flatMap(([name, value]) => (value === undefined ? [] : [[name, value]]))
    const head = { statusCode, statusMessage, headers: Object.fromEntries(given) }
    const response = Object.assign(new EventEmitter(), head) satisfies NetResponse
    this.emit('response', response)
    try {
      const hasBody = method !== 'HEAD' && statusCode !== 204 && statusCode !== 304
      for await (const chunk of hasBody ? decompressed(incoming) : incoming) response.emit('data', chunk)
      response.emit('end')
    } catch (error) {
      if (!this.#lifetime.signal.aborted) response.emit('error', error)
    }
  }

  async #redirect(statusCode: number, target: URL) {
    if (++this.#redirects > MAX_REDIRECTS) throw new Error('net::ERR_TOO_MANY_REDIRECTS')
    let { method } = this.#options
    const headers = { ...this.#options.headers }
    if (statusCode === 303 || (statusCode < 303 && method === 'POST')) {
      method = 'GET'
      this.#body = []
      delete headers['content-type']
    } else if (this.#chunked) {
      throw new Error('net::ERR_UPLOAD_STREAM_REWIND_NOT_SUPPORTED')
    }
    if (target.origin !== new URL(this.#options.url).origin) delete headers.authorization
    this.#options = { ...this.#options, method, headers, url: target.href }
    await this.#sendWhole()
  }
}

function decompressed(incoming: http.IncomingMessage): AsyncIterable<Buffer> {
  const encoding = incoming.headers['content-encoding']
  if (encoding !== 'gzip' && encoding !== 'br') return incoming
  // a failure on either side ends the last stream with it, where the reader meets it
  return pipeline(incoming, encoding === 'br' ? createBrotliDecompress() : createUnzip(), () => {})
}
