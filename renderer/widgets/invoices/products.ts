import { env } from '@/base/env'
import logo from '@/static/loading/tavrelle-logo.png'

export const PRODUCT_TYPE = { TAVRELLE_PERSONAL: 3, TAVRELLE_ORBEL: 8 } as const

/** The products that can stand on a bill. */
export const PRODUCT_TYPE_ARRAY = [
  { value: PRODUCT_TYPE.TAVRELLE_PERSONAL, text: 'Tavrelle 个人版', logo },
  { value: PRODUCT_TYPE.TAVRELLE_ORBEL, text: 'Tavrelle 企业版', logo },
]

export const PRODUCT_TYPE_MAP = new Map<number, string>(PRODUCT_TYPE_ARRAY.map(({ value, text }) => [value, text]))

export const productName = (code: number) => PRODUCT_TYPE_MAP.get(code) ?? String(code)

/** The logo of the product of this name; the empty text for none. */
export const getSrc = (name: string) => PRODUCT_TYPE_ARRAY.find(({ text }) => text === name)?.logo ?? ''

/** The maker's mailbox for special invoices; the empty text in a build that names none. */
export const INVOICE_EMAIL = () => env('APP_INVOICE_EMAIL') ?? ''
