/*
 * Runs the module inside the whole app store, with the request layer replaced by scripted answers.
 * `open` signs in and loads comparison 12, so the first entry of `sent` is that request and a
 * test's own requests start at index 1. A request with a scripted answer is answered at once; the
 * others wait until the test calls `answer` or `fail`, which lets the second group choose the
 * order in which answers arrive.
 */
import { scriptRequests } from '@tests/harness/scriptRequests'
import { describe, expect, test, vi } from 'vitest'
import { isReactive } from 'vue'
import { createAppStore } from '../store'

// Vitest hoists this call above the imports, so the store's own modules get the mocked request
// module too.
vi.mock('@/session/request/request')

const INFO = { cmp_id: 12, file1_id: 21, file2_id: 22, file1_name: 'a.pdf', file2_name: 'b.pdf', config: {} }
const BOX = { page0: [[1, 2, 3, 4]] }
/**
 * The numbers tell their sources apart: the four counts add up to 15, so a 99 can only come from
 * `total_diff`. The last entry has no id or type and carries the OCR pages instead of a
 * difference.
 */
const DIFFERENCES = {
  result: [
    { id: 1, type: 'para_insert', sub_diff_type: 'chapter_title_insert', right_box: BOX },
    { id: 2, type: 'equal' },
    { id: 3, type: 'para_delete', sub_diff_type: 'page_header', left_box: BOX },
    { id: 4, type: 'chars_change_kaiti', left_box: BOX, right_box: BOX },
    { left_ocr: { 0: true }, right_ocr: {} },
  ],
  total_diff: 99,
  detail_diff_count: { chapter_title_insert: 5, equal: 7, page_header_delete: 1, chars_change_kaiti: 2 },
}

/**
 * `params` reaches only the request for the comparison's info. A test that wants the differences
 * reversed has to pass `reverse` to `getDiffResult` again.
 */
async function open(answers: Record<string, unknown> = {}, params?: { reverse: boolean }) {
  const server = scriptRequests({ 'GET /compares/12': { data: INFO }, ...answers })
  const store = createAppStore()
  store.commit('SET_ISLOGIN', true)
  await store.dispatch('pdfDiffResultModule/getCompareInfo', { compareId: 12, params })
  return { ...server, store, state: store.state.pdfDiffResultModule }
}

