import { isRecord } from '@/base/values/isRecord'
import { errorMessageMap } from './errorMessageMap'

/** The body of an error answer. */
export interface ApiErrorBody {
  type?: number | string
  message?: string
}

/** Whatever an error answer holds (a gateway's page, nothing at all), as an error body. */
export function toErrorBody(body: unknown): ApiErrorBody {
  if (!isRecord(body)) return {}
  const { type, message } = body
  return {
    type: typeof type === 'number' || typeof type === 'string' ? type : undefined,
    message: typeof message === 'string' ? message : undefined,
  }
}

/** The client's own text for the body's type, when it has one. */
export function knownErrorMessage({ type }: ApiErrorBody): string | undefined {
  return type !== undefined && Object.hasOwn(errorMessageMap, type) ? errorMessageMap[type] : undefined
}

/** The client's text for the body's type, else the server's message. */
export function formatResponseErrorMessage(body: ApiErrorBody): string | undefined {
  return knownErrorMessage(body) ?? body.message
}
