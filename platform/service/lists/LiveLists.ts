/**
 * For each caller. A browser has six connections to the service, for all its tabs together, and a live list takes one
 * for as long as it runs.
 */
const LIMIT = 2

interface LiveList {
  /** The session or access token that asked for it. */
  caller: string
  isFolder: boolean
  end(): void
}

/** The lists that are being kept current. */
export class LiveLists {
  /** Oldest first. */
  readonly #running = new Set<LiveList>()

  /** When its caller then has too many, the oldest ends, but a folder's before a page's. That may be the new one. */
  add(list: LiveList): void {
    this.#running.add(list)
    const lists = [...this.#running].filter(({ caller }) => caller === list.caller)
    if (lists.length > LIMIT) (lists.find(({ isFolder }) => isFolder) ?? lists[0]).end()
  }

  remove(list: LiveList): void {
    this.#running.delete(list)
  }
}
