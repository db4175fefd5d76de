import type { BridgeHttpRequest } from '@bridge/types'
import { below } from '@/base/address/below'
import { env } from '@/base/env'
import { failureMessage } from '../errors/failureMessage'
import { isCompleteAddress } from './addresses'
import { parseJsonBytes } from './decodeBody'
import { type Carrier, exchange } from './exchange'
import { sendOverBridge } from './sendOverBridge'
import { appendQuery } from './serializeQuery'
import { mergeHeaders } from './sessionHeaders'
import { toBridgeForm } from './toBridgeForm'
import type { Answer, Interceptors, RequestFunction, RequestOptions } from './types'

export interface DesktopFactoryOptions extends Interceptors {
  /** The base path on the server, "api/v1" when absent. */
  baseURL?: string
  /** In milliseconds, for the requests that give none of their own. */
  timeout?: number
}

/** The widgets' APIs are served by the product's web site, not by the comparison server. */
const WIDGET_BASE_PATH = /(?:crm|bill)\/api/

/** One request through the main process, on the shell's session with its cookies. */
export function desktopRequest<Body>(options: RequestOptions, factory: DesktopFactoryOptions = {}): Promise<Body> {
  const { baseURL = 'api/v1', timeout } = factory
  const isWidget = WIDGET_BASE_PATH.test(baseURL)
  const server = env(isWidget ? 'APP_CLIENT_OFFICIAL_WEBSITE' : 'APP_CLIENT_SERVER')
  const base = below(server, baseURL.replace(/^\//, ''))

  const carry: Carrier = async (intercepted) => {
    const { method = 'GET', url, params } = intercepted
    const address = appendQuery(isCompleteAddress(url) ? url : base + url, params)
    const sent = { method, url: address, ...(await bridgeBody(intercepted)) }
    const answer = await sendOverBridge(sent, { timeout, ...options })
    return { ...answer, status: answer.statusCode }
  }
  return exchange<Body>(options, carry, isWidget ? withParsedAnswers(factory) : factory)
}

async function bridgeBody({ data, headers }: RequestOptions): Promise<Omit<BridgeHttpRequest, 'method' | 'url'>> {
  if (data == null) return { headers }
  if (data instanceof FormData) return { headers, data: await toBridgeForm(data), isFormData: true }
  if (data instanceof Uint8Array) return { headers, data }
  return { headers: mergeHeaders(headers, { 'Content-Type': 'application/json' }), data: JSON.stringify(data) }
}

/** The widgets' interceptors are written for a client that has already parsed the body. */
function withParsedAnswers(steps: Interceptors): Interceptors {
  const { responseInterceptor, responseErrorInterceptor } = steps
  return {
    ...steps,
    responseInterceptor: (answer) => (responseInterceptor ? responseInterceptor(parsed(answer)) : parsed(answer)),
    responseErrorInterceptor: ({ response: unparsed, cause }) => {
      const response = unparsed && parsed(unparsed)
      if (responseErrorInterceptor) return responseErrorInterceptor({ response, cause })
      return response ?? Promise.reject(cause)
    },
  }
}

function parsed(answer: Answer): Answer {
  if (!(answer.data instanceof Uint8Array)) return answer
  try {
    return { ...answer, data: answer.status === 204 ? null : parseJsonBytes(answer.data) }
  } catch (failure) {
    throw failureMessage(failure)
  }
}

export function generateDesktopRequest(factory?: DesktopFactoryOptions): RequestFunction {
  return <Body>(options: RequestOptions) => desktopRequest<Body>(options, factory)
}

/** A client for the widgets, which bring their own base path and interceptors. */
export function generateDesktopHttp(factory?: DesktopFactoryOptions) {
  return httpMethods(generateDesktopRequest(factory))
}

/** A client with a function for each method. */
export function httpMethods(send: <Body>(options: RequestOptions) => Promise<Body>) {
  type Extra = Partial<RequestOptions>
  return {
    get: <Body>(url: string, extra?: Extra) => send<Body>({ method: 'GET', url, ...extra }),
    post: <Body>(url: string, data?: unknown, extra?: Extra) => send<Body>({ method: 'POST', url, data, ...extra }),
    put: <Body>(url: string, data?: unknown, extra?: Extra) => send<Body>({ method: 'PUT', url, data, ...extra }),
    delete: <Body>(url: string, extra?: Extra) => send<Body>({ method: 'DELETE', url, ...extra }),
  }
}
