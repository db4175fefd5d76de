/** What the client writes of a company. */
export interface WrittenCompany {
  full_name: string
  short_names: string[]
  meta: Record<string, unknown>
}

/** One entry of the list of companies and their short names. */
export interface CompanyName extends Partial<WrittenCompany> {
  id: number
  /** The owner. */
  uid?: number
  username?: string
  full_name: string
  /** An ISO text, or milliseconds since 1970. */
  created_utc?: string | number | null
  updated_utc?: string | number | null
}
