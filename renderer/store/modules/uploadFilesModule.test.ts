/*
 * Runs the upload queue through a real store while the request layer is mocked, so that a test
 * decides when and how each upload ends. queueUp fills the queue and returns it with the scripted
 * requests; a test then dispatches uploadConcurrent, answers or fails what was sent, and checks
 * the error message, the progress or the pending ids. Runs that are to fail get their handler at
 * the dispatch, since they reject only after their last upload has ended.
 */
import { type SentRequest, scriptRequests } from '@tests/harness/scriptRequests'
import { expect, test, vi } from 'vitest'
import { computed } from 'vue'
import type { UploadItem } from '@/session/protocol/UploadQueueEntry'
import { createAppStore } from '../store'

vi.mock('@/session/request/request')

function form(fields: Record<string, string | File>): FormData {
  const formData = new FormData()
  for (const [name, value] of Object.entries(fields)) formData.set(name, value)
  return formData
}

const pair = (id: number): UploadItem => ({ type: 'compare', formData: form({ cmp_id: String(id) }) })
const project = (id: number): UploadItem => ({
  type: 'similarity',
  projectId: id,
  formData: form({ project_id: String(id) }),
})
/**
 * NaN stands for a request that carries no form, so it matches none of the ids.
 */
const idOf = ({ data }: SentRequest) => (data instanceof FormData ? Number(data.get('cmp_id')) : Number.NaN)

/**
 * With a CSRF token in place the run skips the user check, so the first two uploads are sent
 * synchronously within the dispatch. The returned queue is the state's own list: entries added
 * later show up in it, as long as nobody clears the list.
 */
function queueUp(items: UploadItem[], answers?: Parameters<typeof scriptRequests>[0]) {
  const store = createAppStore()
  store.commit('SET_CSRF_TOKEN', 'token')
  store.commit('uploadFilesModule/ADD_UPLOAD_FILES', items)
  return { store, queue: store.state.uploadFilesModule.needUploadFiles, ...scriptRequests(answers) }
}

/** Pairs of a folder, each of two documents with the same name. */
const folderPairs = (...names: string[]): UploadItem[] =>
  names.map((name) => ({
    type: 'compare',
    formData: form({ parent: '8', file1: new File(['1'], name), file2: new File(['2'], name) }),
  }))

test('30 uploads that fail, are cancelled or join on the way: two at a time, all end, each failure is told', async () => {
  const ids = Array.from({ length: 30 }, (_, index) => index + 1)
  const { store, queue, sent } = queueUp(ids.slice(0, 20).map(pair))
  const latecomers = ids.slice(20)
  // Three of the 30 are cancelled while they wait and are never sent, which leaves 27 requests.
  // Numbers 26 and 30 are among the latecomers, so joining entries are covered for failure and
  // cancellation too.
  const [failing, cancelledWaiting, cancelledRunning] = [
    [1, 7, 26],
    [4, 5, 20],
    [9, 30],
  ]
  const run = store.dispatch('uploadFilesModule/uploadConcurrent').catch((failure) => failure.message)
  // Entries are added in the order of their ids, so id 4 sits at index 3. Uploads 1 and 2 are
  // already on their way here.
  for (const id of cancelledWaiting) queue[id - 1].sources.cancel()

  const ended: SentRequest[] = []
  const inFlight = () => sent.filter((request) => !ended.includes(request))
  while (inFlight().length > 0) {
    // Two are in flight as long as some of the 27 have yet to start. After that the number falls
    // with those left: with 26 ended, one remains.
    expect(inFlight()).toHaveLength(sent.length < 27 ? 2 : Math.min(2, 27 - ended.length))
    // The first upload hangs on until all others have started, so failures do not arrive in queue order.
    const request = inFlight()[sent.length < 27 && idOf(inFlight()[0]) === 1 ? 1 : 0]
    const id = idOf(request)
    // One latecomer joins per ended upload, so the ten are in after ten rounds; later rounds add
    // an empty list.
    await store.dispatch('uploadFilesModule/addUploadFiles', latecomers.splice(0, 1).map(pair))
    ended.push(request)

    const { sources } = queue[id - 1]
    if (cancelledRunning.includes(id)) {
      sources.cancel()
      // The request must hold the very token of its entry, or cancelling the entry would not reach
      // it.
      expect(request.cancelToken).toBe(sources.token)
      await request.fail(sources.token.reason)
    } else {
      await (failing.includes(id) ? request.fail({ message: `故障${id}` }) : request.answer())
    }
  }

  expect(sent.map(idOf)).toEqual(ids.filter((id) => !cancelledWaiting.includes(id)))
  // The messages are compared in text order, where 26 comes before 7. The five cancelled uploads
  // are missing, as giving up is not a failure.
  expect((await run).split('\n').sort()).toEqual([1, 26, 7].map((id) => `文件上传失败比对ID: ${id}，故障${id}`))
  // The run sets the flag to false at its start and does not set it back itself.
  expect(store.state.uploadFilesModule.isUploaded).toBe(false)
})

