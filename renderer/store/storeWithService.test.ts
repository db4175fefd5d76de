/*
 * Runs the store against a started test service, with requests that really travel through the
 * desktop client. signIn builds the surroundings in order: build settings, a window that carries
 * the client's messages, a store linked to the session, then the sign-in itself. The tests then
 * follow a comparison from queue to formatted result, and check what becomes of a session that
 * changes in another tab or ends while a request is still open.
 */
import { typeset } from '@tests/fixtures/typeset'
import { createNodeClient } from '@tests/harness/createNodeClient'
import { startTestService } from '@tests/harness/startTestService'
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, onTestFinished, test, vi } from 'vitest'
import { notification } from '@/base/notices/notification'
import { createNewCompare } from '@/session/api/compares'
import { desktopClient } from '@/session/desktopClient'
import { showFailure } from '@/session/errors/showFailure'
import { httpEvent } from '@/session/events/httpEvent'
import { connectSession } from '@/session/sessionLinks'
import { login } from '@/session/signIn/api'
import { createAppStore } from './store'

// Notices are mocked so that a test can read which errors the user would have been told.
vi.mock('@/base/notices/notification')

/** A signed-in store of the desktop build, whose requests go through the main process's carrier. */
async function signIn(serviceUrl: string) {
  setBuildSettings({ APP_IS_DESKTOP: 'true', APP_CLIENT_SERVER: serviceUrl })
  const page = new EventTarget()
  // The client's messages come back as message events on the same object that is stubbed as window
  // below, so listeners on window hear them. A plain Event has no data or source, hence the
  // assignment.
  const Client = createNodeClient((data) =>
    page.dispatchEvent(Object.assign(new Event('message'), { data, source: page })),
  )
  vi.stubGlobal('window', Object.assign(page, { Client }))

  const store = createAppStore()
  const disconnect = connectSession({ store })
  onTestFinished(() => {
    disconnect()
    vi.unstubAllGlobals()
  })
  // The configuration comes first, because it decides whether getCsrfToken sends anything. The
  // token is fetched again after the login, since a sign-in makes the earlier one stale.
  await store.dispatch('getConfig')
  await store.dispatch('getCsrfToken')
  await store.dispatch('login', { name: 'local', password: 'local' })
  await store.dispatch('getCsrfToken')
  await store.dispatch('getUserInfo')
  return store
}

/** Another tab has the same cookies, and a store of its own. */
const signInInAnotherTab = (name: string) => login({ name, password: name })

test('queued pairs reach the service past a cancelled one, and their result comes back formatted', async () => {
  // The texts differ in one place, 十日 against 三十日, which is the single difference counted at the
  // end.
  const files = [await typeset(['甲方应于十日内支付全部价款。']), await typeset(['甲方应于三十日内支付全部价款。'])]
  const { url, api } = await startTestService()
  const store = await signIn(url)

  const ids: number[] = []
  for (let count = 0; count < 3; count++) {
    const { data } = await createNewCompare({})
    const formData = new FormData()
    formData.set('cmp_id', String(data.id))
    for (const [index, bytes] of files.entries()) formData.set(`file${index + 1}`, new File([bytes], `${index}.pdf`))
    formData.set('config', '{}')
    await store.dispatch('uploadFilesModule/addUploadFiles', { type: 'compare', formData })
    ids.push(data.id)
  }
  // Not awaited yet: the first entry, that of ids[0], has to be cancelled while the run is under
  // way, and the run must still go on to the other two.
  const run = store.dispatch('uploadFilesModule/uploadConcurrent')
  store.state.uploadFilesModule.needUploadFiles[0].sources.cancel()
  await run
  await store.dispatch('uploadFilesModule/clearUploadList')
  // The cancelled comparison is skipped, as it got no documents to work on.
  await Promise.all(ids.slice(1).map((id) => api.ended(id)))

  const { items } = await store.dispatch('projectListModule/getFileList', { page: 1, size: 10 })
  // Listed in the order of creation, so the first status is that of the cancelled comparison.
  expect(ids.map((id) => items.find((row) => row.id === id)?.status)).toEqual([16, 3, 3])

  const info = await store.dispatch('pdfDiffResultModule/getCompareInfo', { compareId: ids[2] })
  await store.dispatch('pdfDiffResultModule/getDiffResult', { compareId: ids[2], getIgnore: true })
  const { diffResult, totalDiff } = store.state.pdfDiffResultModule
  // The right side must point to the second file of the pair, whose id comes from the comparison's
  // own record.
  expect(diffResult).toMatchObject([{ rightFirstBox: { page: 0, fileId: info?.file2_id } }])
  expect(totalDiff.all).toBe(1)
})

