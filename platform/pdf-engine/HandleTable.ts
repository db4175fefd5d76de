/** Hands out numbers, from 1, for objects that live on the JavaScript side. */
export class HandleTable<T> {
  readonly #entries = new Map<number, T>()
  #last = 0

  constructor(private readonly kind: string) {}

  add(entry: T): number {
    this.#entries.set(++this.#last, entry)
    return this.#last
  }

  get(handle: number): T {
    const entry = this.#entries.get(handle)
    if (entry === undefined) throw new Error(`No ${this.kind} is open under the handle ${handle}`)
    return entry
  }

  delete(handle: number) {
    this.#entries.delete(handle)
  }
}
