import { onScopeDispose, shallowRef } from 'vue'
import { t } from '@/base/i18n'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { polling } from '@/base/timing/polling'
import {
  getCompareQueuingList,
  type PriorityEntry,
  type QueuedCompare,
  updateComparePriority,
} from '@/session/api/compareQueue'
import { reportOutcome } from '@/session/errors/reportOutcome'
import { showFailure } from '@/session/errors/showFailure'

const REFRESH_DELAY_MS = 5000

/** A task or a repeat check has one name, which both name columns show. */
function withNames(item: QueuedCompare): QueuedCompare {
  if (item.cmp_type === 'normal' || item.cmp_type === 'folder') return item
  const name = item.cmp_type === 'task' ? `${item.project_name}_${item.run_name}` : item.name
  return { ...item, name1: name, name2: name }
}

const formateUpdateData = (items: readonly QueuedCompare[]): PriorityEntry[] =>
  items.map(({ id, cmp_type }) => ({ id, type: cmp_type }))

/** The server's queue, refreshed every few seconds until something fails or a row is being moved. */
export function useCompareQueue() {
  const compareList = shallowRef<readonly QueuedCompare[]>([])
  const loading = shallowRef(false)
  /** Why the last fetch brought no rows; empty when it did. */
  const failure = shallowRef('')
  const loads = new LoadCounter()
  let closePolling: (() => void) | undefined
  let isShown = true

  /** An answer that is under way is dropped too: it would put a moved row back. */
  function stopRefresh() {
    closePolling?.()
    loads.reset()
  }

  /** True when its rows are shown. */
  async function fetchCompareList(): Promise<boolean> {
    try {
      const answer = await loads.load('queue', getCompareQueuingList(), ({ data }) => {
        compareList.value = data.map(withNames)
        failure.value = ''
        loading.value = false
      })
      return answer !== undefined
    } catch (error) {
      stopRefresh()
      loading.value = false
      failure.value = showFailure(error)
      return false
    }
  }

  async function getCompareList() {
    if (!isShown) return
    stopRefresh()
    loading.value = true
    if (await fetchCompareList()) closePolling = polling(fetchCompareList, REFRESH_DELAY_MS, { leading: false })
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

  onScopeDispose(() => {
    isShown = false
    stopRefresh()
  })
  getCompareList()

  return { compareList, loading, failure, stopRefresh, moveCompare }
}
