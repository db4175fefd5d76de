import { isRecord } from '@/base/values/isRecord'
import { dataEncrypt } from '../cipher/bodyCipher'
import { getRequestBaseUrl } from '../getRequestBaseUrl'
import { isDesktop } from '../isDesktop'
import { currentSender, renewSession } from '../request/renewSession'
import {
  encipheredBodyHeaders,
  isEncipheredPath,
  JSON_CONTENT_TYPE,
  ptokenParams,
  sessionHeaders,
} from '../request/sessionHeaders'
import { handleDesktopEventStream } from './handleDesktopEventStream'
import { handleWebEventStream } from './handleWebEventStream'
import type { HttpEventOptions, StreamRequest } from './types'

export { cancelHttp as cancelDesktopHttp } from '../request/cancellation'

/**
 * Posts a query and hands each server-sent event of the answer to `onmessage`. Settles when the stream is over;
 * failures go to `onerror`. `Payload` is the caller's word for what the events carry.
 */
export async function httpEvent<Payload = unknown>(path: string, options: HttpEventOptions<Payload>): Promise<void> {
  const sender = currentSender()
  let refusal: unknown
  await openStream(path, {
    ...options,
    onerror(failure) {
      if (isForbidden(failure)) refusal = failure
      else options.onerror?.(failure)
    },
  })
  if (!refusal) return
  // The reason is not at hand on the desktop. It is nearly always that the user has signed in again in another tab.
  const isRenewed = await renewSession(sender).catch(() => false)
  if (isRenewed || options.signal?.aborted) await openStream(path, options)
  else options.onerror?.(refusal)
}

/** Whether a stream was refused with status 403, on either road. */
function isForbidden(failure: unknown): boolean {
  if (failure instanceof Response) return failure.status === 403
  return isRecord(failure) && failure.statusCode === 403
}

function openStream<Payload>(path: string, options: HttpEventOptions<Payload>): Promise<void> {
  const { params, ...listening } = options
  const { body, headers } = buildHttpEventBody(path, prepareHttpEventParams(params))
  const stream: StreamRequest = {
    ...listening,
    url: getRequestBaseUrl() + path,
    headers: { ...sessionHeaders(), ...headers },
    body,
    allowDecryptFallback: isEncipheredPath(path),
  }
  return isDesktop() ? handleDesktopEventStream(stream) : handleWebEventStream(stream)
}

/** A stream's address has no query, so a p-token's comparison is named in the body. */
function prepareHttpEventParams(params: object | undefined): object {
  const granted = ptokenParams()
  if (!(params instanceof FormData)) return { ...params, ...granted }
  if (granted) params.set('cmp_id', granted.cmp_id)
  return params
}

function buildHttpEventBody(path: string, params: object): Pick<StreamRequest, 'body' | 'headers'> {
  if (params instanceof FormData) return { body: params, headers: {} }
  if (Object.keys(params).length === 0) return { headers: {} }
  if (isEncipheredPath(path)) return { body: dataEncrypt(params).slice(), headers: encipheredBodyHeaders() }
  return { body: JSON.stringify(params), headers: { 'content-type': JSON_CONTENT_TYPE } }
}