test.each<{ item: UploadItem; call: string; message: string }>([
  { item: pair(3), call: 'POST /compare', message: '文件上传失败比对ID: 3，太大' },
  { item: project(4), call: 'POST /similarity/projects/upload', message: '文件上传失败项目ID: 4，太大' },
  {
    item: { type: 'compare_zip', formData: form({}), compareId: 5 },
    call: 'POST /compare/folder/compressed/upload',
    message: '文件上传失败，太大',
  },
  { item: { type: 'otm_upload', formData: form({}) }, call: 'POST /otm/upload', message: '文件上传失败，太大' },
])('$item.type goes to $call', async ({ item, call, message }) => {
  const { store, last } = queueUp([item])
  // The expectation is attached before the request fails, so the rejection never goes unhandled.
  const run = expect(store.dispatch('uploadFilesModule/uploadConcurrent')).rejects.toHaveProperty('message', message)
  expect(last(call).data).toBe(item.formData)
  await last(call).fail({ message: '太大' })
  await run
})

test('documents that did not arrive are named, those that were changed since their choice apart', async () => {
  const { store, queue, sent } = queueUp(folderPairs('甲.pdf', '乙.xlsx', '丙.pdf', '丁.pdf'))
  // as a browser treats a file that was saved again
  const unreadable = { slice: () => ({ arrayBuffer: () => Promise.reject(new DOMException('', 'NotReadableError')) }) }
  // Only this file's slice is replaced. One unreadable file is enough to change the reason given
  // for its whole upload.
  Object.assign(Object(queue[1].formData.get('file2')), unreadable)
  const run = store.dispatch('uploadFilesModule/uploadConcurrent').catch((failure) => failure.message)
  // The third request exists only once an earlier one has ended, so these have to be failed one
  // after the other.
  for (const request of [0, 1, 2]) await sent[request].fail({ message: '网络错误' })
  await sent[3].answer()
  expect(await run).toBe(
    `文件上传失败比对ID: 8，网络错误
未送达（2）：
甲.pdf
丙.pdf
文件上传失败比对ID: 8，文档在选择后被修改、移动或删除，请重新选择
未送达（1）：
乙.xlsx`,
  )
})

test("without CSRF tokens, too, nothing goes out once somebody else is signed in, and a lost session's uploads are named", async () => {
  let signedIn = 1
  const { store, sentTo, last } = queueUp(folderPairs('甲.pdf', '乙.pdf', '丙.pdf', '丁.pdf'), {
    'GET /user/info': () => ({ data: { id: signedIn } }),
  })
  store.commit('SET_CSRF_TOKEN', '')
  store.commit('SET_USER_INFO', { id: 1 })
  const run = store.dispatch('uploadFilesModule/uploadConcurrent').catch((failure) => failure.message)
  // Without a token each upload first waits for its user check, so the requests go out later than
  // the dispatch and have to be polled for.
  await expect.poll(() => sentTo('POST /compare').length).toBe(2)
  signedIn = 2
  await last('POST /compare').answer()
  // One check for each of the four uploads: the last two are asked after the change of user and
  // end there, unsent.
  await expect.poll(() => sentTo('GET /user/info').length).toBe(4)
  store.dispatch('uploadFilesModule/cancelUploads', '会话已过期')
  // The entry was cancelled with a reason, and that reason replaces the network error as the
  // cause, so the upload counts as failed.
  await sentTo('POST /compare')[0].fail({ message: '网络错误' })

  expect(sentTo('POST /compare')).toHaveLength(2)
  expect((await run).match(/.\.pdf/g).sort()).toEqual(['丁.pdf', '丙.pdf', '甲.pdf'])
})

test('progress moves the bar of its own entry, and a finished one is no longer pending', async () => {
  const intoFolder = (): UploadItem => ({ type: 'compare', formData: form({ parent: '8' }) })
  const { store, queue, sent } = queueUp([pair(1), pair(2), intoFolder(), project(6), intoFolder()])
  store.commit('uploadFilesModule/ADD_UPLOAD_ZIP_FILES', { folder_id: 9, file: form({}) })
  // Read before and after the progress events, this computed value would stay stale if progress
  // were written past the reactive state.
  const bars = computed(() => queue.slice(0, 3).map(({ progress }) => progress))
  store.dispatch('uploadFilesModule/uploadConcurrent')
  // A total of 0 allows no percentage, so the bar stays at null.
  sent[0].onUploadProgress?.({ loaded: 0, total: 0 })
  expect(bars.value).toEqual([null, null, null])

  sent[0].onUploadProgress?.({ loaded: 3, total: 3 })
  sent[1].onUploadProgress?.({ loaded: 2, total: 3 })
  // 2 of 3 bytes give 66.7, rounded to 67.
  expect(bars.value).toEqual([100, 67, null])
  // Comparison 1 is at 100 and drops out; folder 8 was queued twice and is listed once.
  expect(await store.dispatch('uploadFilesModule/getUploadIds')).toEqual([2, 8, 6, 9])

  // its last bytes went out between two samples
  await sent[1].answer()
  expect(await store.dispatch('uploadFilesModule/getUploadIds')).toEqual([8, 6, 9])
})

test('an entry names its comparison, its options and the files that it really carries', () => {
  // The first document is given by id and carries no File, hence no name1. Without cmp_id the
  // comparison comes from parent.
  const fields = { parent: '8', file1_id: '3-4', file2: new File([], '乙.pdf'), config: '{"ignore_case":true}' }
  const [entry] = queueUp([{ type: 'compare', formData: form(fields) }]).queue
  expect(entry).toMatchObject({ compareId: 8, name2: '乙.pdf', config: { ignore_case: true }, progress: null })
  expect(entry).not.toHaveProperty('name1')
})
