import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { omit, pickBy } from 'lodash-es'
import { z } from 'zod'
import { isRecord } from '@/base/values/isRecord'
import { USER_STATUS } from '@/session/api/codes'
import { ApiError } from '../base/ApiError'
import { StartFailure } from '../base/StartFailure'
import { type Account, LOCAL_ID, mayHaveTokens, newAccount, SESSION_LIFETIME, type TokenPair } from './Account'
import { nowInSeconds } from './StoredComparison'
import { digest, hashPassword, isSameSecret, newSecret } from './secrets'
import { writeDurably } from './writeDurably'

/** What `account.json` holds. */
interface Stored {
  /** Ids are never used again. */
  lastId: number
  accounts: Account[]
}

const Stored = z.object({
  lastId: z.int(),
  accounts: z.array(z.custom<Account>((value) => isRecord(value) && isRecord(value.profile))),
})

/** `account.json` as it was while the service had one user. */
const OfOneUser = z.object({ agreed: z.boolean(), secrets: z.record(z.string(), z.string()) }).transform(
  ({ agreed, secrets }): Stored => ({
    lastId: LOCAL_ID,
    accounts: [
      {
        ...localAccount(),
        agreed,
        sessions: startingNow(Object.keys(secrets).filter((key) => secrets[key] === 'session')),
      },
    ],
  }),
)

const startingNow = (keys: readonly string[]) => Object.fromEntries(keys.map((key) => [key, nowInSeconds()]))

const isOpen = (began: number | undefined) => began !== undefined && began + SESSION_LIFETIME > nowInSeconds()

const localAccount = () => newAccount(LOCAL_ID, { origin_id: 'local', nickname: '本机用户', platform: 'wx' })

function read(file: string): Stored {
  if (!existsSync(file)) return { lastId: LOCAL_ID, accounts: [localAccount()] }
  try {
    return Stored.or(OfOneUser).parse(JSON.parse(readFileSync(file, 'utf8')))
  } catch (cause) {
    const advice = 'put a copy back, or delete it to start with new accounts'
    throw new StartFailure(`${file} is damaged: ${advice}.`, { cause })
  }
}

/** The accounts with their sessions and API tokens. They outlast a restart. */
export class AccountStore {
  readonly #file: string
  readonly #stored: Stored

  /** `usedIds` are those that own something. They stay taken even when the file has been deleted. */
  constructor(dataDir: string, usedIds: readonly number[] = []) {
    this.#file = join(dataDir, 'account.json')
    this.#stored = read(this.#file)
    this.#stored.lastId = Math.max(this.#stored.lastId, ...usedIds)
    for (const account of this.all()) {
      const { sessions } = account
      // a list of keys was stored without times: so that nobody is signed out by an update, they count from now on
      account.sessions = Array.isArray(sessions) ? startingNow(sessions) : pickBy(sessions, isOpen)
    }
    this.#save()
  }

  /** All accounts, oldest first. */
  all(): readonly Account[] {
    return this.#stored.accounts
  }

  find(id: number | string): Account | undefined {
    return this.all().find((account) => account.id === Number(id))
  }

  findByName(name: string): Account | undefined {
    return this.all().find(({ profile }) => profile.origin_id === name)
  }

  findBySession(cookie: string): Account | undefined {
    const key = digest(cookie)
    return this.all().find(({ sessions }) => isOpen(sessions[key]))
  }

  findByToken(kind: 'access_token' | 'refresh_token', token: string): Account | undefined {
    return this.all().find(({ tokens }) => tokens && isSameSecret(tokens[kind], token))
  }

  requireFreeName(name: string): void {
    if (this.findByName(name)) throw new ApiError(409, '用户名已存在')
  }

  create(profile: Account['profile'], password?: string, id = this.#stored.lastId + 1): Account {
    this.requireFreeName(profile.origin_id)
    const account = newAccount(id, profile)
    this.#stored.lastId = Math.max(this.#stored.lastId, id)
    this.#stored.accounts.push(account)
    this.update(account, password === undefined ? {} : { passwordHash: hashPassword(password) })
    return account
  }

  /** Disabling an account ends its sessions and tokens; switching its API access off, its tokens. */
  update(account: Account, changes: Partial<Account>): void {
    Object.assign(account, changes)
    if (account.status === USER_STATUS.DISABLED) Object.assign(account, signedOut())
    if (!mayHaveTokens(account)) account.tokens = undefined
    this.#save()
  }

  /** Changes the password, which ends the account's sessions and tokens. */
  setPassword(account: Account, password: string): void {
    this.update(account, { passwordHash: hashPassword(password), ...signedOut() })
  }

  remove(account: Account): void {
    this.#stored.accounts = this.#stored.accounts.filter((other) => other !== account)
    this.#save()
  }

  /** Begins a session and gives its cookie. */
  openSession(account: Account): string {
    const cookie = newSecret()
    const now = nowInSeconds()
    this.update(account, {
      sessions: { ...pickBy(account.sessions, isOpen), [digest(cookie)]: now },
      last_login_utc: now,
    })
    return cookie
  }

  closeSession(cookie: string): void {
    const account = this.findBySession(cookie)
    if (account) this.update(account, { sessions: omit(account.sessions, digest(cookie)) })
  }

  /** Gives new tokens. This ends the account's access token, and its refresh token unless that is handed in again. */
  renewTokens(account: Account, refresh_token = newSecret()): TokenPair {
    const tokens = { access_token: newSecret(), refresh_token, issued_utc: nowInSeconds() }
    this.update(account, { tokens })
    return tokens
  }

  /** Ends the sessions and tokens of all accounts. */
  endSessions(): void {
    for (const account of this.all()) this.update(account, signedOut())
  }

  #save() {
    writeDurably(this.#file, this.#stored)
  }
}

const signedOut = () => ({ sessions: {}, tokens: undefined })
