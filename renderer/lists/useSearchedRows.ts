import { computed, shallowReactive } from 'vue'
import type { Paged } from '@/session/request/types'
import { type Pager, readPager } from './Pager'
import { fillSearchParamsFromURL } from './search/fillSearchParamsFromURL'
import type { SearchParams } from './searchQuery'
import { usePagedRows } from './usePagedRows'
import { useSearchAddress } from './useSearchAddress'

/** A list whose search and page stand in the address. It loads at once. */
export function useSearchedRows<Params extends SearchParams & Pager, Row>(
  defaults: Params,
  fetchPage: (params: Params) => Promise<{ data: Paged<Row> }>,
) {
  const writeAddress = useSearchAddress()
  const searchParams = shallowReactive({ ...defaults })
  const { rows, total, isLoading, failure, ...page } = usePagedRows(async () => (await fetchPage(searchParams)).data)

  /** True when its rows are shown. */
  async function load(change: Partial<SearchParams> = {}): Promise<boolean> {
    return writeAddress({ ...Object.assign(searchParams, change) }) && page.load()
  }

  /** What `ListPager` takes. */
  const pager = computed(() => ({
    ...readPager(searchParams, defaults),
    total: total.value,
    onPageChange: (page: number) => load({ page }),
    onSizeChange: (size: number) => load({ page: 1, size }),
  }))

  fillSearchParamsFromURL(searchParams)
  load()

  return {
    searchParams,
    rows,
    isLoading,
    failure,
    pager,
    load,
    loadUncovered: () => page.load({ covered: false }),
    handleSearch: () => load({ page: 1 }),
  }
}
