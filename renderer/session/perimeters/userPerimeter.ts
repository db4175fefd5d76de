import { ROLE } from '../api/codes'
import type { UserInfoRecord } from '../protocol/UserInfoRecord'
import { sessionState } from '../sessionLinks'

function currentUser(): UserInfoRecord {
  return sessionState().userInfo ?? {}
}

/** Only a user's own configuration can take these rights away. */
function isGranted(right: 'enable_compare' | 'enable_similarity'): boolean {
  const { config } = currentUser()
  return !config || Boolean(config[right])
}

/** Who is signed in, and what their record grants. */
export const userPerimeter = {
  currentUser,
  userCompareTypes: () => currentUser().config?.compare_types ?? [],
  enableCompare: () => isGranted('enable_compare'),
  enableRepeatCheck: () => isGranted('enable_similarity'),
  isAdmin: () => currentUser().role === ROLE.ADMIN,
  isNormalUser: () => currentUser().role === ROLE.USER,
  isChannelCreatorUser: () => currentUser().role === ROLE.CHANNEL_CREATOR,
  isChannelUser: () => Boolean(currentUser().config?.channel),
  /** An account of the outside messaging service. */
  isSambroUser: () => currentUser().platform === 'wx',
  isDeptAdmin: () => currentUser().is_dept_admin === true,
}
