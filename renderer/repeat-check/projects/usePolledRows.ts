import { onScopeDispose, shallowRef } from 'vue'
import { notification } from '@/base/notices/notification'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { polling } from '@/base/timing/polling'
import { failureMessage } from '@/session/errors/failureMessage'
import type { Paged } from '@/session/request/types'

const REFRESH_DELAY_MS = 5000

/** One page of a list, fetched again every few seconds while the server is at work on one of its rows. */
export function usePolledRows<Row>(fetchPage: () => Promise<Paged<Row>>, isBusy: (row: Row) => boolean) {
  const rows = shallowRef<readonly Row[]>([])
  const total = shallowRef(0)
  const isLoading = shallowRef(false)
  /** Why the last load brought no rows; empty when it did. */
  const failure = shallowRef('')
  const loads = new LoadCounter()

  function refresh() {
    return loads.load('page', fetchPage(), (page) => {
      rows.value = page.items
      total.value = page.total
      isLoading.value = false
      failure.value = ''
    })
  }

  /** Covers the table meanwhile. True when its rows are shown: it neither failed nor was overtaken. */
  async function load(): Promise<boolean> {
    isLoading.value = true
    try {
      return (await refresh()) !== undefined
    } catch (error) {
      isLoading.value = false
      failure.value = failureMessage(error)
      notification.error(failure.value)
      return false
    }
  }

  const catchUp = () => !isLoading.value && rows.value.some(isBusy) && refresh()
  onScopeDispose(polling(catchUp, REFRESH_DELAY_MS, { leading: false }))
  onScopeDispose(() => loads.reset())

  return { rows, total, isLoading, failure, load }
}
