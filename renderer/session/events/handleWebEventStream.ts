import { createParser } from 'eventsource-parser'
import { BINARY_KEY_HEADER } from '../cipher/bodyCipher'
import { readPayload } from './parseEventStreamData'
import type { StreamRequest } from './types'

/** Reads a stream by the browser's own fetch. Events are named by the stream's "event:" field. */
export async function handleWebEventStream(stream: StreamRequest): Promise<void> {
  const { url, headers, body, signal, onclose, onerror } = stream
  try {
    const answer = await fetch(url, { method: 'POST', headers, body, signal })
    if (!answer.ok) throw answer
    await readEvents(answer, stream)
  } catch (failure) {
    onerror?.(failure)
    return
  }
  onclose?.()
}

async function readEvents(answer: Response, { signal, onmessage, allowDecryptFallback }: StreamRequest) {
  if (!answer.body) return
  const shouldDecrypt = answer.headers.has(BINARY_KEY_HEADER)
  const parser = createParser({
    onEvent({ event, data: text }) {
      if (!text || !onmessage || signal?.aborted) return
      const data = readPayload(text, shouldDecrypt, allowDecryptFallback)
      if (data !== null) onmessage({ event: event || 'message', data })
    },
  })
  // Piping, unlike a reader, closes the connection when a callback throws.
  await answer.body.pipeThrough(new TextDecoderStream()).pipeTo(new WritableStream({ write: parser.feed }), { signal })
}
