import { onScopeDispose } from 'vue'
import { polling } from '@/base/timing/polling'
import { usePagedRows } from '@/lists/usePagedRows'
import type { Paged } from '@/session/request/types'

const REFRESH_DELAY_MS = 5000

/** One page of a list, fetched again every few seconds while the server is at work on one of its rows. */
export function usePolledRows<Row>(
  selection: object,
  fetchPage: () => Promise<Paged<Row>>,
  isBusy: (row: Row) => boolean,
) {
  const { refresh, ...page } = usePagedRows(fetchPage, { selection })
  const catchUp = () => !page.isLoading.value && page.rows.value.some(isBusy) && refresh()
  onScopeDispose(polling(catchUp, REFRESH_DELAY_MS, { leading: false }))
  return page
}
