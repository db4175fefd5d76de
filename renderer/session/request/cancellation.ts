import type { CancelToken } from '@bridge/types'
import { desktopClient } from '../desktopClient'

/** The one reason that counts as the user's wish. Cancelled for any other, a request fails as unanswered. */
export const CANCEL_REASON = '请求取消'

/** What a cancelled request rejects with. Callers do not report it. */
export class RequestCancelled extends Error {
  override name = 'RequestCancelled'
}

export function isCancel(failure: unknown): failure is RequestCancelled {
  return failure instanceof RequestCancelled
}

export interface CancelSource {
  /** Goes with a request as its `cancelToken`. */
  readonly token: AbortSignal
  cancel(reason?: string): void
}

/** A handle that cancels the requests given its token, in the browser and on the desktop. */
export function createCancelSource(): CancelSource {
  const controller = new AbortController()
  return {
    token: controller.signal,
    cancel: (reason = CANCEL_REASON) => controller.abort(new RequestCancelled(reason)),
  }
}

/** For each stream that runs in the main process under a token: the function that stops listening to it. */
export const activeStreamHandlers = new Map<CancelToken, () => void>()

/** Cancels the desktop request or stream of that token. None of a stream's callbacks runs afterwards. */
export function cancelHttp(token: CancelToken): void {
  activeStreamHandlers.get(token)?.()
  desktopClient().cancelHttpRequest(token)
}
