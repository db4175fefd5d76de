import type { ViewerEvents } from './ViewerEvents'

export interface ListenerOptions {
  once?: boolean
  /** The listener is forgotten when the signal aborts. The PDF library removes its listeners this way. */
  signal?: AbortSignal
  /** Set by the PDF library, whose listeners count as the viewer's own. */
  internal?: unknown
}

interface ListenerEntry<Data> {
  listener: (data: Data) => void
  external: boolean
  once: boolean
  releaseSignal(): void
}

/**
 * The event bus of one viewer, which the PDF library's components use as well. The viewer's own
 * listeners, added with `_on`, run before its callers', so that these find the viewer already up to date.
 */
export class EventBus<Events = ViewerEvents> {
  protected _listeners: { [Name in keyof Events]?: ListenerEntry<Events[Name]>[] } = Object.create(null)

  on<Name extends keyof Events>(name: Name, listener: (data: Events[Name]) => void, options?: ListenerOptions | null) {
    this.#add(name, listener, !options?.internal, options)
  }

  off<Name extends keyof Events>(name: Name, listener: (data: Events[Name]) => void) {
    this._off(name, listener)
  }

  dispatch<Name extends keyof Events>(name: Name, data: Events[Name]) {
    const entries = this._listeners[name]
    if (!entries) return
    for (const entry of entries) {
      if (entry.once) this.#remove(name, entry)
      entry.listener(data)
    }
  }

  _on<Name extends keyof Events>(name: Name, listener: (data: Events[Name]) => void, options?: ListenerOptions | null) {
    this.#add(name, listener, false, options)
  }

  _off<Name extends keyof Events>(name: Name, listener: (data: Events[Name]) => void) {
    const entry = this._listeners[name]?.find((candidate) => candidate.listener === listener)
    if (entry) this.#remove(name, entry)
  }

  // Lists are replaced, never changed, so a dispatch under way keeps the one it started with.
  #add<Name extends keyof Events>(
    name: Name,
    listener: (data: Events[Name]) => void,
    external: boolean,
    options?: ListenerOptions | null,
  ) {
    const signal = options?.signal
    if (signal?.aborted) return
    const onAbort = () => this.#remove(name, entry)
    const entry: ListenerEntry<Events[Name]> = {
      listener,
      external,
      once: options?.once === true,
      releaseSignal: () => signal?.removeEventListener('abort', onAbort),
    }
    signal?.addEventListener('abort', onAbort)
    const entries = [...(this._listeners[name] ?? []), entry]
    this._listeners[name] = entries.sort((a, b) => Number(a.external) - Number(b.external))
  }

  #remove<Name extends keyof Events>(name: Name, entry: ListenerEntry<Events[Name]>) {
    entry.releaseSignal()
    this._listeners[name] = this._listeners[name]?.filter((other) => other !== entry)
  }
}
