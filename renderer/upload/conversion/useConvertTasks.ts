import { onScopeDispose, reactive, shallowRef } from 'vue'
import { EventBus } from '@/base/EventBus'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { useLifetime } from '@/base/timing/useLifetime'
import { getConvertTasks } from '@/session/api/conversion'
import { showFailure } from '@/session/errors/showFailure'
import { CONVERT_STATUS, CONVERT_TYPE, type ConvertTask } from '@/session/protocol/ConvertTask'

const REFRESH_DELAY_MS = 10_000

/** The codes that the list is limited to; none means all. */
export type TaskFilter = Record<'status' | 'type', string[]>

export type ConvertTasks = ReturnType<typeof useConvertTasks>

/** One page of the user's conversions, fetched again for as long as one of them is running. */
export function useConvertTasks() {
  const tasks = shallowRef<ConvertTask[]>([])
  const taskPager = reactive({ total: 0, page: 1, size: 10 })
  const taskFilter = reactive<TaskFilter>({
    status: Object.values(CONVERT_STATUS).map(String),
    type: Object.values(CONVERT_TYPE),
  })
  /** Why the last fetch brought no tasks; empty when it did. */
  const failure = shallowRef('')
  /** Only until the first answer: later fetches leave the rows in sight. */
  const isLoading = shallowRef(true)
  const loads = new LoadCounter(useLifetime())
  let timer: ReturnType<typeof setTimeout> | undefined

  async function fetchTasks() {
    clearTimeout(timer)
    const answer = getConvertTasks({
      page: taskPager.page,
      size: taskPager.size,
      order_by: 'created_utc',
      desc: true,
      status_list: taskFilter.status.join() || undefined,
      type_list: taskFilter.type.join() || undefined,
    })
    try {
      await loads.load('tasks', answer, ({ data: { page, size, total, items } }) => {
        Object.assign(taskPager, { page, size, total })
        tasks.value = items
        failure.value = ''
        isLoading.value = false
        const isConverting = items.some(({ status }) => status === CONVERT_STATUS.CONVERTING)
        if (isConverting) timer = setTimeout(fetchTasks, REFRESH_DELAY_MS)
      })
    } catch (error) {
      failure.value = showFailure(error)
      isLoading.value = false
    }
  }

  function turnTo(change: { page?: number; size?: number }) {
    Object.assign(taskPager, change)
    fetchTasks()
  }

  function filterBy(change: Partial<TaskFilter>) {
    Object.assign(taskFilter, change)
    turnTo({ page: 1 })
  }

  onScopeDispose(() => clearTimeout(timer))
  onScopeDispose(EventBus.on('conversion-begun', fetchTasks))
  fetchTasks()

  return reactive({ tasks, isLoading, failure, taskPager, taskFilter, fetchTasks, turnTo, filterBy })
}
