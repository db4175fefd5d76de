export const WORK_ORDER_STATUS = { PENDING: 1, PROCESSING: 2, PROCESSED: 3 } as const

export const WORK_ORDER_STATUS_MAP: Partial<Record<number, string>> = {
  [WORK_ORDER_STATUS.PENDING]: '待处理',
  [WORK_ORDER_STATUS.PROCESSING]: '处理中',
  [WORK_ORDER_STATUS.PROCESSED]: '已处理',
}

export const WORK_ORDER_TYPE = { FEEDBACK: 1, HUMANSERVICE: 2 } as const

/** Who wrote a message: the customer or the maker's staff. Not the roles of the comparison server. */
export const ROLE = { NORMAL: 1, STAFF: 2 } as const
