/*
 * Groups uses by user, business unit or period and puts the figures of sumUses on each group.
 * by_user wins over by_bu, and without either the rows are periods; each grouping applies its own
 * search fields and ignores the others. Names come from the accounts at the time of the call, so a
 * renamed user's earlier uses appear under the new name.
 */
import dayjs from 'dayjs'
import { groupBy, orderBy } from 'lodash-es'
import { z } from 'zod'
import type { StatisticsRow } from '@/session/api/dashboard'
import { Name } from '../base/Name'
import { holds } from '../lists/holds'
import type { AccountStore } from '../storage/AccountStore'
import type { Use } from './listUses'
import { sumUses } from './sumUses'

/** A text to look for, or the names that were chosen. */
const Names = z.union([Name, z.array(z.string())]).default('')

export const Grouping = z.object({
  interval: z.enum(['month', 'day']).default('month'),
  by_user: z.boolean().default(false),
  by_bu: z.boolean().default(false),
  search_user: Names,
  search_company: Names,
  search_bu: Names,
  order_by: z.string().optional(),
  desc: z.boolean().default(false),
})
export type Grouping = z.infer<typeof Grouping>

/** Who a use is counted for. A user's business unit is their company. */
export function describeUser(accounts: AccountStore, uid: number) {
  // Uses may outlast their account; the id in the text keeps several deleted users apart.
  const gone = `已删除用户 ${uid}`
  // The defaults build on each other: without a nickname the origin_id is shown, and without an
  // account the text above stands for both.
  const { origin_id = gone, nickname = origin_id, company } = accounts.find(uid)?.profile ?? {}
  // An empty company counts as unassigned too, hence || and not a default.
  const unit = company || '未分配'
  return { username: nickname, user_origin_id: origin_id, company: unit, bu_name: unit }
}

/**
 * A text is looked for in all the names given. A list must contain the first name exactly, and an
 * empty list restricts nothing.
 */
function isChosen(chosen: string | string[], ...names: string[]) {
  return typeof chosen === 'string' ? holds(chosen, ...names) : chosen.length === 0 || chosen.includes(names[0])
}

function groupRows(uses: readonly Use[], grouping: Grouping, accounts: AccountStore): StatisticsRow[] {
  // Object keys are text, which is why by_user turns the uid back into a number. Keys that are
  // whole numbers come in ascending order, so users stand by uid unless an order is named.
  const groups = (keyOf: (use: Use) => string | number) => Object.entries(groupBy(uses, keyOf))
  if (grouping.by_user) {
    return groups(({ uid }) => uid)
      .map(([uid, group]) => ({ ...describeUser(accounts, Number(uid)), ...sumUses(group) }))
      .filter((row) => isChosen(grouping.search_user, row.username, row.user_origin_id))
      .filter((row) => isChosen(grouping.search_company, row.company))
  }
  if (grouping.by_bu) {
    return groups(({ uid }) => describeUser(accounts, uid).bu_name)
      .filter(([bu_name]) => isChosen(grouping.search_bu, bu_name))
      .map(([bu_name, group]) => ({ bu_name, ...sumUses(group) }))
  }
  const format = grouping.interval === 'month' ? 'YYYY-MM' : 'YYYY-MM-DD'
  // Periods follow the server's time zone. Month and day are padded with zeros, so sorting them as
  // text is sorting by time.
  const periods = groups(({ upload_at }) => dayjs.unix(upload_at).format(format))
  return orderBy(
    periods.map(([timestamp, group]) => ({ timestamp, ...sumUses(group) })),
    'timestamp',
    'desc',
  )
}

/** One row for each period, user or business unit that has uses. Periods are newest first unless an order is named. */
export function statisticsRows(uses: readonly Use[], grouping: Grouping, accounts: AccountStore): StatisticsRow[] {
  const { order_by, desc } = grouping
  const rows = groupRows(uses, grouping, accounts)
  // Without order_by, desc has no effect.
  return order_by ? orderBy(rows, (row) => row[order_by], desc ? 'desc' : 'asc') : rows
}
