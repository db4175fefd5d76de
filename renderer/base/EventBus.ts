/** The page-wide events and what each carries. An upper floor adds those that carry its own types. */
export interface PageEvents {
  'start-upload-files': []
  /** Another difference is being selected. */
  'reset-document-viewer-tools-box': []
  'toggle-diff-navigator-tip': [tip: { visible: boolean; text?: string }]
  /** The review panel's list has scrolled. */
  'refresh-recheck-line': []
  'open-apply-invoices': []
  'open-service-agreement-dialog': []
  /** The comparison on screen has been run again since its result was loaded. */
  'result-outdated': []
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
