import type { BridgeHttpRequest, BridgeHttpResponse } from '@bridge/types'
import { randomUuid } from '@/base/values/randomUuid'
import { desktopClient, onShellMessage } from '../desktopClient'
import { CANCEL_REASON, RequestCancelled } from './cancellation'
import type { RequestOptions } from './types'

/** Has the main process send a request. Rejects with the reason of a cancellation, else with the failure's text. */
export async function sendOverBridge(
  request: BridgeHttpRequest,
  { cancelToken: given, onUploadProgress }: Pick<RequestOptions, 'cancelToken' | 'onUploadProgress'>,
): Promise<BridgeHttpResponse> {
  const signal = given instanceof AbortSignal ? given : undefined
  signal?.throwIfAborted()

  const client = desktopClient()
  // The token also tells this upload's progress from that of another running beside it.
  const cancelToken = given instanceof AbortSignal || (onUploadProgress && given === undefined) ? randomUuid() : given
  const cancel = () => cancelToken !== undefined && client.cancelHttpRequest(cancelToken)
  signal?.addEventListener('abort', cancel)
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
    throw failure === CANCEL_REASON ? new RequestCancelled(CANCEL_REASON) : failure
  } finally {
    signal?.removeEventListener('abort', cancel)
    stopProgress?.()
  }
}
