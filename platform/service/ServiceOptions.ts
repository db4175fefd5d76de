import type { ServerConfig } from '@/session/protocol/ServerConfig'
import type { UserInfoRecord } from '@/session/protocol/UserInfoRecord'

export interface Colleague {
  id: number
  origin_id: string
  nickname: string
}

export interface ServiceOptions {
  /** 0, the default, takes a free one. */
  port?: number
  dataDir: string
  /** The built pages of the browser client. Without them only the API is served. */
  pagesDir?: string
  /** Laid over the service's own answer to GET /config. */
  config?: ServerConfig
  /** Laid over the local user's record. */
  user?: UserInfoRecord
  /** What the account form accepts. */
  account?: { name: string; password: string }
  /** The people a comparison can be shared with. They never sign in. */
  colleagues?: Colleague[]
  /** How long a QR code stays unscanned, in milliseconds. */
  scanDelay?: number
  log?: (line: string) => void
}
