import { isRecord } from '@/base/values/isRecord'
import { toErrorBody } from '@/session/errors/formatResponseErrorMessage'
import type { Answer, RequestError, RequestOptions } from '@/session/request/types'
import {
  apiBase,
  generateBrowserHttp,
  toHttpFailure,
  unusableAnswer,
  type WidgetHttp,
  type WidgetHttpFactory,
} from '../widgetHttp'
import { apiPrefixConfig, csrfToken, isLogin } from './stores'

let hostClient: WidgetHttp | undefined

function requestInterceptor(request: RequestOptions): RequestOptions {
  if (request.method?.toUpperCase() !== 'POST' || !csrfToken.value) return request
  return { ...request, headers: { ...request.headers, 'X-CSRF-Token': csrfToken.value } }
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
  factory({ baseURL: apiBase(apiPrefix, 'v2'), requestInterceptor, responseInterceptor, responseErrorInterceptor })

/** The client in use: the host's, else the browser's. */
export function http(): WidgetHttp {
  return hostClient ?? createClient(generateBrowserHttp, apiPrefixConfig.value)
}

export function updateHttpHandler(factory: WidgetHttpFactory, apiPrefix = ''): void {
  hostClient = createClient(factory, apiPrefix)
}
