/*
 * Sends search parameters into the bar's state and back out again, and checks which of them
 * survive under different bars. The other cases cover the warnings for ids and the edition in
 * which an id also names its owner.
 */
import { connectTestSession } from '@tests/session/connectTestSession'
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, test } from 'vitest'
import { base64Encrypt } from '@/session/base64Encrypt'
import { COMPARE_SEARCH_FIELDS } from './searchOptions'
import { findRefusal, readSearchState, toSearchParams } from './searchState'

const bar = { searchTypeOptions: COMPARE_SEARCH_FIELDS }
const byId = (text: string) => readSearchState({ cmp_id: text }, bar)

// Parameters the bar has no control for are dropped, such as page, or type while its filter is
// hidden. Of several search fields the last in the bar's order wins, so fname beats cmp_id. A
// start or end beats them both: '100' becomes 100000 milliseconds in the state and returns as the
// number 100.
test.each([
  { given: { page: 2, status: 'all', type: '2' }, searched: {} },
  { given: { type: '2' }, mode: { showFilterComparisionWay: true }, searched: { type: '2' } },
  { given: { status: 'done', fname: 'a', cmp_id: '1' }, searched: { status: 'done', fname: 'a' } },
  { given: { start: '100', end: '200', fname: 'a' }, searched: { start: 100, end: 200 } },
  { given: { search: 'a', searchDate: [], fname: 'b' }, mode: { fuzzySearch: true }, searched: { search: 'a' } },
  { given: { searchDate: [1, 2] }, mode: { fuzzySearch: true }, searched: { searchDate: [1, 2] } },
  { given: { search: 'a' }, mode: { searchTypeOptions: [] }, searched: { search: 'a' } },
])('a bar filled from $given searches for $searched', ({ given, mode, searched }) => {
  const host = { ...bar, ...mode }
  expect(toSearchParams(readSearchState(given, host), host)).toEqual(searched)
})

// Leading zeros are allowed, since '007' counts as 7, while '000' counts as 0. An empty text is no
// search and needs no warning.
test.each([
  ['12a', 'ID查询请输入正整数'],
  ['000', 'ID查询搜索值必须大于0'],
  ['007', undefined],
  ['', undefined],
])('the id "%s" gives the warning %s', (text, refusal) => {
  expect(findRefusal(byId(text), bar)).toBe(refusal)
})

// The id is split at its last hyphen, so 'li-na-12' yields 'li-na' and '12'. Without a hyphen the
// current user is the owner, and a hyphen in a file name splits nothing.
test.each([
  { given: { cmp_id: 'li-na-12' }, owner: 'li-na', searched: { cmp_id: '12' } },
  { given: { cmp_id: '12' }, owner: 'me', searched: { cmp_id: '12' } },
  { given: { fname: '2024-采购' }, owner: 'me', searched: { fname: '2024-采购' } },
])('KELPRA numbers comparisons per user: $given', ({ given, owner, searched }) => {
  setBuildSettings({ APP_DIST: 'KELPRA' })
  connectTestSession({ userInfo: { name: 'me' } })
  const state = readSearchState(given, bar)
  // 'li-na-12' is not all digits, yet must pass here, as this edition skips the number check.
  expect(findRefusal(state, bar)).toBeUndefined()
  expect(toSearchParams(state, bar)).toEqual({ origin_id: base64Encrypt(owner), ...searched })
})
