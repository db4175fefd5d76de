/*
 * Runs the HTML result module in a real store against scripted server answers. The same four
 * records go through the normal and the shared load, which differ in the order they leave behind.
 * The last test covers the comparison's record and an answer that arrives after a reset.
 */
import { scriptRequests } from '@tests/harness/scriptRequests'
import { expect, test, vi } from 'vitest'
import { createAppStore } from '../store'

vi.mock('@/session/request/request')

const node = (node_id: string) => [{ node_id, highlights: [[0, 1]] }]
const data = [
  { id: 1, type: 'chars_change', left: node('10'), right: node('1') },
  { id: 2, type: 'para_delete', left: [], right: [] },
  { id: 3, type: 'para_insert', sub_diff_type: 'page_header', left: [], right: node('3') },
  { id: 4, type: 'equal', left: node('9'), right: node('9') },
]

// The first nodes are 10, none, 3 and 9, where record 3 falls back to its right side. Sorted as
// numbers this gives records 3, 4, 1; sorted as text, "10" would come before "3".
test('differences are ordered by node; those without nodes are counted but not shown', async () => {
  scriptRequests({ 'GET /compares/12/data': { data } })
  const store = createAppStore()
  await store.dispatch('htmlDiffResultModule/getDiffResult', 12)

  const state = store.state.htmlDiffResultModule
  expect(state.diffResult).toMatchObject([
    { id: 3, type: 'para_insert', sub_diff_type: 'page_header', diffType: { type: 'page_header_insert' } },
    { id: 4 },
    { id: 1 },
  ])
  // The total of 2 covers the deletion and the change only: the page header and the equal record
  // have counts of their own but stay out of "all".
  expect(state.totalDiff).toEqual({ all: 2, para_delete: 1, chars_change: 1, page_header_insert: 1, equal: 1 })
  expect(state.diffFilters).toEqual({ category: 'diff', types: ['para_delete', 'chars_change'] })
  expect(state.diffTypes.map(({ type }) => type)).not.toContain('equal')
})

test("a shared result keeps the server's order", async () => {
  scriptRequests({ 'POST /share/k/data': { data } })
  const store = createAppStore()
  await store.dispatch('htmlDiffResultModule/getShareDiffResult', 'k')
  expect(store.state.htmlDiffResultModule.diffResult.map(({ id }) => id)).toEqual([1, 3, 4])
})

test("the record's own id wins; a reset keeps the files and drops what is under way", async () => {
  const info = { id: 12, file1_id: 21, file2_id: 21, file1_name: 'first', file2_name: 'second' }
  const { last } = scriptRequests({ 'GET /compares/c0ffee': { data: info } })
  const store = createAppStore()
  await store.dispatch('htmlDiffResultModule/getCompareInfo', { compareId: 'c0ffee' })
  expect(store.state.htmlDiffResultModule.compareDetail).toEqual(info)

  // Deliberately not awaited: the request must still be open when the reset is committed.
  store.dispatch('htmlDiffResultModule/getDiffResult', 12)
  store.commit('htmlDiffResultModule/RESET_DIFF_RESULT')
  await last('GET /compares/12/data').answer({ data })
  // The rest must equal a fresh store's state. Both files have id 21, so one entry remains, under
  // the second name. toEqual ignores undefined keys, hence no page or range info here.
  expect(store.state.htmlDiffResultModule).toEqual({
    ...createAppStore().state.htmlDiffResultModule,
    filesInfo: { 21: { id: 21, name: 'second' } },
  })
})
