/*
 * Runs the multi-document store module against scripted server answers and checks what ends up in
 * its state. Each test starts from `open`, which creates a fresh store, loads the info of
 * comparison 5 and then its differences, and hands back the store, its state and the request
 * script. Tests vary only the records, findings, rules or info that they pass to it, then dispatch
 * further actions where needed.
 */
import { scriptRequests } from '@tests/harness/scriptRequests'
import { expect, test, vi } from 'vitest'
import { createAppStore } from '../store'

// Vitest hoists this call above the imports, so the store already gets the mocked module although
// its import stands earlier.
vi.mock('@/session/request/request')

const RECT = [1, 2, 3, 4]
/**
 * `own` shows through only when no entry of `types` has a category. Just sub file 2 has a right
 * side, matching the default record in `open`, which has no other sub file.
 */
const difference = (id: number, types: string[]) => ({
  id,
  type: 'own',
  types,
  left_box_key: [[id, [RECT]]],
  sub2_diffs: { type: types[0], right_box: { 0: [RECT] } },
})
/**
 * Positions 2 to 4, with the end excluded, mark `帐号` inside `请看帐号`. The tests of the ignore rules
 * depend on this difference between the marked words and the whole text.
 */
const finding = (analys_id: number, fields: object = {}) => ({
  analys_id,
  task_type: 'faulty_wording',
  from: 'mold',
  code: 20001,
  text: '请看帐号',
  start: 2,
  end: 4,
  outlines: { 9: [RECT] },
  ...fields,
})

async function open({
  differences = [] as object[],
  findings = [] as object[],
  ignores = [] as object[],
  record = {},
}) {
  // `secret` stands for a field that the store does not know, and must not turn up in
  // `compareDetail`.
  const one_to_many = { main_ufid: 100, sub2_ufid: 102, sub2_cmp_id: 52, secret: 1, ...record }
  // Without findings the analysis request answers `null`, so the tests that pass none also cover a
  // missing list. Both highlights lie on page 3 to show that they are gathered under one key.
  const server = scriptRequests({
    'GET /otm/5': {
      data: { data: { one_to_many }, meta: { main_name: '主', sub2_name: '乙' }, file2_page_info: [{ page: 0 }] },
    },
    'GET /otm/5/data': differences,
    'GET /otm/5/analysis-data': findings.length ? findings : null,
    'GET /otm/5/light-data': {
      searched: [
        { page: 3, chars: [] },
        { page: 3, chars: [] },
      ],
    },
    'GET /otm/5/disregard': { data: { disregards: { otm_diff_ids: [1], otm_analys_ids: [17] }, ignores } },
  })
  const store = createAppStore()
  // Has to finish before the next dispatch, which takes the file ids from the stored info.
  await store.dispatch('multiDiffResultModule/getCompareInfo', { compareId: 5 })
  await store.dispatch('multiDiffResultModule/getDiffResult', 5)
  return { ...server, store, state: store.state.multiDiffResultModule }
}

test('differences get their kind and are counted apart from the checks', async () => {
  // One record for each way to a kind: fine types of two competing categories, a single known
  // type, and a type without a category.
  const differences = [
    difference(1, ['para_delete', 'cells_change']),
    difference(2, ['line_insert']),
    difference(3, ['odd']),
  ]
  const { store, state } = await open({
    differences,
    findings: [finding(17), finding(18, { task_type: 'space_check' })],
  })

  // Strict equality also fails on keys that are present but undefined, so the fields of missing
  // sub files must be absent altogether.
  expect(state.compareDetail).toStrictEqual({
    id: 5,
    main_ufid: 100,
    sub2_ufid: 102,
    sub2_cmp_id: 52,
    main_name: '主',
    sub2_name: '乙',
  })
  // `toEqual` passes over undefined properties, such as the main file's `pageInfo`, for which the
  // script has no value.
  expect(state.filesInfo).toEqual([
    { id: 100, name: '主' },
    { id: 102, name: '乙', pageInfo: [{ page: 0 }], cmpId: 52, subFileNum: 2 },
  ])
  expect(state.diffResult.map(({ id, type }) => `${id} ${type}`)).toEqual([
    '1 change',
    '2 insert',
    '3 own',
    'analysis-17 faulty_wording',
    'analysis-18 format_check',
  ])
  expect(state.diffResult[0].sub2_diffs?.rightBoxes).toMatchObject([{ fileId: 102 }])
  // `all` is 3 although five items are listed, because findings count only under their own types.
  // The `space_check` finding is counted as `format_check`.
  expect(state.totalDiff).toEqual({ all: 3, change: 1, insert: 1, own: 1, faulty_wording: 1, format_check: 1 })
  expect(state.diffFilters).toEqual({ category: 'diff', types: ['change', 'insert', 'own'] })
  expect(state.highlightData[3]).toHaveLength(2)

  // The slice holds record 2 alone, so the differences shrink to one insert while both checks keep
  // their counts.
  await store.dispatch('multiDiffResultModule/updateFilterDiffState', state.diffResult.slice(1, 2))
  expect(state.totalDiff).toEqual({ all: 1, insert: 1, faulty_wording: 1, format_check: 1 })
  // Only the last finding is passed. With no difference left the filter turns to the checks, and
  // `faulty_wording` is still offered although its finding was not passed.
  await store.dispatch('multiDiffResultModule/updateFilterDiffState', state.diffResult.slice(4))
  expect(state.diffFilters).toEqual({ category: 'check', types: ['faulty_wording', 'format_check'] })
})

