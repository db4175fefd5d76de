import type { BridgeHttpRequest, BridgeHttpResponse } from '@bridge/types'
import { sendOverBridge } from './request/sendOverBridge'
import { sessionState } from './sessionLinks'

/** A `Response` refuses a body with these statuses. */
const STATUSES_WITHOUT_BODY = [204, 205, 304]

/**
 * Makes the page's `fetch` carry calls that name a method through the main process, where the session's cookies are.
 * Returns the function that undoes it.
 */
export function installDesktopFetch(): () => void {
  const pageFetch = globalThis.fetch
  globalThis.fetch = (address, options) =>
    options?.method && isServerAddress(address) ? desktopFetch(address, options) : pageFetch(address, options)
  return () => {
    globalThis.fetch = pageFetch
  }
}

/** The page's own files and object addresses are out of the main process's reach. */
function isServerAddress(address: RequestInfo | URL): address is string | URL {
  if (address instanceof Request) return false
  const { protocol, origin } = new URL(address, location.href)
  return /^https?:$/.test(protocol) && origin !== location.origin
}

/** `fetch` on the shell's session. Of the session's headers it adds the CSRF token only. */
export async function desktopFetch(address: string | URL, options: RequestInit): Promise<Response> {
  const { method = 'GET', body, signal } = options
  const headers = new Headers(options.headers)
  const { csrfToken } = sessionState()
  if (csrfToken) headers.set('X-CSRF-Token', csrfToken)
  const data = await readBody(body, headers)
  const request = { url: String(address), method, headers: Object.fromEntries(headers), data }
  return toResponse(await sendOverBridge(request, { cancelToken: signal ?? undefined }))
}

/** Encodes any kind of body as `fetch` would, and adds the content type that goes with it. */
async function readBody(body: RequestInit['body'], headers: Headers): Promise<BridgeHttpRequest['data']> {
  if (body == null || typeof body === 'string') return body ?? undefined
  const encoded = new Response(body)
  const type = encoded.headers.get('content-type')
  if (type && !headers.has('content-type')) headers.set('content-type', type)
  return new Uint8Array(await encoded.arrayBuffer())
}

function toResponse({ statusCode, statusMessage, headers, data }: BridgeHttpResponse): Response {
  return new Response(STATUSES_WITHOUT_BODY.includes(statusCode) ? null : data, {
    status: statusCode,
    statusText: statusMessage,
    headers: Object.entries(headers).map(([name, value]): [string, string] => [name, String(value)]),
  })
}
