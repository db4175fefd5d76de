/**
 * How many live lists a caller may have. A browser has six connections to the service, for all its tabs together, and
 * each live list takes one for as long as it runs.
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

  /** Adds a list. When its caller has too many then, the oldest ends, a folder's before a page's: maybe this one. */
  add(list: LiveList): void {
    this.#running.add(list)
    const lists = [...this.#running].filter(({ caller }) => caller === list.caller)
    if (lists.length > LIMIT) (lists.find(({ isFolder }) => isFolder) ?? lists[0]).end()
  }

  remove(list: LiveList): void {
    this.#running.delete(list)
  }
}
