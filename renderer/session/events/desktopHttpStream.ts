import type { BridgeHeaders, BridgeHttpRequest, CancelToken } from '@bridge/types'
import { desktopClient, onShellMessage } from '../desktopClient'
import { activeStreamHandlers } from '../request/cancellation'

export interface StreamChunk {
  done: boolean
  value: Uint8Array
  headers?: BridgeHeaders
}

type StreamOptions = Omit<BridgeHttpRequest, 'url'> & { cancelToken: CancelToken }

/**
 * One streamed request through the main process. Settles when the stream ends, is cancelled by `cancelHttp`, or
 * gives way to a newer stream under the same token; rejects when it fails.
 */
export function desktopHttpStream(
  url: string,
  options: StreamOptions,
  onChunk: (chunk: StreamChunk) => void,
): Promise<'ended' | 'cancelled'> {
  const { cancelToken } = options
  const client = desktopClient()
  activeStreamHandlers.get(cancelToken)?.()

  return new Promise((resolve, reject) => {
    const stopListening = onShellMessage((message) => {
      if (!('data' in message && 'cancelToken' in message.data && message.data.cancelToken === cancelToken)) return
      if (message.event === 'http-stream-data') {
        onChunk({ done: false, value: message.data.chunk, headers: message.data.headers })
      } else if (message.event === 'http-stream-end') {
        forget()
        onChunk({ done: true, value: new Uint8Array() })
        resolve('ended')
      } else if (message.event === 'http-stream-error') {
        forget()
        reject('error' in message.data ? message.data.error : message.data)
      }
    })
    function forget() {
      stopListening()
      activeStreamHandlers.delete(cancelToken)
    }
    activeStreamHandlers.set(cancelToken, () => {
      forget()
      resolve('cancelled')
    })
    client.httpStream({ ...options, url })
  })
}