describe('loading', () => {
  const answers = { 'GET /compares/12/data': { data: DIFFERENCES }, 'GET /compare/12/disregard': { data: [4] } }

  test('the differences become a frozen list with types, counts and a filter', async () => {
    const { store, state } = await open(answers)
    await store.dispatch('pdfDiffResultModule/getDiffResult', { compareId: 12, getIgnore: true })

    // The sub type decides: `para_insert` becomes `chapter_title_insert`, and `page_header` takes
    // its ending from `para_delete`. The OCR entry yields no item.
    expect(state.diffResult.map(({ type }) => type)).toEqual([
      'chapter_title_insert',
      'equal',
      'page_header_delete',
      'chars_change_kaiti',
    ])
    // The box came from `right_box`, so it belongs to `file2_id`, which is 22.
    expect(state.diffResult[0].rightBoxes).toMatchObject([{ fileId: 22, type: 'chapter_title_insert' }])
    expect(Object.isFrozen(state.diffResult[0].rightBoxes[0].outline)).toBe(true)
    // Vue makes no proxies for frozen objects, so a long list costs nothing in tracking. In return
    // it can only be replaced whole, never changed in place.
    expect([isReactive(state.diffResult), isReactive(state.diffTypes)]).toEqual([false, false])
    // `equal` has a count of 7 but gets no group here, because `includesEqual` was not passed.
    expect(state.diffTypes.map(({ type, count }) => `${type} ${count}`)).toEqual([
      'all 7',
      'chars_change_kaiti 2',
      'chapter_title_insert 5',
      'page_header_delete 1',
      'font_format 1',
    ])
    expect(state.totalDiff).toMatchObject({ all: 99, equal: 7, font_format: 1 })
    // Page headers are listed among the types, yet are not ticked to begin with.
    expect(state.diffFilters).toEqual({
      category: 'diff',
      types: ['chars_change_kaiti', 'chapter_title_insert', 'font_format'],
    })
    expect([state.fileIsOCR, state.ignoreDiffIds]).toEqual([{ left_ocr: { 0: true }, right_ocr: {} }, [4]])
  })

  test('equal content is offered on request', async () => {
    // The list comes bare here, without a `data` envelope or a `result` field, and is read all the
    // same. It has no OCR entry, so both sides of `fileIsOCR` end up as empty objects.
    const { store, state } = await open({ 'GET /compares/12/data': [{ id: 2, type: 'equal' }] })
    await store.dispatch('pdfDiffResultModule/getDiffResult', { compareId: 12, includesEqual: true })
    expect(state.diffTypes.map(({ type }) => type)).toEqual(['all', 'equal'])
    expect([state.diffFilters.types, state.fileIsOCR]).toEqual([['equal'], { left_ocr: {}, right_ocr: {} }])
  })

  test('reversed, a new chapter is a deleted one, still marked in its own file and counted', async () => {
    const { store, state } = await open(answers, { reverse: true })
    await store.dispatch('pdfDiffResultModule/getDiffResult', { compareId: 12, reverse: true })

    // `toStrictEqual` also rejects keys set to undefined, so this shows that only fields present
    // in the answer are copied, and that the file names and the config stay out.
    expect(state.compareDetail).toStrictEqual({ id: 12, file1_id: 22, file2_id: 21 })
    expect(state.filesInfo[22].name).toBe('b.pdf')
    // The server sent this as an insertion on the right. Reversed, its box moves to the left list
    // but keeps file 22, the document it was measured in.
    expect(state.diffResult[0]).toMatchObject({
      diffType: { text: '章节删除' },
      leftBoxes: [{ fileId: 22 }],
      rightBoxes: [],
    })
    // The counts change their names with the direction: 5 inserted chapter titles become 5 deleted
    // ones, and the deleted page header an inserted one. `chars_change_kaiti` has no direction and
    // stays.
    expect(state.totalDiff).toEqual({
      all: 99,
      chapter_title_delete: 5,
      equal: 7,
      page_header_insert: 1,
      chars_change_kaiti: 2,
      font_format: 1,
    })
    expect(state.fileIsOCR).toEqual({ left_ocr: {}, right_ocr: { 0: true } })
  })

  test.each([
    { show_real_cmp_id: false, id: 12 },
    { show_real_cmp_id: true, id: 'c0ffee' },
    { show_real_cmp_id: undefined, id: 'c0ffee' },
  ])('with show_real_cmp_id $show_real_cmp_id the id is $id', async ({ show_real_cmp_id, id }) => {
    // The answer carries `cmp_id` 12 for a comparison requested as `c0ffee`. Only an explicit
    // false puts the number in its place; an unset option keeps the requested id.
    const { store, state } = await open({ 'GET /compares/c0ffee': { data: INFO } })
    store.commit('SET_CONFIG', { show_real_cmp_id })
    await store.dispatch('pdfDiffResultModule/getCompareInfo', { compareId: 'c0ffee' })
    expect(state.compareDetail.id).toBe(id)
  })

  test("every request of a share's visitor carries the password", async () => {
    const { store, state, sent } = await open({
      'POST /share/k': { data: { ...INFO, cmp_id: 13 } },
      'POST /share/k/data': { data: DIFFERENCES.result },
      'POST /share/k/contexts': { data: {} },
      'POST /share/k/files/21/syllabus': { data: { syllabus: [{ level: 3 }, { level: 4 }] } },
    })
    store.commit('shareModule/SET_SHARE_PASSWORD', 'p')
    await store.dispatch('pdfDiffResultModule/getShareCompareInfo', 'k')
    await store.dispatch('pdfDiffResultModule/getShareDiffResult', 'k')
    await store.dispatch('pdfDiffResultModule/fetchSharedContexts', { shareKey: 'k', diffIds: [1] })
    await store.dispatch('pdfDiffResultModule/getSyllabus', { shareKey: 'k', fileId: 21 })

    // The request made by `open` came before the password was set and is skipped. The four that
    // follow must each carry it in their body.
    expect(sent.slice(1)).toMatchObject(Array(4).fill({ data: { share_password: 'p' } }))
    // A bare list brings no `total_diff`, so the total is worked out from the records: 2 out of
    // four, one of which is equal content and one a page header. The outline entry of level 4 is
    // dropped.
    expect([state.compareDetail.id, state.totalDiff.all, state.syllabus]).toEqual([13, 2, { 21: [{ level: 3 }] }])
  })

  test('in a merged result the members of the groups name the items', async () => {
    const data = [{ id: 1, type: 'para_insert', right_box: BOX }]
    const { store, state } = await open({
      'GET /compares/12/data': { data },
      'GET /compares/13/data': { data: { result: data } },
    })
    // Both comparisons answer with a record of id 1, so the ids would clash without the
    // comparison's id in front. One list comes directly under `data`, the other under
    // `data.result`.
    await store.dispatch('pdfDiffResultModule/compareTwoDiffResult', { cmp1: { id: 12 }, cmp2: { id: 13 } })

    const ids = [{ id: '12_1' }, { id: '13_1' }]
    // The two groups are the one for all types and the one for `para_insert`; both must use the
    // prefixed ids to find their items.
    expect(state).toMatchObject({ diffResult: ids, diffTypes: [{ data: ids }, { data: ids }] })
    expect(store.getters['pdfDiffResultModule/isTwoDiffResultCompare']).toBe(true)
  })

  test('comments stand in reading order, their entries by age', async () => {
    const thread = (id: number, page: number, top: number) => ({
      id,
      boxes: [{ page, box: [0, top, 9, 9] }],
      content: [],
    })
    // A thread without a box has no place in the document and goes last, after page 1, page 2 at
    // 120 and page 2 at 300.
    const unanchored = { id: 4, boxes: [], content: [{ created_utc: 20 }, { created_utc: 3 }] }
    const data = [unanchored, thread(3, 2, 300), thread(2, 2, 120), thread(1, 1, 500)]
    const { store, state } = await open({ 'GET /pdf/21/comment': { data } })
    await store.dispatch('pdfDiffResultModule/getSameFilesComments', 21)

    expect(state.filesComments.left).toMatchObject([
      { id: 1 },
      { id: 2 },
      { id: 3 },
      { content: [{ created_utc: 3 }, { created_utc: 20 }] },
    ])
    expect(state.filesComments.right).toBe(state.filesComments.left)
  })

  test("a container's first finished comparison is chosen once, not on every refresh", async () => {
    const { store, state } = await open({
      'GET /otm-common/compares': { data: [{ status: 2 }, { status: 12 }, { status: 3 }] },
    })
    // Of the statuses 2, 12 and 3 the second is the first to count as finished, hence index 1.
    await store.dispatch('pdfDiffResultModule/getOtmCompareInfo', 5)
    expect(state.currentOtmIndex).toBe(1)
    await store.dispatch('pdfDiffResultModule/updateCurrentOtmIndex', 2)
    // The refresh gets the same answer, which would lead back to index 1 if the choice were made
    // again.
    await store.dispatch('pdfDiffResultModule/refreshOtmCompareInfo', 5)
    expect(state.currentOtmIndex).toBe(2)
  })
})

