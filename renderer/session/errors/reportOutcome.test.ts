import { connectTestSession } from '@tests/session/connectTestSession'
import { expect, test, vi } from 'vitest'
import { notification } from '@/base/notices/notification'
import { reportOutcome } from './reportOutcome'

vi.mock('@/base/notices/notification')

test.each([
  { next: 1, told: ['移除成功', '网络错误'] },
  { next: 2, told: [] },
])('what comes of a change of user 1 is told to user $next: $told', async ({ next, told }) => {
  vi.resetAllMocks()
  const { state } = connectTestSession({ userInfo: { id: 1 } })
  const changes = [Promise.resolve(), Promise.reject('网络错误')]
  const outcomes = changes.map((change) => reportOutcome(change, '移除成功'))
  state.userInfo = { id: next }
  expect(await Promise.all(outcomes)).toEqual([true, false])
  expect([notification.success, notification.error].flatMap((show) => vi.mocked(show).mock.calls.flat())).toEqual(told)
})
