import { isRecord } from '@/base/values/isRecord'
import type { AnnouncementRecord, CrmUser } from './records'

/** In local storage, as JSON `{ userId, ids }`: the announcements that have popped up, newest first, joined by ",". */
export const POPUP_RECORD_KEY = 'crmAnnounce'

/** Another user's record and a damaged one count as none. */
function seenIds(record: string | null, user: CrmUser): string[] {
  try {
    const read: unknown = JSON.parse(record ?? '')
    return isRecord(read) && String(read.userId) === String(user.id) ? String(read.ids).split(',') : []
  } catch {
    return []
  }
}

/** Only the newest announcement in effect pops up, and only once. Gives it, and the record to keep from now on. */
export function choosePopup(listed: readonly AnnouncementRecord[], user: CrmUser, record: string | null) {
  const inEffect = listed.filter(({ is_expired }) => !is_expired)
  if (inEffect.length === 0) return undefined
  const ids = inEffect.map(({ strapi_id }) => String(strapi_id))
  const seen = seenIds(record, user).filter((id) => ids.includes(id))
  const isNew = !seen.includes(ids[0])
  return {
    popup: isNew ? inEffect[0] : undefined,
    record: JSON.stringify({ userId: user.id, ids: (isNew ? [ids[0], ...seen] : seen).join(',') }),
  }
}
