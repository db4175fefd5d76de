/*
 * Serves the billing calls: it lists a user's bills, makes bills for finished comparisons and
 * takes applications for invoices. Bills and invoices are kept apart, and `billsOf` joins them
 * anew for each call, so filters and checks see the current state. The calls that write need the
 * token that the first route hands out.
 */
import { setImmediate } from 'node:timers/promises'
import { type Request, type RequestHandler, type Response, Router } from 'express'
import { z } from 'zod'
import { BILL_STATUS, type InvoiceBill, type InvoiceRequest } from '@/widgets/invoices/records'
import { emailChecked, reachesMinimum, taxChecked } from '@/widgets/invoices/validation'
import { ApiError } from '../base/ApiError'
import { answer, refuse } from '../http/answer'
import { sessionOf } from '../http/requireUser'
import type { ServiceContext } from '../ServiceContext'
import { Kind, Status } from '../storage/StoredComparison'
import { digest, isSameSecret } from '../storage/secrets'

/** In yuan. */
const PRICE_OF_A_COMPARISON = 10
/**
 * The client gets this amount from the configs call, and an application is checked against the
 * same one.
 */
const MINIMUM = 10

const Filter = z.object({
  start_time: z.coerce.number().default(0),
  product: z.coerce.number().optional(),
  status: z.enum(['not_apply', 'applied']).optional(),
})
const Application = z.object({
  bills: z.array(z.number()).max(10_000),
  email: z.string(),
  tax: z.string().nullable(),
  title: z.string(),
  type: z.enum(['company', 'personal']),
})

/**
 * The token is computed from the session each time and stored nowhere, so it holds exactly as long
 * as the session stays the same.
 */
const tokenOf = (request: Request) => digest(`billing ${sessionOf(request)}`)

const requireToken: RequestHandler = (request, _response, next) => {
  if (!isSameSecret(request.get('X-CSRF-Token') ?? '', tokenOf(request))) throw new ApiError(403, 'CSRF Token 无效')
  next()
}

/** Why an application cannot be accepted, if so. `own` are the applicant's bills. */
function refusalOf({ bills, email, tax, title, type }: InvoiceRequest, own: InvoiceBill[]): string | undefined {
  // Picks from the applicant's own bills only. Another user's bill is missing here just like one
  // that does not exist, and the lengths then differ. So they do for a repeated id: [5, 5] picks
  // one bill for two ids.
  const chosen = own.filter(({ id }) => bills.includes(id))
  if (chosen.length !== bills.length) return '订单不存在'
  // An empty list passes this check and the one before; it is left to the minimum.
  if (chosen.some(({ invoice_id }) => invoice_id)) return '订单已申请过发票'
  if (!reachesMinimum(chosen, MINIMUM)) return `发票总金额须达到${MINIMUM}元`
  if (!title) return '请填写正确发票抬头'
  // Only a company needs a tax number; for a person it may be null.
  if (type === 'company' && !taxChecked(tax ?? '')) return '请填写正确公司税号'
  if (!emailChecked(email)) return '请填写正确邮箱信息'
}

/** The maker's billing service. It takes applications and issues nothing. */
export function billingCalls({ maker, comparisons }: ServiceContext) {
  /** The user's own bills, newest first. */
  function billsOf({ locals: { access } }: Response): InvoiceBill[] {
    // Maps each bill to its invoice: invoice 3 with bills [7, 8] gives 7 → 3 and 8 → 3. A bill
    // that is not in the map gets null below and counts as not applied for.
    const invoiceIds = new Map(
      maker.invoices.all().flatMap(({ id, bills }) => bills.map((bill) => [bill, id] as const)),
    )
    return access
      .own(maker.bills.all())
      .reverse()
      .map(({ id, product, amount, created_utc }) => ({
        id,
        product_bill_id: `B-${id}`,
        product,
        amount,
        created_utc,
        invoice_id: invoiceIds.get(id) ?? null,
        status: BILL_STATUS.OPEN,
      }))
  }

  return Router()
    .get('/quorlet/csrf_token', (request, response) => answer(response, { csrf_token: tokenOf(request) }))
    .get('/quorlet/configs', (_request, response) => answer(response, { minimum_invoice_amount: MINIMUM }))
    .get('/quorlet/bill', ({ query }, response) => {
      const { start_time, product, status } = Filter.parse(query)
      // The start time is inclusive and in seconds, like `created_utc`. Without a product or a
      // status, that filter lets everything through.
      const bills = billsOf(response)
        .filter((bill) => bill.created_utc >= start_time && (!product || bill.product === product))
        .filter((bill) => !status || Boolean(bill.invoice_id) === (status === 'applied'))
      answer(response, { bills })
    })
    .get('/quorlet/bill-source', (_request, response) =>
      answer(response, { products: [...new Set(billsOf(response).map(({ product }) => product))] }),
    )
    .post('/quorlet/bill', requireToken, async (_request, response) => {
      // Reads the bills afresh for each comparison. The loop below pauses, and a second call may
      // have billed the next one meanwhile; a list made at the start would then bill it twice.
      const isBilled = (id: number) => maker.bills.all().some(({ comparison }) => comparison === id)
      for (const { id, uid, type, status, places } of response.locals.access.own(comparisons.all())) {
        // a pair with `places` belongs to a repeat check
        if (type !== Kind.PAIR || places || status !== Status.DONE || isBilled(id)) continue
        // Nothing may be awaited between `isBilled` and this line, or two calls could both find
        // the comparison unbilled.
        maker.addBill({ uid, amount: PRICE_OF_A_COMPARISON, comparison: id })
        // there may be thousands, each with its own writes: in between, the calls of others get their turn
        await setImmediate()
      }
      answer(response)
    })
    .post('/quorlet/invoices', requireToken, ({ body }, response) => {
      const application = Application.parse(body)
      // The check and the write below run without a pause, so two applications for the same bill
      // cannot both pass.
      const reason = refusalOf(application, billsOf(response))
      if (reason) return refuse(response, reason)
      // `id` and `uid` come after the spread, so they are set here whatever the application holds.
      maker.invoices.create((id) => ({ ...application, id, uid: response.locals.access.account.id }))
      answer(response)
    })
}
