import { onScopeDispose } from 'vue'
import { t } from '@/base/i18n'
import { polling } from '@/base/timing/polling'
import { useLifetime } from '@/base/timing/useLifetime'
import { usePagedRows } from '@/lists/usePagedRows'
import {
  getCompareQueuingList,
  type PriorityEntry,
  type QueuedCompare,
  updateComparePriority,
} from '@/session/api/compareQueue'
import { reportOutcome } from '@/session/errors/reportOutcome'

const REFRESH_DELAY_MS = 5000

/** A task or a repeat check has one name, which both name columns show. */
function withNames(item: QueuedCompare): QueuedCompare {
  if (item.cmp_type === 'normal' || item.cmp_type === 'folder') return item
  const name = item.cmp_type === 'task' ? `${item.project_name}_${item.run_name}` : item.name
  return { ...item, name1: name, name2: name }
}

const formateUpdateData = (items: readonly QueuedCompare[]): PriorityEntry[] =>
  items.map(({ id, cmp_type }) => ({ id, type: cmp_type }))

/** The whole queue is one page. */
async function fetchQueue() {
  const { data } = await getCompareQueuingList()
  return { items: data.map(withNames), total: data.length }
}

/** The server's queue, refreshed every few seconds but while a row is being moved. */
export function useCompareQueue() {
  const { rows: compareList, isLoading: loading, failure, load, refresh, dropLoads } = usePagedRows(fetchQueue)
  const lifetime = useLifetime()
  let closePolling: (() => void) | undefined

  /** An answer that is under way is dropped too: it would put a moved row back. */
  function stopRefresh() {
    closePolling?.()
    dropLoads()
  }

  /** A failure is told once: the refreshes go on, and would tell it again every few seconds. */
  const fetchCompareList = () => (failure.value ? refresh() : load({ covered: false }))

  async function getCompareList() {
    if (lifetime.aborted) return
    stopRefresh()
    if (await load()) closePolling = polling(fetchCompareList, REFRESH_DELAY_MS, { leading: false })
  }

  /** Puts a row at a place of the whole queue. It is named by its id, since a refresh may have shifted the rows. */
  async function moveCompare(id: number, to: number) {
    const before = compareList.value
    const row = before.find((item) => item.id === id)
    if (!row) return getCompareList()
    stopRefresh()
    loading.value = true
    compareList.value = before.filter((item) => item !== row).toSpliced(to, 0, row)
    const isMoved = await reportOutcome(updateComparePriority(formateUpdateData(compareList.value)), t('调整成功'))
    if (isMoved) return getCompareList()
    compareList.value = before
    loading.value = false
  }

  onScopeDispose(stopRefresh)
  getCompareList()

  return { compareList, loading, failure, stopRefresh, moveCompare }
}
