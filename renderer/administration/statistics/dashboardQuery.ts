import dayjs from 'dayjs'
import { compact } from 'lodash-es'
import type { LocationQuery } from 'vue-router'
import { formateQueryArrayData } from '@/base/address/formateQueryArrayData'
import { queryText } from '@/base/address/queryText'
import type { ListOrder } from '@/lists/table/ListColumn'
import { isEdition } from '@/session/edition'
import { featurePerimeter } from '@/session/perimeters'
import { getFirstDayOfMonthTimestamp, getLastDayOfMonthTimestamp } from '@/upload/dateRange'

export const TAB_KEY = { MONTH: 'month', DAY: 'day', USER: 'user', BU: 'bu' }
export const TASK_TYPE = { GENERAL: 'general', SIMILARITY: 'similarity_project', PROCESS: 'process' }

/** What the statistics page's controls hold, and its address. */
export type DashboardSearch = {
  /** One of `TAB_KEY`. */
  statisticsType: string
  /** One of `TASK_TYPE`. */
  taskType: string
  /** First and last instant in milliseconds. Null for all time, so that the address says so too. */
  date: number[] | null
  /** The name of a user or of a business unit. */
  username: string
  includeDeleted: boolean
  search_company: string[]
  search_user: string[]
  page: number
  size: number
}

/** The filters of both the summary and the table. Times are whole seconds. */
export type DashboardQuery = {
  include_deleted: boolean
  task_type: string
  container_type?: string
  start?: number
  end?: number
}

export const isByTime = (tab: string) => tab === TAB_KEY.MONTH || tab === TAB_KEY.DAY

/** The current month, up to today on the tabs that count by days. */
export function getDefaultDateData(tab: string): DashboardSearch['date'] {
  if (featurePerimeter.enableDefaultGetAllDashboardData()) return null
  const end = dayjs().endOf('day').valueOf()
  return [tab === TAB_KEY.MONTH ? end : dayjs().startOf('month').valueOf(), end]
}

/** The search that an address holds, completed. Names are taken as they stand: "007" is no number. */
export function getDeafultSearchParams(query: LocationQuery): DashboardSearch {
  const text = (key: string) => queryText(query, key)
  const texts = (key: string) => compact(formateQueryArrayData(query[key]))
  const oneOf = (known: Record<string, string>, key: string) =>
    Object.values(known).find((value) => value === text(key))
  const statisticsType = oneOf(TAB_KEY, 'statisticsType') ?? TAB_KEY.MONTH
  const range = texts('date').map(Number).filter(Number.isFinite)
  const givenDate = range.length === 2 ? range : null
  return {
    statisticsType,
    taskType: oneOf(TASK_TYPE, 'taskType') ?? TASK_TYPE.GENERAL,
    date: 'date' in query ? givenDate : getDefaultDateData(statisticsType),
    username: text('username'),
    includeDeleted: text('includeDeleted') !== 'false',
    search_company: texts('search_company'),
    search_user: texts('search_user'),
    page: Number(text('page')) || 1,
    size: Number(text('size')) || 20,
  }
}

function timeBounds({ date, statisticsType }: DashboardSearch) {
  if (!date) return {}
  const [start, end] = date.map((time) => Math.floor(time / 1000))
  if (statisticsType !== TAB_KEY.MONTH) return { start, end }
  return { start: getFirstDayOfMonthTimestamp(start), end: getLastDayOfMonthTimestamp(end) }
}

export function queryParams(search: DashboardSearch): DashboardQuery {
  const { includeDeleted, taskType } = search
  return {
    include_deleted: includeDeleted,
    task_type: taskType,
    ...(taskType === TASK_TYPE.SIMILARITY && { task_type: TASK_TYPE.GENERAL, container_type: taskType }),
    ...timeBounds(search),
    ...(isEdition('DARVOL') && { container_type: 'one_to_many_common' }),
  }
}

function grouping({ statisticsType, username, search_user, search_company }: DashboardSearch) {
  if (isByTime(statisticsType)) return { interval: statisticsType }
  if (statisticsType === TAB_KEY.BU) return { by_bu: true, search_bu: username }
  return isEdition('ORBEL') ? { by_user: true, search_user, search_company } : { by_user: true, search_user: username }
}

/** What asks for one page of the table. */
export function statisticsBody(search: DashboardSearch, order: ListOrder): object {
  return { ...queryParams(search), ...order, page: search.page, size: search.size, ...grouping(search) }
}
