import { omit, pick } from 'lodash-es'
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
  const searchParams = shallowReactive({ ...defaults })
  fillSearchParamsFromURL(searchParams)
  const loadWithAddress = useSearchAddress(() => ({ ...searchParams }))
  /** What the search form holds. Apart from the search itself: a reload or another page must not look for half a word. */
  const typedSearch = shallowReactive(omit(searchParams, 'page', 'size'))
  const { rows, total, isLoading, failure, ...page } = usePagedRows(async () => (await fetchPage(searchParams)).data, {
    selection: searchParams,
  })

  /** True when its rows are shown. */
  async function load(change: Partial<SearchParams> = {}): Promise<boolean> {
    Object.assign(typedSearch, pick(change, Object.keys(typedSearch)))
    Object.assign(searchParams, change)
    return loadWithAddress(page.load)
  }

  /** What `ListPager` takes. */
  const pager = computed(() => ({
    ...readPager(searchParams, defaults),
    total: total.value,
    onPageChange: (page: number) => load({ page }),
    onSizeChange: (size: number) => load({ page: 1, size }),
  }))

  load()

  return {
    searchParams,
    typedSearch,
    rows,
    isLoading,
    failure,
    pager,
    load,
    loadUncovered: () => page.load({ covered: false }),
    lookAgain: page.lookAgain,
    handleSearch: () => load({ ...typedSearch, page: 1 }),
  }
}
