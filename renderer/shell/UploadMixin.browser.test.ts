import { scriptRequests } from '@tests/harness/scriptRequests'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { type EffectScope, effectScope } from 'vue'
import { EventBus } from '@/base/EventBus'
import { notification } from '@/base/notices/notification'
import { CANCEL_REASON } from '@/session/request/cancellation'
import { connectSession } from '@/session/sessionLinks'
import { runUploadQueue } from '@/store/modules/uploadQueue/runUploadQueue'
import { store } from '@/store/store'
import { useUnreadFailures } from './app/useUnreadFailures'
import { signOut } from './signOut'
import { UploadMixin } from './UploadMixin'

vi.mock('@/session/request/request')
vi.mock('@/store/modules/uploadQueue/runUploadQueue')

const mayUnload = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }))
const toasts = () => [...document.querySelectorAll('.el-notification')].map((toast) => toast.textContent)

function openPage() {
  const scope = effectScope()
  scope.run(UploadMixin)
  scope.run(useUnreadFailures)
  onTestFinished(() => scope.stop())
  return scope
}

/** Gives the functions that end the runs which `upload` has started. */
function startRuns() {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const runs: ((failure: Error) => void)[] = []
  vi.mocked(runUploadQueue).mockImplementation(() => new Promise((_, fail) => runs.push(fail)))
  return runs
}

function upload() {
  store.commit('uploadFilesModule/ADD_UPLOAD_ZIP_FILES', { folder_id: 1, file: new FormData() })
  EventBus.emit('start-upload-files')
}

test('one run at a time holds the page; even a failed one ends with an empty queue', async () => {
  openPage()
  const shown = vi.spyOn(notification, 'lastingError').mockImplementation(() => {})
  onTestFinished(() => shown.mockRestore())
  const runs = startRuns()

  store.commit('uploadFilesModule/UPDATE_IS_UPLOADED', false)
  EventBus.emit('start-upload-files')
  expect([runs.length, mayUnload()]).toEqual([0, true])

  upload()
  upload()
  expect([runs.length, mayUnload()]).toEqual([1, false])

  runs[0](new Error('文件上传失败'))
  await expect.poll(() => store.state.uploadFilesModule).toEqual({ needUploadFiles: [], isUploaded: true })
  expect(shown).toHaveBeenCalledExactlyOnceWith('文件上传失败', expect.anything())
  expect(mayUnload()).toBe(true)

  upload()
  expect(runs).toHaveLength(2)
  runs[1](new Error('文件上传失败'))
  await expect.poll(mayUnload).toBe(true)
})

test('the end of a session cancels its uploads, and its user alone is told what did not arrive, until they close it', async () => {
  const setUser = (id?: number) => store.commit('SET_USER_INFO', { id })
  onTestFinished(() => setUser())
  const leave = (page: EffectScope) => {
    window.dispatchEvent(new Event('pagehide'))
    page.stop()
  }
  const named = [expect.stringContaining('甲.pdf')]

  setUser(1)
  store.commit('SET_ISLOGIN', true)
  const first = openPage()
  const runs = startRuns()
  upload()
  const [{ sources }] = store.state.uploadFilesModule.needUploadFiles
  store.commit('SET_ISLOGIN', false)
  expect([sources.token.aborted, mayUnload()]).toEqual([true, true])
  runs[0](new Error('未送达\n甲.pdf'))
  await expect.poll(toasts).toEqual(named)

  setUser()
  await expect.poll(toasts).toEqual([])
  setUser(1)
  await expect.poll(toasts).toEqual(named)
  setUser(2)
  await expect.poll(toasts).toEqual([])
  leave(first)
  const second = openPage()
  notification.lastingError('最后')
  await expect.poll(toasts).toEqual([expect.stringContaining('最后')])
  notification.close()
  leave(second)

  setUser(1)
  const third = openPage()
  await expect.poll(toasts).toEqual(named)
  document.querySelector<HTMLElement>('.el-notification__closeBtn')?.click()
  await expect.poll(toasts).toEqual([])
  leave(third)
  openPage()
  notification.lastingError('最后')
  await expect.poll(toasts).toEqual([expect.stringContaining('最后')])
})

test('a user who signs out is asked before their uploads are given up', async () => {
  const { sentTo } = scriptRequests({ 'POST /logout': {} })
  onTestFinished(connectSession({ store }))
  store.commit('SET_ISLOGIN', true)
  openPage()
  const runs = startRuns()
  upload()
  const { token } = store.state.uploadFilesModule.needUploadFiles[0].sources

  for (const answer of ['取消', '退出']) {
    expect([token.aborted, sentTo('POST /logout')]).toEqual([false, []])
    const outcome = signOut()
    await page.getByRole('button', { name: answer }).click()
    await outcome
    // a closing question still has its buttons
    await expect.poll(() => document.querySelector('.el-message-box')).toBeNull()
  }
  expect([token.reason.message, sentTo('POST /logout').length]).toEqual([CANCEL_REASON, 1])
  runs[0](new Error())
})
