/**
 * A cache of few, large values. When it is full, storing a key drops the earliest-stored entry
 * whose key is not among the last `cacheSize` keys stored. Reading does not count as a use.
 */
export class RecentKeyCache<Value> {
  /** In the order in which the keys were first stored. */
  protected readonly entries = new Map<string, Value>()
  protected recentKeys: string[] = []

  constructor(readonly cacheSize: number) {}

  get(key: string): Value | undefined {
    return this.entries.get(key)
  }

  set(key: string, value: Value) {
    this.recentKeys = [...this.recentKeys, key].slice(-this.cacheSize)
    if (this.entries.size >= this.cacheSize) {
      const stale = [...this.entries.keys()].find((stored) => !this.recentKeys.includes(stored))
      if (stale !== undefined) this.delete(stale)
    }
    this.entries.set(key, value)
  }

  /** Every entry that leaves goes through here: override it to release what a value holds. */
  delete(key: string) {
    this.entries.delete(key)
  }
}