// The finding comes from `mold` with code 20001. A rule hides it when `sub_type` names that
// source, alone or with the same code, and the content equals the marked words. Another code,
// another source, the whole sentence or a check other than `faulty_wording` leaves it shown.
test.each([
  { sub_type: 'mold', text: '帐号', task_type: 'faulty_wording', isShown: false },
  { sub_type: 'mold_20001', text: '帐号', task_type: 'faulty_wording', isShown: false },
  { sub_type: 'mold_20002', text: '帐号', task_type: 'faulty_wording', isShown: true },
  { sub_type: 'sys', text: '帐号', task_type: 'faulty_wording', isShown: true },
  { sub_type: 'mold', text: '请看帐号', task_type: 'faulty_wording', isShown: true },
  { sub_type: 'mold', text: '帐号', task_type: 'date_check', isShown: true },
])('the rule $sub_type on $text leaves $task_type shown: $isShown', async ({ sub_type, text, task_type, isShown }) => {
  const { state } = await open({ findings: [finding(1, { task_type })], ignores: [{ sub_type, contents: [text] }] })
  // No differences are loaded, so the filter selects whatever was found, and its types tell
  // whether the finding survived the rule.
  expect(state.diffFilters).toEqual({ category: 'all', types: isShown ? [task_type] : [] })
})

test('when one finding has no number, none goes by its number', async () => {
  // The second finding lacks `analys_id`. An id such as `analysis-1` would have 10 characters, so
  // a length of 36 for both shows that the first one has given up its number too.
  const { state } = await open({ findings: [finding(1), { task_type: 'date_check', outlines: { 0: [RECT] } }] })
  expect(state.diffResult.map(({ id }) => String(id).length)).toEqual([36, 36])
})

test.each([
  { is_only_main_file: true, nums: [2] },
  { is_only_main_file: false, nums: [1, 2] },
])('the main file as sub file 1, only checked: $is_only_main_file', async ({ is_only_main_file, nums }) => {
  // Sub file 1 gets the main file's id, 100. The flag alone decides whether it is listed as a file
  // of its own.
  const { state } = await open({ record: { sub1_ufid: 100, is_only_main_file } })
  expect(state.displaySubFileNums).toEqual(nums)
})

test('ignoring findings sends both lists as numbers and takes effect once accepted', async () => {
  const { store, state, last } = await open({})
  // Not awaited, so that the state can be checked while the request is still open.
  store.dispatch('multiDiffResultModule/updateIgnoreAnalysisIds', [...state.ignoreAnalysisIds, 'analysis-18'])
  expect(last('PUT /otm/5/disregard').data).toEqual({ otm_diff_ids: [1], otm_analys_ids: [17, 18] })
  expect(state.ignoreAnalysisIds).toEqual(['analysis-17'])
  await last('PUT /otm/5/disregard').answer()
  expect(state).toMatchObject({ ignoreDiffIds: [1], ignoreAnalysisIds: ['analysis-17', 'analysis-18'] })
})

test('a finding is shown with sub file 1, whichever is chosen', async () => {
  const { store, state } = await open({ findings: [finding(1)] })
  await store.dispatch('multiDiffResultModule/updateCurrentSubFileNum', 2)
  await store.dispatch('multiDiffResultModule/setCheckDiffData', state.diffResult[0])
  // The getter answers 1 while a finding is current, but the chosen 2 stays in the state and
  // applies again once the finding is cleared.
  expect([store.getters['multiDiffResultModule/currentSubFileNum'], state.currentSubFileNum]).toEqual([1, 2])
})

test('a reset drops the load that is under way', async () => {
  const { store, state } = await open({ differences: [difference(1, ['para_insert'])] })
  // Left running on purpose: the reset has to come between this request and the handling of its
  // answers.
  const load = store.dispatch('multiDiffResultModule/updateDiffResult', 5)
  store.commit('multiDiffResultModule/RESET_DIFF_RESULT')
  await load
  // Compared with an untouched store, so any field that the dropped load or the first one left
  // behind would show.
  expect(state).toEqual(createAppStore().state.multiDiffResultModule)
})

test('the progress of the checks is fetched anew, and the rest of the record stays', async () => {
  const { store, state } = await open({ record: { analysis_phases: { faulty_wording: 1 } } })
  // `main_ufid` differs from the stored 100 to prove that only the checks' fields are taken from
  // the second answer.
  const one_to_many = { main_ufid: 999, analysis_phases: { faulty_wording: 2 } }
  scriptRequests({ 'GET /otm/5': { data: { data: { one_to_many } } } })
  await store.dispatch('multiDiffResultModule/updateAnalysisStatus', { compareId: 5 })
  expect(state.compareDetail).toMatchObject({ main_ufid: 100, analysis_phases: { faulty_wording: 2 } })
})

test("each sub file's outlines and each batch of contexts are kept beside the earlier ones", async () => {
  const { store, state } = await open({})
  const outline = (title: string) => ({ data: { syllabus: [{ index: 0, level: 1, title }] } })
  const { last } = scriptRequests({
    'GET /compares/51/files/100/syllabus': outline('与甲'),
    'GET /compares/52/files/100/syllabus': outline('与乙'),
  })
  // Both rounds ask for the outline of the same main file, 100, but through different pair
  // comparisons. Stored by file id alone, the second would overwrite the first.
  for (const num of [1, 2]) {
    const request = { compareId: 50 + num, fileIds: [100], currentSubFileNum: num }
    await store.dispatch('multiDiffResultModule/getSyllabus', request)
    // Awaiting this dispatch here would block the test, as its answer is given only on the next
    // line.
    store.dispatch('multiDiffResultModule/fetchContexts', { containerId: 5, diff_ids: [num] })
    await last('POST /otm/5/contexts').answer({ data: { [num]: {} } })
  }
  expect(state.syllabus).toMatchObject({ 1: { 100: [{ title: '与甲' }] }, 2: { 100: [{ title: '与乙' }] } })
  expect(Object.keys(state.cacheContexts)).toEqual(['1', '2'])
})
