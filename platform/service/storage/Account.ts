import { ROLE, USER_STATUS } from '@/session/api/codes'
import type { ManagedUser } from '@/session/protocol/ManagedUser'
import type { UserInfoRecord } from '@/session/protocol/UserInfoRecord'
import { nowInSeconds } from './StoredComparison'

/** The first account. It owns all that a data folder from before there were accounts holds. */
export const LOCAL_ID = 1

/** A user's one pair of API tokens. Readable, since the API shows the same pair at every look. */
export interface TokenPair {
  access_token: string
  refresh_token: string
  /** When the access token was made. */
  issued_utc: number
}

export interface Account {
  id: number
  /** What GET /user/info tells of it. `origin_id` is the name that it signs in with. */
  profile: Omit<UserInfoRecord, 'id' | 'user_id' | 'config'> &
    Pick<ManagedUser, 'origin_id' | 'company' | 'tags' | 'config'>
  /** One of `USER_STATUS`. */
  status: number
  /** The password as `hashPassword` gives it. Without one the account form never signs the user in. */
  passwordHash?: string
  agreed: boolean
  created_utc: number
  last_login_utc?: number
  /** When each session began, by the SHA-256 of its cookie: the cookies themselves are not kept. */
  sessions: Record<string, number>
  tokens?: TokenPair
}

/** How long a session and its cookie last, in seconds. */
export const SESSION_LIFETIME = 30 * 24 * 3600

export const isAdmin = ({ profile }: Account) => profile.role === ROLE.ADMIN

export const isExpired = ({ profile: { expire } }: Account) => Boolean(expire && expire <= nowInSeconds())

/** Whether a user has API access: only the account's own configuration can take it from an active one. */
export const mayHaveTokens = ({ status, profile }: Account) =>
  status === USER_STATUS.ACTIVE && profile.config?.api_token_enabled !== false

/** When the access token ends, in seconds since 1970; null for never. */
export function tokenExpiry({ profile }: Account, { issued_utc }: TokenPair): number | null {
  const lifetime = profile.config?.api_token_expire_seconds
  return lifetime ? issued_utc + lifetime : null
}

/** An active account whose rights are the usual ones, unless its profile says otherwise. */
export function newAccount(id: number, profile: Account['profile']): Account {
  const name = profile.nickname ?? profile.origin_id
  const config = {
    compare_types: ['FILE', 'FOLDER'],
    enable_compare: true,
    enable_similarity: true,
    file_types: ['common'],
  }
  return {
    id,
    profile: { name, user_name: name, nickname: name, role: ROLE.USER, expire: null, config, ...profile },
    status: USER_STATUS.ACTIVE,
    agreed: false,
    created_utc: nowInSeconds(),
    sessions: {},
  }
}
