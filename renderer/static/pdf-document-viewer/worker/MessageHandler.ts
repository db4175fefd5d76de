import type { MessageAnswer, MessageData, MessageName } from './EngineWorkerMessage'

/** A `Worker` on the page's side, the worker's global scope on the other, or a `MessagePort`. */
export interface MessageEndpoint {
  postMessage(message: unknown, options: { transfer: Transferable[] }): void
  addEventListener(type: 'message', listener: (event: MessageEvent) => void, options: { signal: AbortSignal }): void
}

type Envelope = { targetName: string } & (
  | { kind: 'message'; name: MessageName; data: unknown; requestId?: number }
  | { kind: 'answer'; requestId: number; data: unknown }
  | { kind: 'failure'; requestId: number; message: string }
)

interface PendingRequest {
  resolve(answer: unknown): void
  reject(reason: Error): void
}

/** Method syntax, so that a handler of one message's data can be stored beside the others. */
interface Listener {
  handle(data: unknown): unknown
}

/** The data may be left out where a message has none. */
type SendArguments<Name extends MessageName> =
  undefined extends MessageData<Name>
    ? [data?: MessageData<Name>, transfers?: Transferable[]]
    : [data: MessageData<Name>, transfers?: Transferable[]]

export function errorMessage(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

/**
 * One end of a channel between a viewer and its engine worker. Several channels share one port:
 * an end takes only what is addressed to its own name.
 */
export class MessageHandler {
  readonly #listeners = new Map<MessageName, Listener>()
  readonly #pending = new Map<number, PendingRequest>()
  readonly #lifetime = new AbortController()
  #lastRequestId = 0

  constructor(
    readonly sourceName: string,
    readonly targetName: string,
    readonly comObj: MessageEndpoint,
  ) {
    comObj.addEventListener('message', (event) => this.#receive(event.data), { signal: this.#lifetime.signal })
  }

  /** What the handler returns or settles to is the answer; what it throws fails the request. */
  on<Name extends MessageName>(
    name: Name,
    handle: (data: MessageData<Name>) => MessageAnswer<Name> | Promise<MessageAnswer<Name>>,
  ) {
    this.#listeners.set(name, { handle })
  }

  /** Sends without expecting an answer. The buffers in `transfers` move to the receiver. */
  send<Name extends MessageName>(name: Name, ...[data, transfers]: SendArguments<Name>) {
    this.#post({ targetName: this.targetName, kind: 'message', name, data }, transfers)
  }

  sendWithPromise<Name extends MessageName>(
    name: Name,
    ...[data, transfers]: SendArguments<Name>
  ): Promise<MessageAnswer<Name>> {
    return new Promise((resolve, reject) => {
      this.#lifetime.signal.throwIfAborted()
      const requestId = ++this.#lastRequestId
      this.#post({ targetName: this.targetName, kind: 'message', name, data, requestId }, transfers)
      this.#pending.set(requestId, { resolve, reject })
    })
  }

  /** Stops this end. Requests that still wait for their answer, and later ones, fail with `reason`. */
  destroy(reason = new Error('The channel to the engine worker is closed')) {
    this.#lifetime.abort(reason)
    for (const request of this.#pending.values()) request.reject(reason)
    this.#pending.clear()
  }

  /** The parts of an answer that are handed over instead of copied. */
  protected transfersOf(_answer: unknown): Transferable[] {
    return []
  }

  #post(envelope: Envelope, transfers: Transferable[] = []) {
    if (!this.#lifetime.signal.aborted) this.comObj.postMessage(envelope, { transfer: transfers })
  }

  #receive(envelope: Envelope) {
    if (envelope.targetName !== this.sourceName) return
    if (envelope.kind === 'message') {
      this.#handle(envelope.name, envelope.data, envelope.requestId)
      return
    }
    const request = this.#pending.get(envelope.requestId)
    this.#pending.delete(envelope.requestId)
    if (envelope.kind === 'answer') request?.resolve(envelope.data)
    else request?.reject(new Error(envelope.message))
  }

  /** A handler that does not wait is answered in the same step, before anything it has queued. */
  async #handle(name: MessageName, data: unknown, requestId: number | undefined) {
    const { targetName } = this
    try {
      const listener = this.#listeners.get(name)
      if (!listener) throw new Error(`Unknown message: ${name}`)
      const result = listener.handle(data)
      const answer = result instanceof Promise ? await result : result
      if (requestId === undefined) return
      this.#post({ targetName, kind: 'answer', requestId, data: answer }, this.transfersOf(answer))
    } catch (error) {
      if (requestId === undefined) console.error(error)
      else this.#post({ targetName, kind: 'failure', requestId, message: errorMessage(error) })
    }
  }
}
