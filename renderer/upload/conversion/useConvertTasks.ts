import { onScopeDispose, reactive, shallowRef } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { CONVERT_STATUS, CONVERT_TYPE, type ConvertTask, getConvertTasks } from '@/session/api/conversion'
import { showFailure } from '@/session/errors/showFailure'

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
  const loads = new LoadCounter()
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
        const isConverting = items.some(({ status }) => status === CONVERT_STATUS.CONVERTING)
        if (isConverting && !isDisposed) timer = setTimeout(fetchTasks, REFRESH_DELAY_MS)
      })
    } catch (failure) {
      showFailure(failure)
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

  // an upload that ends later still asks for the list
  let isDisposed = false
  onScopeDispose(() => {
    isDisposed = true
    loads.reset()
    clearTimeout(timer)
  })
  fetchTasks()

  return reactive({ tasks, taskPager, taskFilter, fetchTasks, turnTo, filterBy })
}
