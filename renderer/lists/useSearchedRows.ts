import { computed, onScopeDispose, shallowReactive } from 'vue'
import { useRouter } from 'vue-router'
import type { Paged } from '@/session/request/types'
import { fillSearchParamsFromURL } from './search/fillSearchParamsFromURL'
import { type SearchParams, updateSearchParams } from './searchQuery'
import { usePagedRows } from './usePagedRows'

/** A list whose search and page stand in the address. It loads at once. */
export function useSearchedRows<Params extends SearchParams & { page: number; size: number }, Row>(
  defaults: Params,
  fetchPage: (params: Params) => Promise<{ data: Paged<Row> }>,
) {
  const router = useRouter()
  const searchParams = shallowReactive({ ...defaults })
  const { rows, total, isLoading, failure, ...page } = usePagedRows(async () => (await fetchPage(searchParams)).data)
  let isShown = true

  /** True when its rows are shown. An action that ends after the user has left must not write into another page's address. */
  async function load(change: Partial<SearchParams> = {}): Promise<boolean> {
    if (!isShown) return false
    updateSearchParams({ ...Object.assign(searchParams, change) }, router)
    return page.load()
  }

  /** What `ListPager` takes. */
  const pager = computed(() => ({
    // the address may hold anything
    page: Number(searchParams.page) || defaults.page,
    size: Number(searchParams.size) || defaults.size,
    total: total.value,
    onPageChange: (page: number) => load({ page }),
    onSizeChange: (size: number) => load({ page: 1, size }),
  }))

  onScopeDispose(() => {
    isShown = false
  })
  fillSearchParamsFromURL(searchParams)
  load()

  return { searchParams, rows, isLoading, failure, pager, load, handleSearch: () => load({ page: 1 }) }
}
