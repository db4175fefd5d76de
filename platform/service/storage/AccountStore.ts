import { createHash, randomBytes } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { writeDurably } from './writeDurably'

type SecretKind = 'session' | 'access' | 'refresh'

interface Account {
  agreed: boolean
  /** By the SHA-256 of each secret that was handed out: the secrets themselves are not kept. */
  secrets: Record<string, SecretKind | undefined>
}

export const digest = (secret: string) => createHash('sha256').update(secret).digest('hex')

/** The local user's sessions, API tokens and consent. They outlast a restart. */
export class AccountStore {
  readonly #file: string
  readonly #account: Account

  constructor(dataDir: string) {
    this.#file = join(dataDir, 'account.json')
    this.#account = existsSync(this.#file)
      ? JSON.parse(readFileSync(this.#file, 'utf8'))
      : { agreed: false, secrets: {} }
  }

  get agreed(): boolean {
    return this.#account.agreed
  }

  agree(): void {
    this.#account.agreed = true
    this.#save()
  }

  issue(kind: SecretKind): string {
    const secret = randomBytes(24).toString('hex')
    this.#account.secrets[digest(secret)] = kind
    this.#save()
    return secret
  }

  holds(kind: SecretKind, secret: string | undefined): boolean {
    return secret !== undefined && this.#account.secrets[digest(secret)] === kind
  }

  revoke(secret: string): void {
    delete this.#account.secrets[digest(secret)]
    this.#save()
  }

  endSessions(): void {
    this.#account.secrets = {}
    this.#save()
  }

  #save() {
    writeDurably(this.#file, this.#account)
  }
}
