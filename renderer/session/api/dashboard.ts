import { request } from '../request/request'
import type { ApiEnvelope, FileAnswer, Paged, Query } from '../request/types'

/** One line of the statistics table, by column. */
export type StatisticsRow = Record<string, number | string | null>

export function fetchNavList(params?: Query) {
  return request<ApiEnvelope<unknown[]>>({ url: '/dashboard', params })
}

export function fetchDashboardSummary(params?: Query) {
  return request<ApiEnvelope<Record<string, number | null>>>({ url: '/general-dashboard', params })
}

export function fetchDashboardStatistics(data: object, isExport: true): Promise<FileAnswer>
export function fetchDashboardStatistics(data: object, isExport?: false): Promise<ApiEnvelope<Paged<StatisticsRow>>>
export function fetchDashboardStatistics(data: object, isExport = false): Promise<unknown> {
  return request({ url: '/statistics', method: 'POST', data, responseType: isExport ? 'blob' : undefined })
}

export function fetchStatisticsCompanys(params?: Query) {
  return request<ApiEnvelope<{ company: string; users: string[] }[]>>({ url: '/statistics/company', params })
}
