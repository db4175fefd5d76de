import { typeset } from '@tests/fixtures/typeset'
import { createNodeClient } from '@tests/harness/createNodeClient'
import { startTestService } from '@tests/harness/startTestService'
import { setBuildSettings } from '@tests/setBuildSettings'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createNewCompare } from '@/session/api/compares'
import { connectSession } from '@/session/sessionLinks'
import { createAppStore } from './store'

/** A signed-in store of the desktop build, whose requests go through the main process's carrier. */
async function signIn(serviceUrl: string) {
  setBuildSettings({ APP_IS_DESKTOP: 'true', APP_CLIENT_SERVER: serviceUrl })
  const page = new EventTarget()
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
  await store.dispatch('getConfig')
  await store.dispatch('getCsrfToken')
  await store.dispatch('login', { name: 'local', password: 'local' })
  await store.dispatch('getCsrfToken')
  return store
}

test('queued pairs reach the service past a cancelled one, and their result comes back formatted', async () => {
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
  const run = store.dispatch('uploadFilesModule/uploadConcurrent')
  store.state.uploadFilesModule.needUploadFiles[0].sources.cancel()
  await run
  await store.dispatch('uploadFilesModule/clearUploadList')
  await Promise.all(ids.slice(1).map((id) => api.ended(id)))

  const { items } = await store.dispatch('projectListModule/getFileList', { page: 1, size: 10 })
  expect(ids.map((id) => items.find((row) => row.id === id)?.status)).toEqual([16, 3, 3])

  const info = await store.dispatch('pdfDiffResultModule/getCompareInfo', { compareId: ids[2] })
  await store.dispatch('pdfDiffResultModule/getDiffResult', { compareId: ids[2], getIgnore: true })
  const { diffResult, totalDiff } = store.state.pdfDiffResultModule
  expect(diffResult).toMatchObject([{ rightFirstBox: { page: 0, fileId: info?.file2_id } }])
  expect(totalDiff.all).toBe(1)
})
