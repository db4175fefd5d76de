/** What the CRM service sends. Times are seconds since 1970; a message's `content` is stored HTML (see `html.ts`). */

export interface CrmUser {
  id: number | string
}

export interface WorkOrderReply {
  content: string
  user: { role: number }
  is_read?: boolean
}

export interface WorkOrder {
  id: number
  created_at: number
  status: number
  /** In a request for human service: the address of a QR code. */
  content: string
  user: { role: number }
  source: number
  order_type: number
  work_order_replies?: WorkOrderReply[]
}

export interface HelpDocCategory {
  /** "一、合同比对" */
  category: string
}

export interface AnnouncementRecord {
  id: number
  /** Its id in the maker's content server, by which pop-ups are remembered. */
  strapi_id: number | string
  title: string
  announcement_type: string
  start_time: number
  is_expired?: boolean
  /** Markdown. Not in lists. */
  content?: string
}

/** Whether an order has a result that the user has not read. */
export function getRowIsShowReadPoint({ work_order_replies }: Partial<WorkOrder>): boolean {
  return work_order_replies?.some(({ is_read }) => is_read === false) ?? false
}
