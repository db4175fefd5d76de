import { pickBy } from 'lodash-es'
import { onScopeDispose, reactive, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { notification } from '@/base/notices/notification'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { polling } from '@/base/timing/polling'
import { getTasks, type TaskGroup } from '@/session/api/tasks'
import { failureMessage } from '@/session/errors/failureMessage'
import { fillSearchParamsFromURL } from '../search'
import { updateSearchParams } from '../searchQuery'
import type { ListOrder } from '../table/ListColumn'

const REFRESH_DELAY_MS = 30_000

export type TaskGroupRow = TaskGroup & { id: string }

/** One page of projects with their tasks, fetched again every half minute. */
export function useTaskGroups() {
  const router = useRouter()
  const searchParams = reactive({ project_name: '', page: 1, size: 20 })
  const orderBy = shallowRef<ListOrder>({})
  const projects = shallowRef<TaskGroupRow[]>([])
  const total = shallowRef(0)
  const isLoading = shallowRef(true)
  /** Why the last load brought no rows; empty when it did. */
  const failure = shallowRef('')
  const loads = new LoadCounter()

  async function load() {
    updateSearchParams({ ...searchParams }, router)
    try {
      await loads.load('groups', getTasks({ ...pickBy(searchParams), ...orderBy.value }), ({ data }) => {
        projects.value = data.items.map((group) => ({ ...group, id: String(group.task_ids) }))
        total.value = data.total
        isLoading.value = false
        failure.value = ''
      })
    } catch (error) {
      isLoading.value = false
      failure.value = failureMessage(error)
      notification.error(failure.value)
    }
  }

  function search(change: Partial<typeof searchParams>) {
    Object.assign(searchParams, change)
    isLoading.value = true
    load()
  }

  function sort(order: ListOrder) {
    orderBy.value = order
    search({})
  }

  fillSearchParamsFromURL(searchParams)
  onScopeDispose(polling(load, REFRESH_DELAY_MS))
  onScopeDispose(() => loads.reset())

  return { searchParams, orderBy, projects, total, isLoading, failure, search, sort }
}
