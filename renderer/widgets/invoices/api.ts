import type { ApiEnvelope } from '@/session/request/types'
import { http } from './http'
import type { BillingConfigs, BillQuery, InvoiceBill, InvoiceRequest } from './records'

export const getConfigs = () => http().get<ApiEnvelope<BillingConfigs>>('/quorlet/configs')

export const getBillList = (params: BillQuery) =>
  http().get<ApiEnvelope<{ bills: InvoiceBill[] }>>('/quorlet/bill', { params })

export const getBillSource = () => http().get<ApiEnvelope<{ products: number[] }>>('/quorlet/bill-source')

export const syncBills = () => http().post('/quorlet/bill')

export const applyInvoices = (request: InvoiceRequest) => http().post('/quorlet/invoices', request)
