import type { ServerConfig } from '@/session/protocol/ServerConfig'
import type { UserInfoRecord } from '@/session/protocol/UserInfoRecord'

interface Colleague {
  id: number
  origin_id: string
  nickname: string
}

export interface ServiceOptions {
  /** The port to listen on; 0, the default, takes a free one. */
  port?: number
  dataDir: string
  /** The built pages of the browser client. Without them only the API is served. */
  pagesDir?: string
  /** The edition of the pages: what they can show depends on it. */
  edition?: string
  /** The pages' setting `MY_KEY`, which enciphers bodies. */
  dataKey?: string
  /** Laid over the service's own answer to GET /config. */
  config?: ServerConfig
  /** Laid over the local user's record. */
  user?: UserInfoRecord
  /** The local user's name and password. */
  account?: { name: string; password: string }
  /** For the administrator that the first start makes. Without it one is made up and handed to `showAdminPassword`. */
  adminPassword?: string
  showAdminPassword?: (password: string) => void
  /** The name of the account that a QR code signs in; the local user without it. */
  scanAs?: string
  /** Further accounts, without a password: people to share a comparison with. */
  colleagues?: Colleague[]
  /** How long a QR code stays unscanned, in milliseconds. */
  scanDelay?: number
  /** How long a new feedback waits for the staff's answer, in milliseconds. */
  staffDelay?: number
  /** The script of the queue's worker, bundled. Without it the worker runs from its sources, and starts more slowly. */
  workerBundle?: string
  log?: (line: string) => void
}
