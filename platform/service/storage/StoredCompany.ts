import type { WrittenCompany } from '@/session/protocol/CompanyName'

/** A company with its short names, as a user keeps it. Times are ISO texts. */
export interface StoredCompany extends WrittenCompany {
  id: number
  uid: number
  created_utc: string
  updated_utc: string
}
