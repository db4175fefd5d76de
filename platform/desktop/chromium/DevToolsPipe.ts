import type { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'

interface Incoming {
  id?: number
  sessionId?: string
  method?: string
  params?: unknown
  result: never
  error?: { message: string }
}

/** Chromium's DevTools protocol over its pipe: JSON messages, each ended by a zero byte. */
export class DevToolsPipe {
  readonly sessions = new Map<string | undefined, EventEmitter>()
  readonly #pending = new Map<number, (answer: Incoming) => void>()
  #lastId = 0

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    let unfinished = ''
    input.setEncoding('utf8').on('data', (text: string) => {
      const messages = text.split('\0')
      messages[0] = unfinished + messages[0]
      unfinished = messages.pop() ?? ''
      for (const message of messages) this.#receive(JSON.parse(message))
    })
    // a broken pipe means that Chromium has ended, which its process reports
    for (const end of [input, output]) end.on('error', () => {})
  }

  call<Result>(sessionId: string | undefined, method: string, params: unknown): Promise<Result> {
    const id = ++this.#lastId
    this.output.write(`${JSON.stringify({ id, sessionId, method, params })}\0`)
    return new Promise((resolve, reject) => {
      const settle = ({ error, result }: Incoming) =>
        error ? reject(new Error(`${method}: ${error.message}`)) : resolve(result)
      this.#pending.set(id, settle)
    })
  }

  #receive(message: Incoming) {
    if (message.method) this.sessions.get(message.sessionId)?.emit(message.method, message.params)
    if (message.id === undefined) return
    this.#pending.get(message.id)?.(message)
    this.#pending.delete(message.id)
  }
}
