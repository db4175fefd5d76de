import { onScopeDispose, ref, shallowRef } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { polling } from '@/base/timing/polling'
import { useLifetime } from '@/base/timing/useLifetime'
import { fetchUserWorkOrdersUnread, fetchWorkOrderById, replyWorkOrder, updateUserWorkOrdersReadStatus } from './api'
import type { ConversationEntry } from './ConversationEntry'
import { WORK_ORDER_STATUS } from './codes'
import { currentWorkOrderStatus, unreadCount } from './stores'

const REFRESH_MS = 3000

/** The messages of one work order, kept fresh while it is open. Answers that come after its view has gone are dropped. */
export function useThread(id: number) {
  const entries = shallowRef<ConversationEntry[]>([])
  /** The last load failed, so no messages doesn't mean that they are on their way. */
  const hasFailed = ref(false)
  const lifetime = useLifetime()
  const loads = new LoadCounter(lifetime)

  async function getWorkOrderInfo() {
    const isFirst = entries.value.length === 0
    try {
      const order = await loads.load('order', fetchWorkOrderById(id), (answer) => {
        entries.value = [{ content: answer.content, user: answer.user }, ...(answer.work_order_replies ?? [])]
        currentWorkOrderStatus.value = answer.status
        hasFailed.value = false
      })
      if (!order) return
      if (isFirst && order.status === WORK_ORDER_STATUS.PROCESSED) stop()
    } catch (failure) {
      hasFailed.value = true
      throw failure
    }
    await updateUserWorkOrdersReadStatus(id)
    unreadCount.value = (await fetchUserWorkOrdersUnread()).count
  }

  async function reply(content: string) {
    const before = entries.value.length
    const sent = await replyWorkOrder({ content, work_order_id: id })
    if (lifetime.aborted) return
    loads.reset()
    // a load that ended meanwhile may hold it already
    const isListed = entries.value.slice(before).some((entry) => entry.content === sent.content)
    if (!isListed) entries.value = [...entries.value, sent]
  }

  const stop = polling(getWorkOrderInfo, REFRESH_MS)
  onScopeDispose(stop)
  return { entries, hasFailed, reply }
}
