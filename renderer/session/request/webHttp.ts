import axios, { type AxiosProgressEvent } from 'axios'
import { debounce } from 'lodash-es'
import { getRequestBaseUrl } from '../getRequestBaseUrl'
import { type Carrier, exchange } from './exchange'
import { sessionInterceptors } from './sessionInterceptors'
import { BROWSER_TIMEOUT_MS } from './timeouts'
import type { RequestFunction, RequestOptions } from './types'

/** A request by the browser's own HTTP client, with the browser's cookies. */
export const webHttp: RequestFunction = <Body>(options: RequestOptions) =>
  exchange<Body>(options, carryInBrowser, sessionInterceptors())

const carryInBrowser: Carrier = async (options) => {
  const { url, method, params, data, headers, cancelToken, timeout = BROWSER_TIMEOUT_MS } = options
  const signal = cancelToken instanceof AbortSignal ? cancelToken : undefined
  const silence = new AbortController()
  /** Called again with each part of an answer: a slow line may take its time, a dead one not. */
  const giveUpLater = timeout ? debounce(() => silence.abort(), timeout) : undefined
  const hearProgress = progressListener(options.onDownloadProgress)
  const isBytes = data instanceof Uint8Array
  try {
    giveUpLater?.()
    const answer = await axios.request<Blob | ArrayBuffer>({
      url,
      method,
      params,
      signal: signal ? AbortSignal.any([signal, silence.signal]) : silence.signal,
      // Left to itself the client would label bytes as a web form, and send the whole buffer behind a view.
      headers: isBytes ? { 'content-type': false, ...headers } : headers,
      data: isBytes ? data.slice().buffer : data,
      baseURL: options.baseURL ?? getRequestBaseUrl(),
      responseType: options.responseType ?? 'arraybuffer',
      onUploadProgress: progressListener(options.onUploadProgress),
      onDownloadProgress(progress) {
        giveUpLater?.()
        hearProgress?.(progress)
      },
      validateStatus: null,
    })
    return {
      status: answer.status,
      headers: Object.fromEntries(Object.entries(answer.headers).map(([name, value]) => [name, String(value)])),
      data: answer.data instanceof Blob ? answer.data : new Uint8Array(answer.data),
    }
  } catch (failure) {
    throw signal?.aborted ? signal.reason : failure
  } finally {
    giveUpLater?.cancel()
  }
}

function progressListener(listener: RequestOptions['onUploadProgress']) {
  return listener && (({ loaded, total = 0 }: AxiosProgressEvent) => listener({ loaded, total }))
}
