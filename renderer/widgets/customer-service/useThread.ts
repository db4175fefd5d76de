import { onScopeDispose, shallowRef } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { polling } from '@/base/timing/polling'
import { useLifetime } from '@/base/timing/useLifetime'
import { fetchUserWorkOrdersUnread, fetchWorkOrderById, replyWorkOrder, updateUserWorkOrdersReadStatus } from './api'
import type { ConversationEntry } from './ConversationEntry'
import { WORK_ORDER_STATUS } from './codes'
import { currentWorkOrderStatus, feedbackText, unreadCount } from './stores'

const REFRESH_MS = 3000

/** The messages of one work order, kept fresh while it is open. Answers that come after its view has gone are dropped. */
export function useThread(id: number) {
  const entries = shallowRef<ConversationEntry[]>([])
  const lifetime = useLifetime()
  const loads = new LoadCounter(lifetime)

  async function getWorkOrderInfo() {
    const isFirst = entries.value.length === 0
    const order = await loads.load('order', fetchWorkOrderById(id), ({ content, user, status, work_order_replies }) => {
      entries.value = [{ content, user }, ...(work_order_replies ?? [])]
      currentWorkOrderStatus.value = status
    })
    if (!order) return
    if (isFirst && order.status === WORK_ORDER_STATUS.PROCESSED) stop()
    await updateUserWorkOrdersReadStatus(id)
    unreadCount.value = (await fetchUserWorkOrdersUnread()).count
  }

  async function reply(content: string) {
    // a load that ends meanwhile may hold the reply already
    const before = entries.value
    const sent = await replyWorkOrder({ content, work_order_id: id })
    if (lifetime.aborted) return
    loads.reset()
    entries.value = [...before, sent]
    feedbackText.value = ''
  }

  const stop = polling(getWorkOrderInfo, REFRESH_MS)
  onScopeDispose(stop)
  return { entries, reply }
}
