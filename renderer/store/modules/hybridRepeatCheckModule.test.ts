/*
 * Runs the repeat check of a workbook against a PDF in a real store with scripted answers. The
 * helper opens comparison "12" first, because differences are loaded only for the comparison that
 * is active. The tests cover how points become items, how strictly the id is matched, and what
 * happens to answers that arrive after the user has moved on.
 */
import { scriptRequests } from '@tests/harness/scriptRequests'
import { expect, test, vi } from 'vitest'
import { createAppStore } from '../store'

vi.mock('@/session/request/request')

const onPage = (page: number) => ({ [page]: [[1, 2, 3, 4]] })

/**
 * Opening with the text "12" makes that exact value the active id, and supplies file id 22 for the
 * right side. Extra answers are merged over the default one.
 */
async function open(answers: Record<string, unknown> = {}) {
  const server = scriptRequests({ 'GET /compares/12': { data: { file1_id: 21, file2_id: 22 } }, ...answers })
  const store = createAppStore()
  store.commit('SET_ISLOGIN', true)
  await store.dispatch('hybridRepeatCheckModule/getCompareInfo', { compareId: '12' })
  return { ...server, store, state: store.state.hybridRepeatCheckModule }
}

test('points get rectangles on the right only, from their list before their flat fields', async () => {
  // Point 1 has a listed entry, so its outline on page 1 wins over the flat box on page 9. Point 2
  // has an empty list and falls back to its flat fields, where its sub_file_id 30 replaces 22. Its
  // left_box must be ignored.
  const data = [
    {
      id: 1,
      cmp_id: 12,
      type: 'repeat-check',
      sub_diff_type: 'company_abbreviation',
      right: [{ outline: onPage(1) }],
      right_box: onPage(9),
    },
    {
      id: 2,
      type: 'equal',
      sub_file_id: 30,
      right: [],
      left_box: onPage(0),
      right_box: onPage(2),
      right_similar_boxes: onPage(2),
    },
  ]
  const { store, state } = await open({ 'GET /compares/12/data': { data }, 'GET /compare/12/disregard': { data: [2] } })
  await store.dispatch('hybridRepeatCheckModule/getDiffResult', { compareId: '12' })

  expect(state.diffResult).toMatchObject([
    {
      id: '12_1',
      type: 'repeat-check',
      sub_diff_type: 'company_abbreviation',
      diffType: { type: 'repeat-check' },
      rightBoxes: [],
      rightFirstBox: { page: 1, fileId: 22 },
    },
    {
      id: 2,
      leftBoxes: [],
      leftFirstBox: null,
      rightBoxes: [
        { fileId: 30, type: 'equal' },
        { fileId: 30, type: 'similar' },
      ],
    },
  ])
  // The equal point is missing from the groups here, yet "equal" stays among the filter types
  // checked next, which are listed before that group is taken out.
  expect(state.diffTypes).toMatchObject([{ type: 'all', count: 1 }, { data: [{ id: '12_1' }] }])
  expect([state.diffFilters.types, state.ignoreDiffIds]).toEqual([['company_abbreviation', 'equal'], [2]])

  // An empty list must leave the two items in place, not clear them.
  await store.dispatch('hybridRepeatCheckModule/updateDiffState', [])
  expect(state.diffResult).toHaveLength(2)
})

test('the same digits as a number are another comparison', async () => {
  const { store, sent } = await open()
  await store.dispatch('hybridRepeatCheckModule/getDiffResult', { compareId: 12 })
  // The one request is the record loaded while opening; the number 12 does not match the active
  // "12", so nothing more is sent.
  expect(sent).toHaveLength(1)
})

test('no answer for the comparison that was left reaches the next one', async () => {
  const { store, state, last } = await open({ 'GET /compares/14': { data: { file1_id: 41, file2_id: 42 } } })
  // None of these three actions is awaited, so their requests stay open across the reset and the
  // opening of "14".
  store.dispatch('hybridRepeatCheckModule/getDiffResult', { compareId: '12' })
  store.dispatch('hybridRepeatCheckModule/updateIgnoreDiffIds', { ids: [7], ignores: true })
  const skipped = store.dispatch('hybridRepeatCheckModule/getCompareInfo', { compareId: '13' })
  store.commit('hybridRepeatCheckModule/RESET_DIFF_RESULT')
  await store.dispatch('hybridRepeatCheckModule/getCompareInfo', { compareId: '14' })

  await last('GET /compare/12/disregard').answer({ data: [1] })
  await last('GET /compares/12/data').answer({ data: [{ id: 1, type: 'repeat-check' }] })
  await last('PUT /compare/12/disregard').answer()
  await last('GET /compares/13').answer({ data: { file1_id: 31 } })
  // The caller still receives the record of "13", although none of it is stored.
  expect(await skipped).toEqual({ file1_id: 31 })
  expect(state).toMatchObject({ compareDetail: { id: '14', file1_id: 41 }, diffResult: [], ignoreDiffIds: [] })
})
