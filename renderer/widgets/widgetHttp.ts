import axios from 'axios'
import { toErrorBody } from '@/session/errors/formatResponseErrorMessage'
import { type DesktopFactoryOptions, type generateDesktopHttp, httpMethods } from '@/session/request/desktopRequest'
import { type Carrier, exchange } from '@/session/request/exchange'
import type { RequestError, RequestOptions } from '@/session/request/types'

/** A widget's base path, time-out and interceptors, from which a factory makes its client. */
export type WidgetHttpOptions = Required<Pick<DesktopFactoryOptions, 'baseURL' | 'timeout'>> & DesktopFactoryOptions
export type WidgetHttp = ReturnType<typeof generateDesktopHttp>
export type WidgetHttpFactory = (options: WidgetHttpOptions) => WidgetHttp

export interface HttpFailure {
  type: 'http'
  message: string
  /** Absent when no answer came. */
  status?: number
}

/** The longest wait for an answer. Without one the desktop client would wait for ever, and a poll with it. */
export const TIMEOUT_MS = 60_000

const codeMessage: Partial<Record<number, string>> = {
  400: '请求错误',
  401: '授权过期，请重新登录',
  403: '当前状态无操作权限',
  404: '资源未找到',
  500: '服务器内部错误',
}

export const apiBase = (prefix: string, version: 'v1' | 'v2') => `${prefix && `/${prefix}`}/api/${version}`

/** For an answer that claims success but is none of the service's: another 2xx status, or a gateway's page. */
export const unusableAnswer = () => new Error('获取数据失败')

/** The message may be empty: callers have a text of their own for that. */
export function toHttpFailure({ response }: RequestError): HttpFailure {
  if (!response) return { type: 'http', message: '未知错误' }
  const { status, data } = response
  return { type: 'http', message: toErrorBody(data).message || codeMessage[status] || '', status }
}

/** A client for the page's own origin. It adds nothing of the session: the maker's servers go by cookies. */
export const generateBrowserHttp: WidgetHttpFactory = (options) => {
  const { baseURL } = options
  const carry: Carrier = async ({ url, method, params, data, headers, timeout = options.timeout }) => {
    const request = { url, method, params, data, headers, timeout, baseURL, validateStatus: null }
    const answer = await axios.request<unknown>(request)
    return { status: answer.status, data: answer.data, headers: {} }
  }
  return httpMethods(<Body>(request: RequestOptions) => exchange<Body>(request, carry, options))
}
