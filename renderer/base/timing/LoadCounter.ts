/** Numbers the requests of one module, so that a late answer never overwrites newer state. */
export class LoadCounter {
  #count = 0
  #lastReset = 0
  /** By subject: the number of the request whose answer the state is to show. */
  readonly #newest = new Map<string, number>()

  /** Once `lifetime` has ended every answer is late, also that of a load which begins afterwards. */
  constructor(private readonly lifetime?: AbortSignal) {}

  /** Makes every answer that is still under way a late one. */
  reset(): void {
    this.#lastReset = ++this.#count
    this.#newest.clear()
  }

  /** Numbers a load of several steps. The function that it gives tells whether that load has been overtaken. */
  begin(subject: string | null): () => boolean {
    const number = ++this.#count
    if (subject !== null) this.#newest.set(subject, number)
    return () => this.#isLate(subject, number)
  }

  /**
   * Applies the answer and resolves with it. After a reset, or once a newer load of the same subject has begun,
   * it resolves with nothing instead, also when the request failed: nobody is looking at that subject any more.
   * Loads without a subject do not displace each other.
   */
  async load<T>(subject: string | null, request: Promise<T>, apply: (answer: T) => void): Promise<T | undefined> {
    const isLate = this.begin(subject)

    let answer: T
    try {
      answer = await request
    } catch (error) {
      if (isLate()) return undefined
      throw error
    }
    if (isLate()) return undefined
    apply(answer)
    return answer
  }

  /** For a change sent to the server: it displaces others only once accepted, and its failure is always reported. */
  async save<T>(subject: string, request: Promise<T>, apply: (answer: T) => void): Promise<void> {
    const number = ++this.#count
    const answer = await request
    if (this.#isLate(subject, number)) return
    this.#newest.set(subject, number)
    apply(answer)
  }

  #isLate(subject: string | null, number: number): boolean {
    if (this.lifetime?.aborted) return true
    return number < this.#lastReset || (subject !== null && number < (this.#newest.get(subject) ?? 0))
  }
}
