/*
 * Drives useIgnoring through the real store and session, with scripted requests in place of the
 * server, while the page moves from comparison 12 to 13 and the user changes.
 */
import { scriptRequests } from '@tests/harness/scriptRequests'
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { EventBus } from '@/base/EventBus'
import { connectSession } from '@/session/sessionLinks'
import type { IgnoringChange } from '@/store/modules/saveIgnoredDiffs'
import { store } from '@/store/store'
import { useIgnoring } from './useIgnoring'

vi.mock('@/session/request/request')

const result = store.state.pdfDiffResultModule
const list = (id: number) => `/compare/${id}/disregard`

const signIn = (id: number) => store.commit('SET_USER_INFO', { id })

function openPage() {
  const page = effectScope()
  onTestFinished(() => page.stop())
  const saveIgnored = (change: IgnoringChange) => store.dispatch('pdfDiffResultModule/updateIgnoreDiffIds', change)
  return page.run(() => useIgnoring({ result, saveIgnored })) ?? expect.fail()
}

function show(id: number) {
  store.commit('pdfDiffResultModule/RESET_DIFF_RESULT')
  store.commit('pdfDiffResultModule/SET_COMPARE_DETAIL', { id, file1_id: 1, file2_id: 2 })
}

test('each click reaches its own comparison after the page has gone on, or its user hears of it; none goes out as another user', async () => {
  // What the server holds for each comparison; save() overwrites it with the diff_ids of the
  // latest PUT and then answers that request.
  const stored: Record<number, unknown> = { 12: [9], 13: [] }
  const { last, sentTo } = scriptRequests({
    [`GET ${list(12)}`]: () => ({ data: stored[12] }),
    [`GET ${list(13)}`]: () => ({ data: stored[13] }),
  })
  const told = vi.fn()
  onTestFinished(EventBus.on('late-failure', told))
  async function save(id: number) {
    const { data, answer } = last(`PUT ${list(id)}`)
    stored[id] = Object(data).diff_ids
    await answer()
  }

  onTestFinished(connectSession({ store }))
  store.commit('SET_CSRF_TOKEN', 'token')
  store.commit('SET_ISLOGIN', true)
  signIn(1)
  const toggle = openPage()
  show(12)
  // Difference 1 is ignored and then restored, and 2 takes 3 along, so three saves turn [9] into
  // [9, 2, 3]. The fourth click, on 4, is the one that fails.
  toggle(1)
  toggle(2, [2, 3])
  toggle(1)
  toggle(4)
  show(13)
  toggle(4)
  toggle(5)

  // Four clicks were made, but a single PUT is out: the next one waits for its answer.
  await expect.poll(() => sentTo(`PUT ${list(12)}`)).toHaveLength(1)
  await save(12)
  await save(12)
  await save(12)
  expect(stored[12]).toEqual([9, 2, 3])
  await last(`PUT ${list(12)}`).fail({ message: '磁盘已满' })
  expect(told.mock.calls).toEqual([[{ userId: 1, message: expect.stringMatching(/磁盘已满\n.*12/) }]])
  // The page shows 13 by now, so nothing of 12 may turn up in its list.
  expect(result.ignoreDiffIds).toEqual([])

  // The first PUT for 13 is already out and still counts. The click on 5 was waiting, so it is not
  // sent under user 2, and user 1 is told.
  signIn(2)
  await save(13)
  expect([stored[13], sentTo(`PUT ${list(13)}`).length]).toEqual([[4], 1])
  expect(told).toHaveBeenLastCalledWith({ userId: 1, message: expect.stringMatching(/会话已过期.*\n.*13/) })
})
