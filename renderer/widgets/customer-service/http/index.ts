import { isRecord } from '@/base/values/isRecord'
import type { Answer } from '@/session/request/types'
import {
  apiBase,
  generateBrowserHttp,
  TIMEOUT_MS,
  toHttpFailure,
  unusableAnswer,
  type WidgetHttp,
  type WidgetHttpFactory,
} from '@/widgets/widgetHttp'
import { apiPrefixConfig, apiServerConfig } from '../stores'

let hostClient: WidgetHttp | undefined
let response401CallBack: (() => Promise<unknown>) | undefined

function responseInterceptor({ status, data }: Answer): unknown {
  if (status !== 200 || (typeof data === 'string' && data !== '')) throw unusableAnswer()
  // answers are bare, so this can only be a refusal
  if (isRecord(data) && data.status === 'error') throw data
  return data
}

function createClient(factory: WidgetHttpFactory, apiPrefix: string): WidgetHttp {
  const client = factory({
    baseURL: apiBase(apiPrefix, 'v1'),
    timeout: TIMEOUT_MS,
    responseInterceptor,
    responseErrorInterceptor: (error) => Promise.reject(toHttpFailure(error)),
  })
  return {
    get: (...call) => withSignOn(() => client.get(...call)),
    post: (...call) => withSignOn(() => client.post(...call)),
    put: (...call) => withSignOn(() => client.put(...call)),
    delete: (...call) => withSignOn(() => client.delete(...call)),
  }
}

/** After a 401 the host signs on anew and the call is repeated, once. */
async function withSignOn<Body>(send: () => Promise<Body>): Promise<Body> {
  try {
    return await send()
  } catch (failure) {
    if (!response401CallBack || !isRecord(failure) || failure.status !== 401) throw failure
    await response401CallBack()
    return send()
  }
}

/** The client in use: the host's, else the browser's. */
export function http(): WidgetHttp {
  return hostClient ?? createClient(generateBrowserHttp, apiPrefixConfig.value)
}

export function updateHttpHandler(factory: WidgetHttpFactory, apiPrefix = ''): void {
  hostClient = createClient(factory, apiPrefix)
}

export function updateResponse401CallBack(handler: typeof response401CallBack): void {
  response401CallBack = handler
}

/** The base of the pictures' addresses. */
export function getApiFullPrefix(): string {
  return apiServerConfig.value + (apiPrefixConfig.value && `/${apiPrefixConfig.value}`)
}
