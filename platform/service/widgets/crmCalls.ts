/*
 * Answers the customer-service routes from the maker's stored orders, images and announcements.
 * The order routes read the account from `response.locals.access`, so a session check has to run
 * before this router. Reading, ending or answering an order goes through `orderOf`, which searches
 * the caller's own feedback, so another user's order gives the same 404 as an unknown id. A new
 * order is stored first and then handed to `staff`.
 */
import { type Request, type Response, Router } from 'express'
import { z } from 'zod'
import { ROLE, WORK_ORDER_STATUS, WORK_ORDER_TYPE } from '@/widgets/customer-service/codes'
import { getRowIsShowReadPoint } from '@/widgets/customer-service/records'
import { ApiError } from '../base/ApiError'
import { answerBare } from '../http/answer'
import { Paging, pageOf } from '../lists/pageOf'
import type { ServiceContext } from '../ServiceContext'
import { nowInSeconds } from '../storage/StoredComparison'

const HELP_CATEGORIES = ['一、快速入门', '二、合同比对', '三、常见问题'].map((category) => ({ category }))

/**
 * `content` may be empty here, because a request for human service sends no text. The handler
 * refuses an empty feedback once it knows the type.
 */
const NewOrder = z.object({ content: z.string(), source: z.number(), order_type: z.enum(WORK_ORDER_TYPE) })
const NewReply = z.object({ content: z.string().min(1), work_order_id: z.coerce.number() })
/**
 * Ending an order is the one change that a body can ask for. Zod drops keys the schema doesn't
 * name, so a body can't overwrite other fields of the order.
 */
const Ending = z.object({ status: z.literal(WORK_ORDER_STATUS.PROCESSED) })

/** The maker's customer service. Its answers have no envelope. */
export function crmCalls({ maker, staff }: ServiceContext) {
  /** The user's own feedback, newest first, without the requests for human service. */
  const feedbackOf = ({ locals }: Response) =>
    locals.access
      .own(maker.orders.all())
      .filter(({ order_type }) => order_type === WORK_ORDER_TYPE.FEEDBACK)
      .reverse()

  // An id that is no number becomes NaN, which equals nothing, and so ends in the 404 too.
  function orderOf(response: Response, id: number | string) {
    const order = feedbackOf(response).find((other) => other.id === Number(id))
    if (!order) throw new ApiError(404, '工单不存在')
    return order
  }

  async function makeQrCode({ protocol, host, baseUrl }: Request) {
    const { toBuffer } = await import('qrcode')
    const name = maker.addImage(await toBuffer('Tavrelle 本地服务：这里没有人工客服', { width: 280, margin: 1 }), 'png')
    // `baseUrl` is the path this router is mounted under, so the link leads to the `/image` route
    // beside it.
    return `${protocol}://${host}${baseUrl}/image?object_name=${name}`
  }

  return Router()
    .get('/sign-on', (_request, response) => answerBare(response, {}))
    .get('/user/me', (_request, response) => answerBare(response, { id: response.locals.access.account.id }))
    .get('/user/work-orders', ({ query }, response) =>
      answerBare(response, pageOf(feedbackOf(response), Paging.parse(query))),
    )
    .get('/user/work-orders/unread-count', (_request, response) =>
      answerBare(response, { count: feedbackOf(response).filter(getRowIsShowReadPoint).length }),
    )
    .post('/work-orders', async (request, response) => {
      const given = NewOrder.parse(request.body)
      // For human service the link to a QR picture replaces whatever text was sent. The check for
      // emptiness comes after this, so it concerns feedback alone.
      const content = given.order_type === WORK_ORDER_TYPE.HUMANSERVICE ? await makeQrCode(request) : given.content
      if (!content) throw new ApiError(400, '反馈内容不能为空')
      const order = maker.orders.create((id) => ({
        ...given,
        id,
        content,
        uid: response.locals.access.account.id,
        created_at: nowInSeconds(),
        status: WORK_ORDER_STATUS.PENDING,
        user: { role: ROLE.NORMAL },
        work_order_replies: [],
      }))
      staff.takeUp(order)
      answerBare(response, order)
    })
    .get('/work-orders/:id', ({ params }, response) => answerBare(response, orderOf(response, params.id)))
    .put('/work-orders/:id', ({ params, body }, response) => {
      // The order is looked up before the body is parsed, so a foreign id gives 404 whatever the
      // body holds.
      maker.orders.update(orderOf(response, params.id), Ending.parse(body))
      answerBare(response, {})
    })
    .put('/work-orders/:id/read', ({ params }, response) => {
      const order = orderOf(response, params.id)
      const work_order_replies = order.work_order_replies.map((reply) => ({ ...reply, is_read: true }))
      // The replies were copied with `is_read` set. They are written back only if the order still
      // shows its unread point.
      if (getRowIsShowReadPoint(order)) maker.orders.update(order, { work_order_replies })
      answerBare(response, {})
    })
    .post('/work-order-replies', ({ body }, response) => {
      const { content, work_order_id } = NewReply.parse(body)
      const order = orderOf(response, work_order_id)
      if (order.status === WORK_ORDER_STATUS.PROCESSED) throw new ApiError(409, '工单已结束')
      answerBare(response, maker.addReply(order, { content, user: { role: ROLE.NORMAL }, is_read: true }))
    })
    .get('/help-doc', (_request, response) => answerBare(response, HELP_CATEGORIES))
    .get('/announcements', ({ query }, response) => {
      const published = maker.announcements.all().filter(({ start_time }) => start_time <= nowInSeconds())
      // `filter` made a new array, so sorting leaves the stored list in its order. Equal start
      // times fall back to the higher id: of ids 4 and 7, 7 comes first.
      published.sort((a, b) => b.start_time - a.start_time || b.id - a.id)
      const listed = published.map(({ content: _, ...row }) => row)
      // The size 0 holds only when the parsed query has no `size` of its own, since the later
      // spread wins.
      answerBare(response, pageOf(listed, { size: 0, ...Paging.parse(query) }))
    })
    .get('/announcements/:id', ({ params }, response) => {
      const announcement = maker.announcements.find(params.id)
      if (!announcement) throw new ApiError(404, '公告不存在')
      answerBare(response, announcement)
    })
}
