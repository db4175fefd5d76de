import { scriptRequests } from '@tests/harness/scriptRequests'
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { EventBus } from '@/base/EventBus'
import { notification } from '@/base/notices/notification'
import type { TaskCompare } from '@/session/api/tasks'
import { connectSession } from '@/session/sessionLinks'
import { store } from '@/store/store'
import { useTaskRows } from './useTaskRows'

vi.mock('@/session/request/request')
vi.mock('@/base/notices/notification')

const UPLOAD = 'POST /tasks/compares'

const mayUnload = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }))

const PAIR: TaskCompare = { id: 3, name1: '合同.pdf', status: 1, total_diff: null }

/** Opens a task with these pairs as user 1. `told` hears what is missing once the page has been left. */
function openTask(pairs: TaskCompare[]) {
  const { sentTo } = scriptRequests()
  const told = vi.fn()
  onTestFinished(EventBus.on('late-failure', told))
  onTestFinished(connectSession({ store }))
  store.commit('SET_CONFIG', { supported_file_types: '.pdf' })
  store.commit('SET_ISLOGIN', true)
  store.commit('SET_USER_INFO', { id: 1 })
  const page = effectScope()
  const task = page.run(() => useTaskRows(7, ref(pairs), async () => {})) ?? expect.fail()
  return { sentTo, told, page, task }
}

test('a document whose counterpart was never chosen is named once its page is left', async () => {
  const { sentTo, told, page, task } = openTask([])
  task.addPlaceholder()
  await task.chooseFile(task.rows.value[0], 1, new File(['%PDF'], '初稿.pdf'))
  expect(sentTo(UPLOAD)).toEqual([])
  page.stop()
  expect(told).toHaveBeenCalledExactlyOnceWith({ userId: 1, message: expect.stringMatching(/\n初稿.pdf$/) })
})

test('a document that did not arrive after its page was left is named to whoever sent it, and to nobody else', async () => {
  const { sentTo, told, page, task } = openTask([PAIR])
  const give = (name: string) => task.chooseFile(task.rows.value[0], 2, new File(['%PDF'], name))
  for (const name of ['终稿.pdf', '定稿.pdf']) give(name)
  await expect.poll(() => sentTo(UPLOAD)).toHaveLength(2)
  const [refused, taken] = sentTo(UPLOAD)
  expect(mayUnload()).toBe(false)

  page.stop()
  store.commit('SET_USER_INFO', { id: 2 })
  await refused.fail({ message: '用户未登录' })
  await taken.answer()
  const message = expect.stringMatching(/任务ID: 7，.*\n.*\n终稿.pdf/)
  expect(told).toHaveBeenCalledExactlyOnceWith({ userId: 1, message })
  expect(mayUnload()).toBe(true)
  expect([notification.error, notification.success].flatMap((show) => vi.mocked(show).mock.calls)).toEqual([])
})
