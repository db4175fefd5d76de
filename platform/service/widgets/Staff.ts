import { ROLE, WORK_ORDER_STATUS, WORK_ORDER_TYPE } from '@/widgets/customer-service/codes'
import type { AnnouncementRecord } from '@/widgets/customer-service/records'
import { nowInSeconds } from '../storage/StoredComparison'
import type { MakerRecords, NewBill, StoredOrder } from './MakerRecords'

const FIRST_ANSWER = '您好，这里是本地服务的自动回复：您的反馈只保存在本机，不会发送给任何人。'

/** Plays the maker's people: what they would do at their side of the CRM and billing services. */
export class Staff {
  readonly #timers = new Set<NodeJS.Timeout>()

  /** `delay` is how long a new feedback waits for its answer, in milliseconds. */
  constructor(
    private readonly records: MakerRecords,
    private readonly delay: number,
    private readonly log: (line: string) => void,
  ) {}

  /** Answers a work order. `content` is HTML. */
  reply(orderId: number, content: string): void {
    const order = this.records.orders.find(orderId)
    if (!order) throw new Error(`There is no work order ${orderId}`)
    const status = order.status === WORK_ORDER_STATUS.PENDING ? WORK_ORDER_STATUS.PROCESSING : order.status
    this.records.addReply(order, { content, user: { role: ROLE.STAFF }, is_read: false }, status)
  }

  /** Announces something to every user of every edition. `content` is markdown. */
  announce(text: Pick<AnnouncementRecord, 'title' | 'content'> & Partial<Omit<AnnouncementRecord, 'id'>>) {
    const defaults = { announcement_type: '通知', start_time: nowInSeconds(), is_expired: false }
    return this.records.announcements.create((id) => ({ id, strapi_id: id, ...defaults, ...text }))
  }

  addBill(bill: NewBill) {
    return this.records.addBill(bill)
  }

  /** Answers a feedback after the delay, unless somebody has by then. */
  takeUp(order: StoredOrder): void {
    const isWaiting = () => order.order_type === WORK_ORDER_TYPE.FEEDBACK && order.status === WORK_ORDER_STATUS.PENDING
    if (!isWaiting()) return
    const timer = setTimeout(() => {
      this.#timers.delete(timer)
      try {
        if (isWaiting()) this.reply(order.id, FIRST_ANSWER)
      } catch (error) {
        this.log(`Work order ${order.id} could not be answered: ${error}`)
      }
    }, this.delay)
    this.#timers.add(timer)
  }

  /** Takes up what the last run left unanswered. */
  start(): void {
    for (const order of this.records.orders.all()) this.takeUp(order)
  }

  stop(): void {
    for (const timer of this.#timers) clearTimeout(timer)
    this.#timers.clear()
  }
}
