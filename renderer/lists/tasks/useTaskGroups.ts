import { pickBy } from 'lodash-es'
import { onScopeDispose, reactive, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { polling } from '@/base/timing/polling'
import { getTasks, type TaskGroup } from '@/session/api/tasks'
import { fillSearchParamsFromURL } from '../search'
import { updateSearchParams } from '../searchQuery'
import type { ListOrder } from '../table/ListColumn'
import { usePagedRows } from '../usePagedRows'

const REFRESH_DELAY_MS = 30_000

export type TaskGroupRow = TaskGroup & { id: string }

/** One page of projects with their tasks, fetched again every half minute. */
export function useTaskGroups() {
  const router = useRouter()
  const searchParams = reactive({ project_name: '', page: 1, size: 20 })
  const orderBy = shallowRef<ListOrder>({})
  const { rows, total, isLoading, failure, load } = usePagedRows<TaskGroupRow>(async () => {
    updateSearchParams({ ...searchParams }, router)
    const { data } = await getTasks({ ...pickBy(searchParams), ...orderBy.value })
    return { ...data, items: data.items.map((group) => ({ ...group, id: String(group.task_ids) })) }
  })

  function search(change: Partial<typeof searchParams>) {
    Object.assign(searchParams, change)
    load()
  }

  function sort(order: ListOrder) {
    orderBy.value = order
    load()
  }

  fillSearchParamsFromURL(searchParams)
  load()
  onScopeDispose(polling(() => load({ covered: false }), REFRESH_DELAY_MS, { leading: false }))

  return { searchParams, orderBy, projects: rows, total, isLoading, failure, search, sort }
}
