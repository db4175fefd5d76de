import type { TokenAnswer, TokenGetter } from './ChronicleApi'

export type RefreshToken = () => TokenAnswer | Promise<TokenAnswer>

/** Holds the host's newest token, and asks for the next when the host said to. A failure ends the asking. */
export class TokenKeeper {
  #latest: Promise<[TokenAnswer]>
  #timer?: ReturnType<typeof setTimeout>
  #isStopped = false

  constructor(private readonly refreshToken: RefreshToken) {
    this.#latest = this.#refresh()
  }

  readonly getToken: TokenGetter = () => this.#latest

  stop(): void {
    this.#isStopped = true
    clearTimeout(this.#timer)
  }

  #refresh(): Promise<[TokenAnswer]> {
    const answer = this.#ask()
    answer.catch((error: unknown) => console.error('The history got no token', error))
    return answer
  }

  async #ask(): Promise<[TokenAnswer]> {
    const answer = await this.refreshToken()
    if (answer.timeout && !this.#isStopped) {
      this.#timer = setTimeout(() => {
        this.#latest = this.#refresh()
      }, answer.timeout)
    }
    return [answer]
  }
}
