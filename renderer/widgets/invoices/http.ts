import { isRecord } from '@/base/values/isRecord'
import { toErrorBody } from '@/session/errors/formatResponseErrorMessage'
import type { Answer, ApiEnvelope, RequestError, RequestOptions } from '@/session/request/types'
import {
  apiBase,
  generateBrowserHttp,
  TIMEOUT_MS,
  toHttpFailure,
  unusableAnswer,
  type WidgetHttp,
  type WidgetHttpFactory,
} from '../widgetHttp'
import { apiPrefixConfig, isLogin } from './stores'

let hostClient: WidgetHttp | undefined
let response401CallBack: (() => Promise<unknown>) | undefined

async function requestInterceptor(request: RequestOptions): Promise<RequestOptions> {
  if (!isLogin.value) {
    await response401CallBack?.()
    isLogin.value = true
  }
  if (request.method?.toUpperCase() !== 'POST') return request
  // asked for each time: it ends with its session, which the other widget may have renewed
  const { data } = await http().get<ApiEnvelope<{ csrf_token: string }>>('/quorlet/csrf_token')
  return { ...request, headers: { ...request.headers, 'X-CSRF-Token': data.csrf_token } }
}

function responseInterceptor({ status, data }: Answer): unknown {
  if (status !== 200) throw unusableAnswer()
  if (!isRecord(data) || data.status !== 'ok') throw new Error(toErrorBody(data).message)
  return data
}

function responseErrorInterceptor(error: RequestError): Promise<never> {
  if (error.response?.status === 401) isLogin.value = false
  return Promise.reject(toHttpFailure(error))
}

const createClient = (factory: WidgetHttpFactory, apiPrefix: string) =>
  factory({
    baseURL: apiBase(apiPrefix, 'v2'),
    timeout: TIMEOUT_MS,
    requestInterceptor,
    responseInterceptor,
    responseErrorInterceptor,
  })

/** The client in use: the host's, else the browser's. */
export function http(): WidgetHttp {
  return hostClient ?? createClient(generateBrowserHttp, apiPrefixConfig.value)
}

export function updateHttpHandler(factory: WidgetHttpFactory, apiPrefix = ''): void {
  hostClient = createClient(factory, apiPrefix)
}

/** The handler signs the user on anew, and rejects when that failed. */
export function updateResponse401CallBack(handler: typeof response401CallBack): void {
  response401CallBack = handler
}
