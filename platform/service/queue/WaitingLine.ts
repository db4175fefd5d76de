/** Lets only so much work run at a time. The rest waits in line; who came first is next. */
export class WaitingLine {
  readonly #waiting = new Set<() => void>()
  #running = 0

  constructor(private readonly limit: number) {}

  /** Whose `lifetime` ends while it waits has left the line: it rejects, and its work never begins. */
  async run(work: () => Promise<void>, lifetime: AbortSignal): Promise<void> {
    lifetime.throwIfAborted()
    if (this.#running < this.limit) this.#running++
    else await this.#turn(lifetime)
    try {
      await work()
    } finally {
      const [next] = this.#waiting
      // the next one takes the place of this work
      if (next) next()
      else this.#running--
    }
  }

  #turn(lifetime: AbortSignal): Promise<void> {
    return new Promise((resolve, reject) => {
      const begin = () => {
        this.#waiting.delete(begin)
        resolve()
      }
      this.#waiting.add(begin)
      lifetime.addEventListener('abort', () => {
        this.#waiting.delete(begin)
        reject(lifetime.reason)
      })
    })
  }
}
