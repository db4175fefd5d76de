import { pickBy } from 'lodash-es'
import { onScopeDispose, shallowRef } from 'vue'
import { polling } from '@/base/timing/polling'
import { getTasks, type TaskGroup } from '@/session/api/tasks'
import type { ListOrder } from '../table/ListColumn'
import { useSearchedRows } from '../useSearchedRows'

const REFRESH_DELAY_MS = 30_000

export type TaskGroupRow = TaskGroup & { id: string }

/** One page of projects with their tasks, fetched again every half minute. */
export function useTaskGroups() {
  const orderBy = shallowRef<ListOrder>({})
  const { loadUncovered, ...list } = useSearchedRows({ project_name: '', page: 1, size: 20 }, async (searchParams) => {
    const { data } = await getTasks({ ...pickBy(searchParams), ...orderBy.value })
    const items = data.items.map((group): TaskGroupRow => ({ ...group, id: String(group.task_ids) }))
    return { data: { ...data, items } }
  })

  function sort(order: ListOrder) {
    orderBy.value = order
    list.load()
  }

  onScopeDispose(polling(loadUncovered, REFRESH_DELAY_MS, { leading: false }))

  return { ...list, orderBy, sort }
}
