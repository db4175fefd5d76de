/** The signed-in user (GET /user/info). The record is empty while nobody is signed in. */
export interface UserInfoRecord {
  id?: number
  user_id?: number
  name?: string
  user_name?: string
  nickname?: string
  company?: string
  /** The account identifier the user signed in with. */
  origin_id?: string
  avatar?: string
  /** One of `ROLE`. */
  role?: number
  /** "wx" for a user of the outside messaging service. */
  platform?: string
  is_dept_admin?: boolean
  /** When the account expires, in seconds since 1970. */
  expire?: number | null
  show_service_agreement?: boolean
  first_cmp_id?: number | null
  custom_system?: string | null
  config?: UserConfig
}

export interface UserConfig {
  /** The `COMPARE_TYPE` values that the user may create. */
  compare_types?: string[]
  enable_compare?: boolean
  enable_similarity?: boolean
  channel?: string
  api_token_enabled?: boolean
  /** The document kinds offered in the upload dialog. */
  file_types?: string[]
}
