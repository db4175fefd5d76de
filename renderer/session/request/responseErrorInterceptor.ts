import { env } from '@/base/env'
import { t } from '@/base/i18n'
import { isEdition } from '../edition'
import {
  ENDED_SHARE_ERROR_TYPES,
  INVALID_CSRF_TOKEN_ERROR_TYPE,
  NO_RESULT_ERROR_TYPE,
  NotRedirectErrorTypes,
  REFUSED_SENDER_ERROR_TYPES,
} from '../errors/errorMessageMap'
import { FormerSessionFailure } from '../errors/FormerSessionFailure'
import {
  type ApiErrorBody,
  formatResponseErrorMessage,
  knownErrorMessage,
  toErrorBody,
} from '../errors/formatResponseErrorMessage'
import { sessionLinks } from '../sessionLinks'
import { redirectLogin } from '../signIn/redirect'
import { CANCEL_REASON, isCancel } from './cancellation'
import { decodeBody } from './decodeBody'
import { currentSender, hasSignedInSince } from './renewSession'
import type { Answer, RequestError } from './types'

/** Failures that are part of normal use, and sign-in answers, which are nobody else's business. */
const UNREPORTED_PATH = /\/login|\/check-login|\/launch-compare$/

/**
 * `aboutShownResult` has the page load the result again, the landing page of a share tells that it has ended, and the
 * start leads whoever is refused to the sign-in.
 */
const TYPES_FOR_CALLERS: readonly unknown[] = [
  NO_RESULT_ERROR_TYPE,
  ...ENDED_SHARE_ERROR_TYPES,
  ...REFUSED_SENDER_ERROR_TYPES,
]

/** Turns a failed request into a rejection with `{ message }`, and sends whoever has lost their session to sign-in. */
export async function responseErrorInterceptor(
  { response, cause }: RequestError,
  sender = currentSender(),
): Promise<never> {
  if (isCancel(cause) && cause.message === CANCEL_REASON) throw cause
  if (!response) throw { message: t('网络错误') }

  const isEmpty = response.data instanceof Blob ? !response.data.size : isEmptyBytes(response.data)
  const body = toErrorBody(isEmpty ? undefined : await decodeBody(response))
  const error = { response: { ...response, data: body } }

  // `request` finds out who is signed in by now
  if (body.type === INVALID_CSRF_TOKEN_ERROR_TYPE) throw { type: body.type, message: knownErrorMessage(body) }
  const isRefused = response.status === 401 || response.status === 403
  if (isRefused && hasSignedInSince(sender)) throw new FormerSessionFailure()
  const { isOptional } = response.config
  if (response.status === 401) {
    if (!isOptional && !NotRedirectErrorTypes.includes(body.type)) redirectLogin(error)
    throw { isRefused, message: knownErrorMessage(body) ?? t('会话已过期，请重新登录') }
  }
  if (response.status === 403) {
    // sent back by the portal, the user would only be refused again
    if (!isOptional && !isEdition('YARDO-PEM')) redirectLogin(error, { origin: false })
    throw { isRefused, message: knownErrorMessage(body) ?? t('权限访问限制') }
  }
  const message = body.message || body.type ? formatResponseErrorMessage(body) : t('网络错误')
  reportUnknownFailure(error.response, message)
  throw TYPES_FOR_CALLERS.includes(body.type) ? { type: body.type, message } : { message }
}

function isEmptyBytes(data: unknown): boolean {
  return data instanceof Uint8Array && data.length === 0
}

function reportUnknownFailure({ config, status, data: body }: Answer<ApiErrorBody>, message?: string): void {
  if (!env('ENABLE_ERROR_TRACK') || UNREPORTED_PATH.test(config.url) || knownErrorMessage(body)) return
  const { url, method = 'GET' } = config
  sessionLinks().reportFailure?.({
    url,
    method,
    status,
    body: JSON.stringify(body),
    tags: { message, type: body.type },
  })
}
