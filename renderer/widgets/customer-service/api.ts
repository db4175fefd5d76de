import { path } from '@/session/request/path'
import type { Id, Paged } from '@/session/request/types'
import { getApiFullPrefix, http } from './http'
import type { AnnouncementRecord, CrmUser, HelpDocCategory, WorkOrder, WorkOrderReply } from './records'

/** `page` counts from 1. */
export interface PageQuery {
  page: number
  size: number
}

interface AnnouncementQuery extends Partial<PageQuery> {
  source: number
  is_enabled: boolean
  /** Only what was published by then. */
  start_time?: number
}

export const fetchUserInfo = () => http().get<CrmUser>('/user/me')

export const fetchUserWorkOrders = (params: PageQuery) => http().get<Paged<WorkOrder>>('/user/work-orders', { params })

export const fetchUserWorkOrdersUnread = () => http().get<{ count: number }>('/user/work-orders/unread-count')

export const createWorkOrders = (data: Pick<WorkOrder, 'content' | 'source' | 'order_type'>) =>
  http().post<WorkOrder>('/work-orders', data)

export const fetchWorkOrderById = (id: Id) => http().get<WorkOrder>(path`/work-orders/${id}`)

export const updateWorkOrderById = (id: Id, data: Pick<WorkOrder, 'status'>) =>
  http().put(path`/work-orders/${id}`, data)

export const updateUserWorkOrdersReadStatus = (id: Id) => http().put(path`/work-orders/${id}/read`)

export const replyWorkOrder = (data: { content: string; work_order_id: Id }) =>
  http().post<WorkOrderReply>('/work-order-replies', data)

/** What the largest picture, of 10 MB, needs on a line of half a megabit per second. */
const UPLOAD_TIMEOUT_MS = 180_000

/** The picture stands in the form's field "file". */
export const uploadImage = (form: FormData) =>
  http().post<{ name: string }>('/image', form, { timeout: UPLOAD_TIMEOUT_MS })

/** The address of an uploaded picture. Asks nobody. */
export const fetchImageUrl = (name: string, prefix = getApiFullPrefix()) =>
  `${prefix}/api/v1/image?object_name=${encodeURIComponent(name)}`

export const fetchHelpDoc = (params: { source: number }) => http().get<HelpDocCategory[]>('/help-doc', { params })

export const fetchAnnouncementsList = (params: AnnouncementQuery) =>
  http().get<Paged<AnnouncementRecord>>('/announcements', { params })

export const fetchAnnouncementsById = (id: Id) => http().get<AnnouncementRecord>(path`/announcements/${id}`)
