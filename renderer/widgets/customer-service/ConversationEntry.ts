import { ROLE } from './codes'

/** One bubble. The first marker that is set decides what it shows; without one it shows `content`. */
export interface ConversationEntry {
  user?: { role: number }
  isWelcome?: boolean
  /** The address of a picture to scan. */
  qrcode?: string
  /** The feedback form. */
  isEmptyFeedBack?: boolean
  /** The hint after a submission. */
  isFeedBack?: boolean
  /** Stored HTML. */
  content?: string
}

export const fromStaff = (entry: ConversationEntry): ConversationEntry => ({ ...entry, user: { role: ROLE.STAFF } })

export const isCustomers = ({ user }: ConversationEntry) => user?.role === ROLE.NORMAL
