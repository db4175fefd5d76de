import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { fetchAnnouncementsList, fetchUserInfo, fetchUserWorkOrdersUnread } from './api'
import { currentModule } from './stores'
import { useSignedInWork } from './useSignedInWork'

vi.mock('./api')

test('one poll runs however often the user signs in; after sign-out none, and a late announcement stays shut', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} })
  vi.stubGlobal('document', { querySelectorAll: () => [] })
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })
  const items = [{ id: 1, strapi_id: 1, title: '', announcement_type: '', start_time: 0 }]
  vi.mocked(fetchUserInfo).mockResolvedValue({ id: 7 })
  vi.mocked(fetchUserWorkOrdersUnread).mockResolvedValue({ count: 0 })
  vi.mocked(fetchAnnouncementsList).mockImplementation(
    () => new Promise((resolve) => setTimeout(resolve, 40_000, { items, total: 1 })),
  )
  const isSignedIn = ref(false)
  scope.run(() => useSignedInWork(() => isSignedIn.value))
  async function countsAfter(signedIn: boolean, time: number) {
    vi.mocked(fetchUserWorkOrdersUnread).mockClear()
    isSignedIn.value = signedIn
    await vi.advanceTimersByTimeAsync(time)
    return vi.mocked(fetchUserWorkOrdersUnread).mock.calls.length
  }

  expect(await countsAfter(true, 10)).toBe(1)
  expect(await countsAfter(false, 10)).toBe(0)
  expect(await countsAfter(true, 31_000)).toBe(3)
  expect(await countsAfter(false, 60_000)).toBe(0)
  expect(currentModule.value).toBeNull()
})
