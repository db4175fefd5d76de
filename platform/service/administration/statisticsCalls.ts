/*
 * Answers administrators' questions about usage: one sum for the dashboard, rows by period, user
 * or business unit, and the users of each company. Dashboard and rows share select, which narrows
 * the list from listUses by area, removal and upload time; sumUses or statisticsRows then turns
 * the rest into figures. The rows leave as one page of JSON or, on request, as a complete
 * workbook.
 */
import dayjs from 'dayjs'
import { Router } from 'express'
import { groupBy, map } from 'lodash-es'
import { z } from 'zod'
import { answer } from '../http/answer'
import { requireAdmin } from '../http/requireUser'
import { PAGING, pageOf } from '../lists/pageOf'
import type { ServiceContext } from '../ServiceContext'
import { listUses, type Use } from './listUses'
import { describeUser, Grouping, statisticsRows } from './statisticsRows'
import { sumUses } from './sumUses'

/**
 * Used for a query string as well as for a JSON body, so include_deleted may be text or a boolean,
 * and the bounds are coerced from text.
 */
const Filters = z.object({
  include_deleted: z.boolean().or(z.stringbool()).default(true),
  task_type: z.enum(['general', 'process']).default('general'),
  container_type: z.string().optional(),
  /** Bounds of the upload time, in seconds; both belong to the range. */
  start: z.coerce.number().default(0),
  end: z.coerce.number().default(Number.MAX_SAFE_INTEGER),
})
type Filters = z.infer<typeof Filters>

const Statistics = z.object({ ...Filters.shape, ...Grouping.shape, ...PAGING, export_excel: z.boolean().optional() })

/** The area that is asked for; none for a kind of container that this service does not make. */
function areaOf({ task_type, container_type }: Filters): Use['area'] | undefined {
  // A container type outweighs task_type, which is never empty because of its default. For an
  // unknown container the area is undefined, which equals no use's area, so the result is empty
  // and not an error.
  if (!container_type) return task_type
  return container_type === 'similarity_project' ? 'similarity' : undefined
}

export function statisticsCalls({ comparisons, accounts, sendExport }: ServiceContext): Router {
  function select(filters: Filters): Use[] {
    const { include_deleted, start, end } = filters
    return listUses(comparisons).filter(
      ({ area, isRemoved, upload_at }) =>
        area === areaOf(filters) && (include_deleted || !isRemoved) && upload_at >= start && upload_at <= end,
    )
  }

  // Express matches these paths as prefixes, so the guard on /statistics covers
  // /statistics/company too. It must stand before the handlers to run ahead of them.
  return Router()
    .use(['/general-dashboard', '/statistics'], requireAdmin)
    .get('/general-dashboard', ({ query }, response) => answer(response, sumUses(select(Filters.parse(query)))))
    .post('/statistics', async ({ body }, response) => {
      const query = Statistics.parse(body)
      // The one parsed query serves as filters here, as grouping for the rows, and as paging
      // below.
      const rows = statisticsRows(select(query), query, accounts)
      // Only the JSON answer is paged; the export takes all rows.
      if (!query.export_excel) return answer(response, pageOf(rows, query))
      const isRepeatCheck = areaOf(query) === 'similarity'
      const name = `数据统计-${dayjs().format('YYYY-MM-DD')}.xlsx`
      return sendExport(response, name, 'statisticsTable', (resultPath) => ({
        rows,
        grouping: query,
        isRepeatCheck,
        resultPath,
      }))
    })
    .get('/statistics/company', (_request, response) => {
      // Starts from the accounts and not from the uses, so users who never uploaded anything are
      // listed as well.
      const users = accounts.all().map(({ id }) => describeUser(accounts, id))
      const companies = map(groupBy(users, 'company'), (members, company) => ({
        company,
        users: map(members, 'username'),
      }))
      answer(response, companies)
    })
}
