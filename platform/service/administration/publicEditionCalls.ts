/*
 * Serves administrators two paged lists: the accounts with their upload counts, and the
 * comparisons of one account. Both calls filter everything in memory and cut out the page before
 * they build rows, so the costlier work is done for the shown items alone. The uses from listUses
 * feed both: as counts in the first, as ids to look up in the second.
 */
import dayjs from 'dayjs'
import { Router } from 'express'
import { sumBy } from 'lodash-es'
import { z } from 'zod'
import { ROLE } from '@/session/api/codes'
import type { PublicEditionUser } from '@/session/api/sambroUsers'
import { answer } from '../http/answer'
import { requireAdmin } from '../http/requireUser'
import { holds } from '../lists/holds'
import { PAGING, pageOf } from '../lists/pageOf'
import { toRow } from '../lists/toRow'
import type { ServiceContext } from '../ServiceContext'
import type { Account } from '../storage/Account'
import { listUses, type Use } from './listUses'

const UserSearch = z.object({
  ...PAGING,
  origin_id: z.string().default(''),
  user_name: z.string().default(''),
  has_bd_vid: z.stringbool().default(false),
})

/**
 * The query arrives as text, hence the coercion. A missing uid turns into NaN and fails the parse,
 * so the list cannot be asked for without a user.
 */
const FileSearch = z.object({
  ...PAGING,
  uid: z.coerce.number(),
  search: z.string().default(''),
  id: z.string().optional(),
})

/**
 * The counts are of documents, not comparisons: a general or task pair adds 2, a pair inside a
 * project 0, and the project itself its distinct documents. Removed uses count as well.
 */
function toPublicUser(account: Account, uses: readonly Use[]): PublicEditionUser {
  const { id, status, created_utc, last_login_utc, profile } = account
  const { origin_id, nickname = origin_id, role = ROLE.USER, config } = profile
  const own = uses.filter(({ uid }) => uid === id)
  // A calendar day in the server's time zone, not the last 24 hours: an upload at 23:59 is no
  // longer of today two minutes later.
  const today = own.filter(({ upload_at }) => dayjs.unix(upload_at).isSame(dayjs(), 'day'))
  const counts = { today_count: sumBy(today, 'files'), total_count: sumBy(own, 'files') }
  return { id, origin_id, nickname, role, status, config, created_utc, latest_login_utc: last_login_utc, ...counts }
}

/** The public edition's list of users, and of each user's comparisons. */
export function publicEditionCalls(context: ServiceContext): Router {
  return Router()
    .get('/users', requireAdmin, ({ query }, response) => {
      const { origin_id, user_name, has_bd_vid, ...paging } = UserSearch.parse(query)
      const found = context.accounts
        .all()
        // nobody comes to this service by a search engine's advertisement
        .filter(
          ({ profile }) => !has_bd_vid && holds(origin_id, profile.origin_id) && holds(user_name, profile.nickname),
        )
        // one user's page asks by name, and must find that user among the first
        .sort(
          (a, b) =>
            Number(b.profile.origin_id === origin_id) - Number(a.profile.origin_id === origin_id) || b.id - a.id,
        )
      const { items, total } = pageOf(found, paging)
      // Worked out once for the whole page, since toPublicUser picks each account's own uses from
      // it.
      const uses = listUses(context.comparisons)
      answer(response, { total, items: items.map((account) => toPublicUser(account, uses)) })
    })
    .get('/files', requireAdmin, ({ query }, response) => {
      const { uid, search, id, ...paging } = FileSearch.parse(query)
      const { access } = response.locals
      // Removed uses have to go before the lookup by id below, which supplies the names to search.
      const compared = listUses(context.comparisons).filter(
        (use) => use.uid === uid && use.isPair && !use.isRemoved && use.area !== 'similarity',
      )
      const found = compared
        .map((use) => access.comparison(use.id))
        .filter((pair) => holds(search, pair.name1, pair.name2) && (id === undefined || pair.id === Number(id)))
      // listUses gives the oldest first, so the reversal puts the newest on the first page.
      const { items, total } = pageOf(found.reverse(), paging)
      const rows = items.map((pair) => ({
        ...toRow(context, pair, access),
        file1_page_count: pair.file1_page_count,
        file2_page_count: pair.file2_page_count,
      }))
      answer(response, { total, items: rows })
    })
}
