import { EventEmitter } from 'node:events'
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping'
import type { DevToolsPipe } from './DevToolsPipe'

type Commands = ProtocolMapping.Commands

/** Commands and events of one page, or without `id` of the browser as a whole. */
export class DevToolsSession {
  readonly #events = new EventEmitter()

  constructor(
    readonly pipe: DevToolsPipe,
    private readonly id?: string,
  ) {
    pipe.sessions.set(id, this.#events)
  }

  send<M extends keyof Commands>(
    method: M,
    ...[params]: Commands[M]['paramsType']
  ): Promise<Commands[M]['returnType']> {
    return this.pipe.call(this.id, method, params)
  }

  /** Gives the function that ends the listening. */
  on<E extends keyof ProtocolMapping.Events>(event: E, listener: (params: ProtocolMapping.Events[E][0]) => void) {
    this.#events.on(event, listener)
    return () => void this.#events.off(event, listener)
  }

  dispose() {
    this.pipe.sessions.delete(this.id)
  }
}
