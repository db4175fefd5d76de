import type { BridgeHttpRequest, BridgeHttpResponse, CancelToken, ShellMessage } from '@bridge/types'
import type { SendToPage } from '../sendToPage'
import { MultipartForm, toBuffer } from './MultipartForm'
import type { NetRequest, NetRequestOptions } from './NetRequest'
import { sendForm } from './sendForm'

const CANCELLED = '请求取消'

/**
 * Carries the pages' requests to the server, with the cookies of the application's session.
 * Every request has a lifetime; aborting it, for whatever reason, ends its connection, its timer and its messages.
 */
export class RequestCarrier {
  /** The live requests that a page can cancel. */
  readonly httpMap = new Map<CancelToken, AbortController>()
  readonly #streams = new Set<AbortController>()
  readonly #uploads = new Set<AbortController>()

  constructor(
    private readonly openRequest: (options: NetRequestOptions) => NetRequest,
    private readonly log: Pick<Console, 'info' | 'warn' | 'error'>,
  ) {}

  /** Resolves for every status. Rejects with the failure's message as plain text. */
  async handleHttpRequest(request: BridgeHttpRequest, send: SendToPage): Promise<BridgeHttpResponse> {
    const lifetime = this.#begin(request.cancelToken)
    if (request.isFormData) this.#uploads.add(lifetime)
    try {
      const form =
        request.isFormData && Array.isArray(request.data) ? await MultipartForm.from(request.data) : undefined
      lifetime.signal.throwIfAborted()
      return await this.#exchange(request, form, lifetime.signal, send)
    } catch (error) {
      throw lifetime.signal.aborted ? CANCELLED : messageOf(error)
    } finally {
      this.#uploads.delete(lifetime)
      lifetime.abort()
    }
  }

  /** Hands the answer's body to the page as it comes. The last message is an end or an error, unless cancelled. */
  handleHttpStreamRequest(request: BridgeHttpRequest, send: SendToPage): void {
    const { cancelToken } = request
    const lifetime = this.#begin(cancelToken)
    const { signal } = lifetime
    this.#streams.add(lifetime)
    signal.addEventListener('abort', () => this.#streams.delete(lifetime))

    const finish = (message: ShellMessage) => {
      if (!signal.aborted) send(message)
      lifetime.abort()
    }
    const onRequestError = (error: unknown) => {
      if (signal.aborted) return
      const message = messageOf(error)
      this.log.error('http stream request error:', error)
      if (message.includes('ERR_HTTP2_PROTOCOL_ERROR')) this.log.warn('event stream met an HTTP/2 protocol error')
      finish({ event: 'http-stream-error', data: { error: message, cancelToken } })
    }

    try {
      const outgoing = this.#open(request, signal)
      outgoing.on('error', onRequestError)
      outgoing.on('response', (response) => {
        const { statusCode, statusMessage, headers } = response
        response.on('error', (error) => {
          if (signal.aborted) return
          this.log.info('http stream response error', error)
          finish({ event: 'http-stream-error', data: { error: { message: error.message }, cancelToken } })
        })
        if (statusCode !== 200) {
          finish({ event: 'http-stream-error', data: { statusCode, statusMessage, headers, cancelToken } })
          return
        }
        response.on('end', () => finish({ event: 'http-stream-end', data: { cancelToken } }))
        response.on('data', (part) => {
          if (!signal.aborted)
            send({ event: 'http-stream-data', data: { chunk: joined([part]), headers, cancelToken } })
        })
      })
      outgoing.end(plainBody(request))
    } catch (error) {
      onRequestError(error)
    }
  }

  cancelRequest(token: CancelToken): void {
    const lifetime = this.httpMap.get(token)
    this.log.info('cancelRequest called', token, 'exists:', lifetime !== undefined)
    if (!lifetime) {
      this.log.warn('cancelRequest: token not found in httpMap:', token)
      return
    }
    lifetime.abort(CANCELLED)
    this.log.info('Request cancelled and removed from map:', token)
  }

  cancelStreams(): void {
    for (const lifetime of this.#streams) lifetime.abort()
  }

  cancelUploads(): void {
    for (const lifetime of this.#uploads) lifetime.abort(CANCELLED)
  }

  /** What is being uploaded goes on to its end, whatever becomes of its page. */
  releaseUploads(): void {
    this.#uploads.clear()
  }

  #begin(token: CancelToken | undefined): AbortController {
    const lifetime = new AbortController()
    if (token === undefined) return lifetime
    this.httpMap.set(token, lifetime)
    lifetime.signal.addEventListener('abort', () => {
      // a later request may have been given the same token
      if (this.httpMap.get(token) === lifetime) this.httpMap.delete(token)
    })
    return lifetime
  }

  #open(request: BridgeHttpRequest, signal: AbortSignal, contentType?: string): NetRequest {
    const { method, url, headers = {} } = request
    const pageGivesType = Object.keys(headers).some((name) => name.toLowerCase() === 'content-type')
    const outgoing = this.openRequest({
      method,
      url,
      headers: contentType && !pageGivesType ? { ...headers, 'content-type': contentType } : headers,
      useSessionCookies: true,
    })
    this.#abortWith(signal, outgoing, request.cancelToken)
    return outgoing
  }

  /** Aborting a request destroys its answer too. The log tells of both only when a page has cancelled. */
  #abortWith(signal: AbortSignal, outgoing: NetRequest, token: CancelToken | undefined): void {
    let isAnswered = false
    outgoing.on('response', () => {
      isAnswered = true
    })
    signal.addEventListener('abort', () => {
      try {
        outgoing.abort()
      } catch (error) {
        // thrown from a listener, it would be an uncaught exception of the main process
        return this.log.error('Error aborting request:', error)
      }
      if (signal.reason !== CANCELLED) return
      if (isAnswered) this.log.info('Response destroyed for token:', token)
      this.log.info('Request aborted for token:', token)
    })
  }

  #exchange(request: BridgeHttpRequest, form: MultipartForm | undefined, signal: AbortSignal, send: SendToPage) {
    return new Promise<BridgeHttpResponse>((resolve, reject) => {
      signal.addEventListener('abort', reject)
      const outgoing = this.#open(request, signal, form?.contentType)
      let answered = false
      outgoing.on('error', reject)
      outgoing.on('response', (response) => {
        answered = true
        const { statusCode, statusMessage, headers } = response
        const parts: Buffer[] = []
        response.on('error', reject)
        response.on('end', () => resolve({ statusCode, statusMessage, headers, data: joined(parts) }))
        response.on('data', (part) => parts.push(part))
      })

      if (!form) {
        outgoing.end(plainBody(request))
        return
      }
      const report = (progress: { loaded: number; total: number }) => {
        if (!answered) send({ event: 'upload-progress', data: { ...progress, cancelToken: request.cancelToken } })
      }
      sendForm(outgoing, form, signal, request.needCheckUploadProgress ? report : undefined).catch(reject)
    })
  }
}

function plainBody({ data }: BridgeHttpRequest): string | Buffer | undefined {
  if (Array.isArray(data)) throw new Error('A list of form entries needs isFormData')
  return typeof data === 'object' && data !== null ? toBuffer(data) : data
}

/** In memory of its own: a Buffer may be a view on a pool, all of which would be copied to the page. */
function joined(parts: Buffer[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0))
  let at = 0
  for (const part of parts) {
    whole.set(part, at)
    at += part.length
  }
  return whole
}

function messageOf(error: unknown): string {
  return (error instanceof Error && error.message) || String(error)
}
