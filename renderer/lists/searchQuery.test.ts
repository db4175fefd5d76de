/*
 * Follows a search into the address and back, tells real search fields from mere paging, and
 * checks how the sources of a list query override each other.
 */
import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { buildListQuery } from './buildListQuery'
import { formateQueryParams, hasActiveSearchParams, updateSearchParams } from './searchQuery'

test('a search survives the address, and replaces the one that stood there', async () => {
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })
  await router.push('/?status=done')
  // The values are ones that could get lost on the way: '007' must stay text, the signs in fname
  // must be escaped, and the range must return as numbers.
  const search = { page: 3, size: 20, cmp_id: '007', fname: 'a&b=c #1', searchDate: [1000, 2000] }
  updateSearchParams({ ...search, uname: '' }, router)
  // Polled because the update above is not awaited. The empty uname is gone when the address is
  // read back.
  await expect.poll(() => formateQueryParams(router.currentRoute.value.query)).toEqual(search)

  const replace = vi.spyOn(router, 'replace')
  // The same search again returns before it reaches the router, so the check can follow at once.
  updateSearchParams(search, router)
  expect(replace).not.toHaveBeenCalled()
})

test('paging and emptied fields are no search', () => {
  expect(hasActiveSearchParams({ page: 2, size: 50, fname: '', searchDate: [] })).toBe(false)
  expect(hasActiveSearchParams({ page: 1, status: 'done' })).toBe(true)
})

// The default upload ids 7 and 9 are excluded only under 'wait_upload'. Ranges go from
// milliseconds to seconds, 9000 to 9. Later sources win: the column's filter over the search's
// uname, and customizeParams over the search's status.
test.each([
  [{ searchParams: { status: 'wait_upload' } }, { status: 'wait_upload', exclude_cmp_ids: '7,9' }],
  [{ searchParams: { status: 'wait_upload' }, uploadIds: [] }, { status: 'wait_upload' }],
  [{ searchParams: { searchDate: [1000, 9000] } }, { start: 1, end: 9 }],
  [{ searchParams: { uname: 'a' }, filterUname: ['b', 'c'] }, { uname: ['b', 'c'] }],
  [{ searchParams: { status: 'done' }, customizeParams: { status: 'failed' } }, { status: 'failed' }],
])('%j asks for %j', (sources, query) => {
  expect(buildListQuery({ orderBy: {}, uploadIds: [7, 9], filterUname: [], ...sources })).toEqual(query)
})