describe('late answers', () => {
  test.each(['answered', 'failed'])('after a reset nothing that is %s comes back or is reported', async (outcome) => {
    const { store, state, sent } = await open()
    store.commit('pdfDiffResultModule/SET_ENABLE_WHEEL_JUMP_DIFF', true)
    store.commit('pdfDiffResultModule/SET_OTM_COMPARE_INFO', [{ id: 12, status: 3 }])
    // The promises are collected without waiting, so every action is still under way when the
    // reset comes.
    const actions = Promise.all([
      store.dispatch('pdfDiffResultModule/getCompareInfo', { compareId: 13 }),
      store.dispatch('pdfDiffResultModule/getDiffResult', { compareId: 12, getIgnore: true }),
      store.dispatch('pdfDiffResultModule/getSyllabus', { compareId: 12, fileId: 21 }),
      store.dispatch('pdfDiffResultModule/getFilesComments', [21, 22]),
      store.dispatch('pdfDiffResultModule/fetchContexts', { compareId: 12, diffIds: [1] }),
      store.dispatch('pdfDiffResultModule/getOtmCompareInfo', 5),
      store.dispatch('pdfDiffResultModule/compareTwoDiffResult', { cmp1: { id: 12 }, cmp2: { id: 13 } }),
    ])
    store.commit('pdfDiffResultModule/RESET_DIFF_RESULT')

    const data = [{ id: 1, type: 'para_insert', content: [] }]
    // `slice` copies the requests sent so far and leaves out the one from `open`. One answer
    // serves all endpoints, since only its absence from the state matters.
    for (const request of sent.slice(1)) await (outcome === 'failed' ? request.fail({}) : request.answer({ data }))
    // Awaiting `actions` also proves that no outdated failure rejects, as `Promise.all` would pass
    // it on.
    expect((await actions).filter(Boolean)).toEqual([])
    // A new store supplies the expected initial state; the wheel setting and the container's list
    // are the two fields that survive a reset.
    expect(state).toEqual({
      ...createAppStore().state.pdfDiffResultModule,
      enableWheelJumpDiff: true,
      otmCompareInfo: [{ id: 12, status: 3 }],
    })
  })

  test('of two loads the newer stays, whichever is answered last; contexts add up', async () => {
    const { store, state, last } = await open()
    for (const id of [1, 2]) {
      store.dispatch('pdfDiffResultModule/getDiffResult', { compareId: id })
      store.dispatch('pdfDiffResultModule/fetchContexts', { compareId: id, diffIds: [id] })
    }
    // The newer load is answered first. The late answer for 1 must then leave the differences of 2
    // alone, while its contexts are still added.
    for (const id of [2, 1]) {
      await last(`GET /compares/${id}/data`).answer([{ id, type: 'para_insert' }])
      await last(`POST /compares/${id}/contexts`).answer({ data: { [id]: {} } })
    }
    expect([state.diffResult.map(({ id }) => id), state.cacheContexts]).toEqual([[2], { 1: {}, 2: {} }])
  })

  test('the first load of the comments does not undo a reload of one side', async () => {
    const { store, state, sent } = await open()
    store.dispatch('pdfDiffResultModule/getFilesComments', [21, 22])
    store.dispatch('pdfDiffResultModule/updateCurrentFileComments', { fileId: 21, seat: 'left' })
    // Requests 1 and 2 are the first load of files 21 and 22, and 3 is the reload of 21. Each
    // answer uses its request's index as id, so the left must end with 3 and the right with 2.
    for (const id of [3, 2, 1]) await sent[id].answer({ data: [{ id, content: [] }] })
    expect(state.filesComments).toMatchObject({ left: [{ id: 3 }], right: [{ id: 2 }] })
  })

  test('a failed load of what is on screen is reported; ignored ids that came are kept', async () => {
    const { store, state, last } = await open()
    const load = store.dispatch('pdfDiffResultModule/getDiffResult', { compareId: 12, getIgnore: true })
    // The expectation is attached before the request fails; otherwise the rejection would briefly
    // have no handler and Vitest would report it.
    const reported = expect(load).rejects.toEqual({ message: '网络错误' })
    await last('GET /compares/12/data').fail({ message: '网络错误' })
    // This answer arrives after the failure of the differences and must still be stored.
    await last('GET /compare/12/disregard').answer({ data: [4] })
    await reported
    expect(state).toMatchObject({ diffResult: [], ignoreDiffIds: [4] })
  })

  test('what another window has ignored meanwhile stays ignored', async () => {
    const { store, state, last, sentTo } = await open({ 'GET /compare/12/disregard': { data: [1, 4, 7] } })
    store.commit('pdfDiffResultModule/SET_IGNORE_DIFF_IDS', [1, 4])
    const save = store.dispatch('pdfDiffResultModule/updateIgnoreDiffIds', { ids: [4], ignores: false })
    // The save first reads the server's list and sends the PUT only after that, so the test has to
    // wait for it to appear.
    await expect.poll(() => sentTo('PUT /compare/12/disregard')).toHaveLength(1)
    // Removing 4 from the server's 1, 4, 7 leaves 1 and 7. Starting from the local 1 and 4 would
    // have dropped 7.
    expect(last('PUT /compare/12/disregard').data).toEqual({ diff_ids: [1, 7] })
    await last('PUT /compare/12/disregard').answer()
    await save
    expect(state.ignoreDiffIds).toEqual([1, 7])
  })
})
