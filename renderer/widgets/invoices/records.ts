/** What the billing service sends and takes. Amounts are yuan, times seconds since 1970. */

export const BILL_STATUS = { OPEN: 1, ISSUED: 2 } as const

export interface InvoiceBill {
  id: number
  /** The order number. */
  product_bill_id: string
  product: number
  amount: number
  created_utc: number
  /** Set once an application covers the bill. */
  invoice_id: number | null
  status: number
}

export interface BillQuery {
  /** 0 for all. */
  start_time: number
  product?: number
  status?: 'not_apply' | 'applied'
}

export interface BillingConfigs {
  minimum_invoice_amount?: number
}

export interface InvoiceRequest {
  bills: number[]
  email: string
  /** Null for a person. */
  tax: string | null
  title: string
  type: 'company' | 'personal'
}
