import type { BridgeHttpRequest, BridgeHttpResponse } from '@bridge/types'
import { randomUuid } from '@/base/values/randomUuid'
import { desktopClient, onShellMessage } from '../desktopClient'
import { CANCEL_REASON, RequestCancelled } from './cancellation'
import type { RequestOptions } from './types'

/** Has the main process send a request. Rejects with the reason of a cancellation, else with the failure's text. */
export async function sendOverBridge(
  request: BridgeHttpRequest,
  {
    cancelToken: given,
    onUploadProgress,
    timeout,
  }: Pick<RequestOptions, 'cancelToken' | 'onUploadProgress' | 'timeout'>,
): Promise<BridgeHttpResponse> {
  const signal = given instanceof AbortSignal ? given : undefined
  signal?.throwIfAborted()

  const client = desktopClient()
  // The token also tells this upload's progress from that of another running beside it.
  const needsName = given === undefined && (onUploadProgress || timeout)
  const cancelToken = given instanceof AbortSignal || needsName ? randomUuid() : given
  const cancel = () => cancelToken !== undefined && client.cancelHttpRequest(cancelToken)
  signal?.addEventListener('abort', cancel)
  let isLate = false
  const timer = timeout
    ? setTimeout(() => {
        isLate = true
        cancel()
      }, timeout)
    : undefined
  const stopProgress =
    onUploadProgress &&
    onShellMessage((message) => {
      if (message.event !== 'upload-progress' || message.data.cancelToken !== cancelToken) return
      onUploadProgress({ loaded: message.data.loaded, total: message.data.total })
    })

  try {
    return await client.http({ ...request, cancelToken, needCheckUploadProgress: Boolean(onUploadProgress) })
  } catch (failure) {
    signal?.throwIfAborted()
    if (isLate) throw new Error(`No answer within ${timeout} ms`)
    throw failure === CANCEL_REASON ? new RequestCancelled(CANCEL_REASON) : failure
  } finally {
    signal?.removeEventListener('abort', cancel)
    clearTimeout(timer)
    stopProgress?.()
  }
}
