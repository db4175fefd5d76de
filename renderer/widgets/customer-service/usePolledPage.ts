import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { LoadCounter } from '@/base/timing/LoadCounter'
import { polling } from '@/base/timing/polling'
import { useLifetime } from '@/base/timing/useLifetime'
import type { Paged } from '@/session/request/types'
import type { PageQuery } from './api'

export const PAGE_SIZE = 10
const REFRESH_MS = 10_000

/** One page of a list, kept fresh for as long as its view lives. A failed load leaves what is shown. */
export function usePolledPage<Row>(fetchPage: (query: PageQuery) => Promise<Paged<Row>>, firstPage = 1) {
  const page = ref(firstPage)
  const rows = shallowRef<Row[]>([])
  const total = ref(0)
  /** Only for the first load and a change of page: refreshing is silent. */
  const loading = ref(true)
  /** The last load failed, so no rows does not mean that there are none. */
  const hasFailed = ref(false)
  const loads = new LoadCounter(useLifetime())

  async function load() {
    try {
      const shown = await loads.load('page', fetchPage({ page: page.value, size: PAGE_SIZE }), (answer) => {
        rows.value = [...answer.items]
        total.value = answer.total
        hasFailed.value = false
      })
      if (!shown) return
    } catch (failure) {
      console.error(failure)
      hasFailed.value = true
    }
    loading.value = false
  }

  watch(page, () => {
    loading.value = true
    load()
  })
  onScopeDispose(polling(load, REFRESH_MS))
  return { page, rows, total, loading, hasFailed }
}
