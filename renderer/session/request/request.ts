import { INVALID_CSRF_TOKEN_ERROR_TYPE } from '../errors/errorMessageMap'
import { FormerSessionFailure } from '../errors/FormerSessionFailure'
import { toErrorBody } from '../errors/formatResponseErrorMessage'
import { isDesktop } from '../isDesktop'
import { desktopRequest } from './desktopRequest'
import { currentSender, hasSignedInSince, renewSession } from './renewSession'
import { sessionInterceptors } from './sessionInterceptors'
import type { RequestFunction, RequestOptions } from './types'
import { webHttp } from './webHttp'

/** What a renewal itself asks. Refused, they would wait for their own end. */
const RENEWAL_CALLS = ['/csrf_token', '/user/info']

export const desktopHttp: RequestFunction = <Body>(options: RequestOptions) =>
  desktopRequest<Body>(options, sessionInterceptors())

/**
 * The one way to the comparison server: through the main process on the desktop, else by the browser.
 * Refused because the user has signed in again in another tab, a request is sent once more in the new session.
 */
export const request: RequestFunction = async <Body>(options: RequestOptions) => {
  const send = () => (isDesktop() ? desktopHttp<Body>(options) : webHttp<Body>(options))
  const sender = currentSender()
  try {
    return await send()
  } catch (failure) {
    const isOutdated = toErrorBody(failure).type === INVALID_CSRF_TOKEN_ERROR_TYPE
    if (!isOutdated || RENEWAL_CALLS.includes(options.url)) throw failure
    if ((await renewSession(sender)) && !options.isQueued) return send()
    throw hasSignedInSince(sender) ? new FormerSessionFailure() : failure
  }
}
