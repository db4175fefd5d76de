/*
 * Drives the review of key elements through a real store with scripted answers. Opening a review
 * loads five correlations and relations' worth of kinds into groups; the tests then check the
 * grouping, the swapped documents, and how deleting a finding moves the active list and index. The
 * deletion cases depend on the order in which the relations are listed, left before right.
 */
import { scriptRequests } from '@tests/harness/scriptRequests'
import { expect, test, vi } from 'vitest'
import { createAppStore } from '../store'

vi.mock('@/session/request/request')

const RELATION = 'recheck-company-info'
/**
 * Boxes exist on the right side only, so a test can tell from the empty side whether the sides
 * were swapped.
 */
const finding = (type: string, index: number, cmp_type = 2) => ({
  type,
  index,
  cmp_type,
  right_boxes: { 4: [[1, 2, 3, 4]] },
})

async function openReview(reverse = false) {
  scriptRequests({
    'GET /similarity/compares/12/recheck-data': {
      correlations: [
        finding('bidding-member', 0, 1),
        finding('bidding-member', 1, -1),
        finding('company-info', 2, 0),
        finding('odd', 3),
      ],
      recheck_relations: { left: [finding(RELATION, 0), finding(RELATION, 1)], right: [finding(RELATION, 0)] },
    },
  })
  const store = createAppStore()
  // This has to come before the dispatch, because the action reads both file ids from this module;
  // 22 turns up later as the fileId of a right box.
  store.commit('pdfDiffResultModule/SET_COMPARE_DETAIL', { id: 12, file1_id: 21, file2_id: 22 })
  await store.dispatch('repeatCheckModule/getCompareRecheckData', { compareId: 12, reverse })
  return { store, state: store.state.repeatCheckModule }
}

test('findings are grouped by kind and by consistency', async () => {
  const { state } = await openReview()
  // The finding with cmp_type 0 is in neither list. The one of the kind "odd" would count as
  // inconsistent, but no group lists its kind, so the last group has 4: three relations and one
  // bidding member.
  expect(state.recheckData.map(({ title, data }) => [title, data.consistent.length, data.inconsistent.length])).toEqual(
    [
      ['投标公司上下审查', 0, 3],
      ['投标成员交叉审查', 1, 1],
      ['授权代表交叉审查', 0, 0],
      ['投标公司交叉审查', 0, 0],
      ['所有审查类型', 1, 4],
    ],
  )
  expect(state.recheckData[0].data.inconsistent[2]).toMatchObject({
    seat: 'right',
    customType: RELATION,
    rightFirstBox: { page: 4, fileId: 22, type: 'recheck' },
  })
})

test('with the documents swapped, a cross-check changes sides and a relation moves with its document', async () => {
  const { state } = await openReview(true)
  // The correlation came with right boxes only, so after the swap they are on the left and the
  // right is empty.
  expect(state.recheckData[1].data.consistent[0]).toMatchObject({ leftFirstBox: { page: 4 }, rightFirstBox: null })
  const relations = state.recheckData[0].data.inconsistent
  // Here the two lists trade places while the findings keep their own boxes: one relation is now
  // on the left and two on the right, still with right boxes on page 4.
  expect(relations.map(({ seat, rightFirstBox }) => `${seat} ${rightFirstBox?.page}`)).toEqual([
    'left 4',
    'right 4',
    'right 4',
  ])
})

// The list is: left 0, left 1, right 0.
test.each([
  { name: 'the active item: the next moves up', active: 0, seat: 'left', index: 0, left: 'left1 right0', now: 0 },
  { name: 'the active and last item', active: 2, seat: 'right', index: 0, left: 'left0 left1', now: null },
  { name: 'an item before the active one', active: 2, seat: 'left', index: 1, left: 'left0 right0', now: 1 },
  { name: 'an item while none is active', active: null, seat: 'left', index: 1, left: 'left0 right0', now: null },
  { name: 'an item that is gone', active: 1, seat: 'right', index: 1, left: 'left0 left1 right0', now: 1 },
] as const)('deleting $name', async ({ active, seat, index, left, now }) => {
  const { store, state } = await openReview()
  const [group] = state.recheckData
  const data = group.data.inconsistent
  await store.dispatch('repeatCheckModule/updateActiveRecheckData', { ...group, data, isConsistent: false, count: 3 })
  await store.dispatch('repeatCheckModule/updateActiveRecheckIndex', active)
  // Kind, seat and index are needed together, since left and right both have a relation with index
  // 0.
  await store.dispatch('repeatCheckModule/refreshRecheckDataByDeleteInfo', { customType: RELATION, seat, index })

  // Read again from the state, because a deletion puts new lists in place of the old ones. With
  // right 0 active at position 2, deleting left 1 leaves it at position 1.
  const list = state.recheckData[0].data.inconsistent
  expect(list.map((item) => `${item.seat}${item.index}`).join(' ')).toBe(left)
  expect(state).toMatchObject({ activeRecheckData: { data: list, count: list.length }, activeRecheckIndex: now })
  // The group of all kinds loses the item too; the one extra entry is the inconsistent bidding
  // member.
  expect(state.recheckData[4].data.inconsistent).toHaveLength(list.length + 1)
  // The list taken before the deletion keeps its three items, as it is filtered into a new one and
  // not cut in place.
  expect(data).toHaveLength(3)
})
