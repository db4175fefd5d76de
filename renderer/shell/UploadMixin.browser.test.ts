import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { EventBus } from '@/base/EventBus'
import { notification } from '@/base/notices/notification'
import { runUploadQueue } from '@/store/modules/uploadQueue/runUploadQueue'
import { store } from '@/store/store'
import { UploadMixin } from './UploadMixin'

vi.mock('@/store/modules/uploadQueue/runUploadQueue')

const mayUnload = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }))

test('one run at a time holds the page; even a failed one ends with an empty queue', async () => {
  const scope = effectScope()
  scope.run(UploadMixin)
  onTestFinished(() => scope.stop())
  const shown = vi.spyOn(notification, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const runs: ((failure: Error) => void)[] = []
  vi.mocked(runUploadQueue).mockImplementation(() => new Promise((_, fail) => runs.push(fail)))
  function upload() {
    store.commit('uploadFilesModule/ADD_UPLOAD_ZIP_FILES', { folder_id: 1, file: new FormData() })
    EventBus.emit('start-upload-files')
  }

  store.commit('uploadFilesModule/UPDATE_IS_UPLOADED', false)
  EventBus.emit('start-upload-files')
  expect([runs.length, mayUnload()]).toEqual([0, true])

  upload()
  upload()
  expect([runs.length, mayUnload()]).toEqual([1, false])

  runs[0](new Error('文件上传失败'))
  await expect.poll(() => store.state.uploadFilesModule).toEqual({ needUploadFiles: [], isUploaded: true })
  expect(shown).toHaveBeenCalledExactlyOnceWith('文件上传失败')
  expect(mayUnload()).toBe(true)

  upload()
  expect(runs).toHaveLength(2)
})
