import { ALL } from '@/lists/search/searchOptions'
import type { SearchParams } from '@/lists/searchQuery'
import type { QueuedCompare } from '@/session/api/compareQueue'

/** The kinds of item that each choice of source takes. */
const searchStatusToFileType = new Map<string, QueuedCompare['cmp_type'][]>([
  ['task', ['task']],
  ['project', ['folder', 'normal']],
  ['similarity', ['similarity']],
])

export function isSearching(params: SearchParams): boolean {
  return Object.entries(params).some(([key, value]) => key !== 'status' || value !== ALL)
}

/** Whether a row meets the search, whose numbers are texts when they come from the address. */
export function filterSearchFun(
  row: QueuedCompare,
  { status = ALL, start, end, fname, cmp_id }: SearchParams,
): boolean {
  return (
    (status === ALL || Boolean(searchStatusToFileType.get(status)?.includes(row.cmp_type))) &&
    (!start || !end || (Number(start) < row.created_utc && row.created_utc < Number(end))) &&
    (!fname || [row.name1, row.name2].some((name) => name?.includes(fname))) &&
    (!cmp_id || row.id === Number(cmp_id))
  )
}
