import { isRecord } from '@/base/values/isRecord'
import { randomUuid } from '@/base/values/randomUuid'
import { BINARY_KEY_HEADER } from '../cipher/bodyCipher'
import { activeStreamHandlers, cancelHttp } from '../request/cancellation'
import { desktopHttpStream, type StreamChunk } from './desktopHttpStream'
import { readPayload } from './parseEventStreamData'
import type { StreamRequest } from './types'

const DATA_FIELD = 'data:'

/** Reads a stream that the main process forwards. Each "data:" line is one event, named by its own payload. */
export async function handleDesktopEventStream(stream: StreamRequest): Promise<void> {
  const { url, headers, body, signal, cancelToken = randomUuid(), onmessage, onclose, onerror } = stream
  if (signal?.aborted) return
  // One decoder for the whole stream, so that a character cut by a chunk border survives.
  const decoder = new TextDecoder()
  let unfinishedLine = ''

  function read({ value, headers: answerHeaders = {} }: StreamChunk) {
    const lines = decoder.decode(value, { stream: true }).split('\n')
    lines[0] = unfinishedLine + lines[0]
    unfinishedLine = lines.pop() ?? ''
    const registration = activeStreamHandlers.get(cancelToken)
    for (const line of lines) {
      // A callback may cancel the stream in the middle of a chunk.
      if (activeStreamHandlers.get(cancelToken) !== registration) return
      const text = line.startsWith(DATA_FIELD) && line.slice(DATA_FIELD.length).trim()
      if (!text || !onmessage) continue
      const data = readPayload(text, BINARY_KEY_HEADER in answerHeaders, stream.allowDecryptFallback)
      if (data !== null) onmessage({ event: isRecord(data) && data.event ? String(data.event) : 'message', data })
    }
  }

  const cancel = () => cancelHttp(cancelToken)
  signal?.addEventListener('abort', cancel)
  try {
    if (body instanceof FormData) throw new Error('A form cannot open a stream through the main process')
    const outcome = await desktopHttpStream(url, { method: 'POST', headers, data: body, cancelToken }, read)
    if (outcome === 'ended') onclose?.()
  } catch (failure) {
    // Not the whole refusal: its headers may hold cookies.
    console.error('The event stream failed:', isRecord(failure) ? (failure.statusCode ?? failure.message) : failure)
    onerror?.(failure)
  } finally {
    signal?.removeEventListener('abort', cancel)
  }
}