test('after a sign-in in another tab the page goes on, but for queued uploads; if that was another user, nothing does', async () => {
  const { url, api, signInAs } = await startTestService()
  const store = await signIn(url)
  // The spy passes calls on to the service and is set after signIn, so the counts leave out the
  // sign-in's own requests.
  const http = vi.spyOn(desktopClient(), 'http')
  // Matches the end of the address, so /compare counts uploads and neither /compares nor
  // /compares/new.
  const sentTo = (path: string) => http.mock.calls.filter(([{ url }]) => url.endsWith(path)).length
  const created = async (client: typeof api) => (await client.call<{ total: number }>('POST /compares', {})).total

  await signInInAnotherTab('local')
  await Promise.all([createNewCompare({}), createNewCompare({}), createNewCompare({})])
  // All three creations meet the stale token at once, yet they share one token fetch and one check
  // of the user.
  expect([await created(api), sentTo('/csrf_token'), sentTo('/user/info')]).toEqual([3, 1, 1])

  await signInInAnotherTab('local')
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const stream = new AbortController()
  // Settles with the first event, which shows that a stream also gets past a stale token.
  const heard = new Promise((resolve) => {
    httpEvent('/compares', { params: { sse: true }, signal: stream.signal, onmessage: ({ event }) => resolve(event) })
  })
  expect(await heard).toBe('initial')
  stream.abort()

  const formData = new FormData()
  formData.set('file1', new File(['a'], 'a.pdf'))
  await store.dispatch('uploadFilesModule/addUploadFiles', { type: 'compare', formData })
  // The form is already queued when the session changes, so the upload goes out once, is refused
  // and is not repeated.
  await signInInAnotherTab('local')
  await expect(store.dispatch('uploadFilesModule/uploadConcurrent')).rejects.toThrow('CSRF Token 无效')
  expect(sentTo('/compare')).toBe(1)

  const reload = vi.fn()
  vi.stubGlobal('location', { reload })
  const second = await signInAs('second')
  await signInInAnotherTab('second')
  await store.dispatch('getUserInfo')
  await expect(createNewCompare({})).rejects.toMatchObject({ message: 'CSRF Token 无效' })
  // The first user still has three comparisons and the second none, so nothing was created under
  // the wrong account; the two calls above led to two reloads.
  expect([await created(api), await created(second), reload.mock.calls.length]).toEqual([3, 0, 2])
})

test("the late refusal of an earlier session's request neither signs the next user out nor tells them anything", async () => {
  const { url, faults, signInAs } = await startTestService()
  const store = await signIn(url)
  await signInAs('second')
  let release = () => {}
  // The executor runs at once, so release already holds the real resolver when the fault is added.
  const delay = new Promise<void>((resolve) => {
    release = resolve
  })
  faults.add({ call: /^POST \/compares\/new/, delay })
  // Left open across the logout and the next login, so its refusal arrives in a session it does
  // not belong to.
  const late = createNewCompare({})
  await store.dispatch('logout')
  await store.dispatch('login', { name: 'second', password: 'second' })

  release()
  // The handler is attached in the same turn as the release, before the rejection can arrive. The
  // caller still gets the text, though no notice is shown.
  await expect(late.catch(showFailure)).resolves.toBe('会话已过期，请重新登录')
  expect([store.state.isLogin, vi.mocked(notification.error).mock.calls]).toEqual([true, []])
})
