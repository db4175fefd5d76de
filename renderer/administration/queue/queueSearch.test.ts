/*
 * Filters a small queue with `filterSearchFun` and compares the ids that remain.
 */
import { expect, test } from 'vitest'
import type { SearchParams } from '@/lists/searchQuery'
import type { QueuedCompare } from '@/session/api/compareQueue'
import { filterSearchFun } from './queueSearch'

const QUEUE: QueuedCompare[] = [
  { id: 1, cmp_type: 'normal', name1: 'Lease.pdf', name2: 'b.pdf', created_utc: 100, user_compare_id: 3 },
  { id: 2, cmp_type: 'folder', name2: 'Leases', created_utc: 150 },
  { id: 3, cmp_type: 'task', name1: 'Lease_1', name2: 'Lease_1', created_utc: 200 },
]

// Projects take in folders but no tasks, and either name may match. Case counts, both time bounds
// are exclusive, and `cmp_id` finds row 3, not the row whose `user_compare_id` is 3.
test.each<[SearchParams, number[]]>([
  [{ status: 'all' }, [1, 2, 3]],
  [{ status: 'project', fname: 'Lease' }, [1, 2]],
  [{ fname: 'lease' }, []],
  [{ start: '100', end: '200' }, [2]],
  [{ cmp_id: '3' }, [3]],
])('%j finds %j', (search, ids) => {
  expect(QUEUE.filter((row) => filterSearchFun(row, search)).map(({ id }) => id)).toEqual(ids)
})
