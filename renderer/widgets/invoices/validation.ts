import type { InvoiceBill } from './records'

export const taxChecked = (value: string) => /^([A-Z\d]{15}|[A-Z\d]{17,18}|[A-Z\d]{20})$/.test(value)

/** Whether the text holds an address, anywhere. */
export const emailChecked = (value: string) => /\w@\w+(-\w+)*\.\w/.test(value)

const toCents = (yuan: number) => Math.round((Number(yuan) || 0) * 100)

/** Counted in cents: as yuan, 0.1 and 0.7 fall short of 0.8. No bill is never enough. */
export function reachesMinimum(bills: readonly Pick<InvoiceBill, 'amount'>[], minimum = 0): boolean {
  return bills.length > 0 && bills.reduce((sum, { amount }) => sum + toCents(amount), 0) >= toCents(minimum)
}
