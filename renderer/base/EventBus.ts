export interface LateFailure {
  /** Names what is missing. */
  message: string
  /** Whose change it was. */
  userId?: number
}

/** The page-wide events and what each carries. An upper floor adds those that carry its own types. */
export interface PageEvents {
  'start-upload-files': []
  /** The server has taken a document to convert. */
  'conversion-begun': []
  /** Another difference is being selected. */
  'reset-document-viewer-tools-box': []
  'toggle-diff-navigator-tip': [tip: { visible: boolean; text?: string }]
  /** The review panel's list has scrolled. */
  'refresh-recheck-line': []
  'open-apply-invoices': []
  'open-service-agreement-dialog': []
  /** A change has failed for which its user no longer waits. They get to read it wherever they are, nobody else does. */
  'late-failure': [failure: LateFailure]
  /**
   * What was on screen at that moment (`performance.now()`) is no longer to be shown: its comparison had been run again
   * since it was loaded, or the user had left it.
   */
  'result-outdated': [askedAt: number]
  /** The user went back by the page around this one: their result stays at its address, emptied. */
  'result-left': []
  /** Nobody has clicked for as long as the edition allows. */
  idle: []
}

type Listener<Name extends keyof PageEvents> = (...args: PageEvents[Name]) => void

const listeners: { [Name in keyof PageEvents]?: Set<Listener<Name>> } = {}

function listenersOf<Name extends keyof PageEvents>(name: Name): Set<Listener<Name>> {
  const table: { [Key in Name]?: Set<Listener<Key>> } = listeners
  table[name] ??= new Set()
  return table[name]
}

/** Lets screens that don't know each other talk. */
export const EventBus = {
  /** Returns the function that ends the listening: `onScopeDispose(EventBus.on(...))`. */
  on<Name extends keyof PageEvents>(name: Name, listener: Listener<Name>): () => void {
    listenersOf(name).add(listener)
    return () => EventBus.off(name, listener)
  },

  off<Name extends keyof PageEvents>(name: Name, listener: Listener<Name>): void {
    listenersOf(name).delete(listener)
  },

  emit<Name extends keyof PageEvents>(name: Name, ...args: PageEvents[Name]): void {
    for (const listener of [...listenersOf(name)]) listener(...args)
  },
}
