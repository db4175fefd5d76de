/*
 * Checks several small store modules, each test on a store of its own. Requests are answered by a
 * script, either at once from a table or later by hand where the timing matters. The page-size
 * tests also replace sessionStorage, which is put back after each test.
 */
import { scriptRequests } from '@tests/harness/scriptRequests'
import { afterEach, expect, test, vi } from 'vitest'
import { createAppStore } from '../store'

// Vitest lifts this call above the imports, so the store is built on the mocked request module.
vi.mock('@/session/request/request')
afterEach(() => vi.unstubAllGlobals())

function stubPageSizes(stored?: string) {
  const items = new Map([['tavrelle_pagination', stored]])
  // A missing entry has to read as null, as in the real sessionStorage. The bind is needed because
  // Map's set fails when called without its map.
  vi.stubGlobal('sessionStorage', { getItem: (key: string) => items.get(key) ?? null, setItem: items.set.bind(items) })
  return () => JSON.parse(items.get('tavrelle_pagination') ?? '')
}

// The second row remembers another list only, and the last holds JSON that is cut off; both fall
// back to 10 instead of failing.
test.each([
  { stored: undefined, size: 10 },
  { stored: '{"folder-list-3":20}', size: 10 },
  { stored: '{"taskList":50}', size: 50 },
  { stored: '{"taskL', size: 10 },
])('with $stored remembered the task list starts at $size rows', ({ stored, size }) => {
  // The stub must be in place before the store is created and the pager set up, or the remembered
  // size could not be found.
  stubPageSizes(stored)
  const store = createAppStore()
  store.commit('taskDetailModule/INIT_PAGER')
  expect(store.getters['taskDetailModule/pager'].size).toBe(size)
})

test("remembering a page size keeps the other lists' sizes", () => {
  const remembered = stubPageSizes('{"folder-list-3":20}')
  // The write has to merge into the stored object: writing taskList alone would lose the 20 of the
  // other list.
  createAppStore().commit('taskDetailModule/SET_PAGE_SIZE', 100)
  expect(remembered()).toEqual({ 'folder-list-3': 20, taskList: 100 })
})

test('companies and their users keep the order of the answer', async () => {
  const data = [
    { company: 'B', users: ['b1', 'b2'] },
    { company: 'A', users: ['a1'] },
  ]
  scriptRequests({ 'GET /statistics/company': { data } })
  const store = createAppStore()
  await store.dispatch('dashboardModule/getCompanyUserList')
  // B stays ahead of A, so nothing is sorted, and the users are joined company by company.
  expect(store.state.dashboardModule).toMatchObject({ companyList: ['B', 'A'], userList: ['b1', 'b2', 'a1'] })
  expect(store.getters['dashboardModule/companyUserList'].get('A')).toEqual(['a1'])
})

test('leaving a share forgets its key and keeps its password', async () => {
  const store = createAppStore()
  store.commit('shareModule/SET_SHARE_KEY', 'k')
  await store.dispatch('shareModule/setSharePassword', 'p')
  store.commit('shareModule/RESET_SHARE_STATE')
  expect(store.getters['shareModule/shareKey']).toBe('')
  expect(store.getters['shareModule/sharePasswordParams']).toEqual({ share_password: 'p' })
})

test('the task modules do not share their state', () => {
  const store = createAppStore()
  store.commit('GRONVAModule/SET_EXPANDED_PROJECT', ['1'])
  const { GRONVAModule, MIRATOLModule, tasksModule } = store.state
  // Only the first module was given a project; a state object shared between the modules would
  // show "1" in the others too.
  expect([GRONVAModule, MIRATOLModule, tasksModule].map((each) => each.expandedProject)).toEqual([['1'], [], []])
})

test("a data set's id stays one path segment, and an empty answer leaves an empty record", async () => {
  // Without encoding, the slash in "a/b c" would split the id into two path segments.
  scriptRequests({ 'GET /datasets/a%2Fb%20c': { data: null } })
  const store = createAppStore()
  await store.dispatch('testDatasetsModule/getDetail', 'a/b c')
  expect(store.getters['testDatasetsModule/testDatasetDetail']).toEqual({})
})

test('leaving a data set drops its late answer, but not that of the list', async () => {
  const { sent } = scriptRequests()
  const store = createAppStore()
  // Neither dispatch is awaited, because the requests stay open until the loop below answers them.
  store.dispatch('testDatasetsModule/getDetail', 1)
  store.dispatch('testDatasetsModule/getList')
  store.commit('testDatasetsModule/RESET_DETAIL')
  // Both requests get the same answer after the reset. The total of 3 comes from the list, while
  // the detail stays empty because its load was dropped.
  for (const request of sent) await request.answer({ data: { total: 3 } })
  expect(store.state.testDatasetsModule).toEqual({ list: [], total: 3, detail: {}, datasetData: {} })
})

test('feedback is listed, sent and exported as a file, and a refusal reaches the caller', async () => {
  const list = { data: { items: [{ id: 1 }], total: 1 } }
  const { last } = scriptRequests({ 'GET /feedback': list, 'GET /feedback/export': 'workbook' })
  const store = createAppStore()

  expect(await store.dispatch('feedbackModule/fetchFeedbackList', { page: 2 })).toEqual(list)
  expect(last('GET /feedback').params).toEqual({ page: 2 })

  expect(await store.dispatch('feedbackModule/exportFeedbackList')).toBe('workbook')
  expect(last('GET /feedback/export').responseType).toBe('blob')

  const sending = store.dispatch('feedbackModule/sendFeedback', { content: '漏标' })
  // Read right after the dispatch with no await between, so the action must send its request
  // synchronously.
  expect(last('POST /feedback').data).toEqual({ content: '漏标' })
  last('POST /feedback').fail(new Error('refused'))
  await expect(sending).rejects.toThrow('refused')
})
