import type { CompareListQuery } from '@/session/protocol/CompareRecord'
import type { SearchParams } from './searchQuery'
import type { ListOrder } from './table/ListColumn'

interface QuerySources {
  searchParams: SearchParams
  orderBy: ListOrder
  /** The comparisons whose documents are still in the upload queue. */
  uploadIds: readonly number[]
  /** The creators chosen in the column's filter. */
  filterUname: string[]
  customizeParams?: CompareListQuery
}

/** The search as the server takes it: with the fuzzy search's range as `start` and `end`. */
export function toServerSearch({ searchDate, ...search }: SearchParams): CompareListQuery {
  return searchDate?.length === 2 ? { ...search, start: searchDate[0] / 1000, end: searchDate[1] / 1000 } : search
}

export function buildListQuery(sources: QuerySources): CompareListQuery {
  const { searchParams, orderBy, uploadIds, filterUname, customizeParams } = sources
  return {
    ...toServerSearch(searchParams),
    ...orderBy,
    // to the server they still await their upload; to the user they don't
    ...(searchParams.status === 'wait_upload' && uploadIds.length > 0 && { exclude_cmp_ids: uploadIds.join(',') }),
    ...(filterUname.length > 0 && { uname: filterUname }),
    ...customizeParams,
  }
}
