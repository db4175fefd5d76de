import type { UserConfig } from './UserInfoRecord'

/** A user's rights and settings. A server may store further keys, which an edit has to send back. */
export interface ManagedUserConfig extends UserConfig {
  /** One of `PWD_SEND_TYPE`. */
  pwd_send_type?: number
  /** The customer's address. */
  email?: string | null
  /** The address of the salesperson in charge. */
  sale_email?: string | null
  expire_notify?: boolean
  /** Values of `REMIND_TYPE`. */
  notify_modes?: number[]
  /** The day from which reminders are sent, in seconds since 1970. */
  notify_date?: number | null
  /** "month", "week", "day" or empty. */
  notify_frequency?: string
  /** Null for tokens that never expire. */
  api_token_expire_seconds?: number | null
  /** What a token may call; everything when empty. */
  api_token_allow_endpoints?: string[]
}

/** One account, as the user administration lists it. */
export interface ManagedUser {
  id: number
  /** The name the user signs in with. */
  origin_id: string
  /** One of `ROLE`. */
  role: number
  /** One of `USER_STATUS`. */
  status: number
  /** Seconds since 1970; absent or 0 for an account that never expires. */
  expire?: number | null
  company?: string
  /** The first is the user's category. */
  tags?: number[]
  config?: ManagedUserConfig
}

/** The body that adds an account, with `name`, or edits one, with `uid`. */
export interface WrittenUser extends Omit<ManagedUser, 'id' | 'origin_id'> {
  name?: string
  uid?: number
  password?: string
}
