/*
 * Checks the list modules against scripted answers, with uploads and picked files placed in the
 * store beforehand. The rows the server sends are combined with that local state, so each test
 * compares the merged rows with the plain answer. It covers the project list, the files of an
 * archive, one-to-many comparisons and the folder of a task.
 */
import { scriptRequests } from '@tests/harness/scriptRequests'
import { expect, test, vi } from 'vitest'
import { createAppStore } from '../store'

vi.mock('@/session/request/request')

/**
 * The id field decides what the upload belongs to: "cmp_id" names an existing comparison, "parent"
 * the row it is uploaded into. The file is empty because only its name matters here.
 */
function pairUpload(idField: 'cmp_id' | 'parent', id: number) {
  const formData = new FormData()
  formData.set(idField, String(id))
  formData.set('file1', new File([], 'queued.pdf'))
  return { type: 'compare', formData } as const
}

test('rows show which of their files are picked and whether they are being uploaded', async () => {
  // All three rows hold files 1 and 2, so a pick can be matched only by row and file together:
  // "11-2" ticks the second file of row 11 and no other.
  const items = [11, 12, 13].map((id) => ({ id, file1: 1, file2: 2, name1: 'stored.pdf' }))
  scriptRequests({ 'POST /compares': { data: { items, total: 3 } } })
  const store = createAppStore()
  store.commit('projectListModule/SET_COMPARE_CHECKED_FILES', [
    { key: 2, compareId: '11-2', id: 11, fileId: 2, name: '' },
    { key: 1, compareId: '12-1', id: 12, fileId: 1, name: '' },
  ])
  store.commit('uploadFilesModule/ADD_UPLOAD_FILES', pairUpload('cmp_id', 12))

  const page = await store.dispatch('projectListModule/getFileList', { page: 1 })
  // Row 12 shows the queued file's name in place of the stored one. Rows without an upload have
  // toUpload undefined, not false.
  expect(page.items.map((row) => [row.file1_check, row.file2_check, row.toUpload, row.name1, row.re_parsing])).toEqual([
    [false, true, undefined, 'stored.pdf', false],
    [true, false, true, 'queued.pdf', false],
    [false, false, undefined, 'stored.pdf', false],
  ])
})

test("an archive's files and pairs keep the server's order; an answer without them fails", async () => {
  // "b" stands before "a" on purpose, so that any sorting by name would show up in the result.
  const [b, a, c] = ['b.pdf', 'a.pdf', 'c.pdf'].map((name) => ({ name, size: 1, checksum: name }))
  const folder = {
    file1: { name: 'L', files: [b, a] },
    file2: { name: 'R', files: [c] },
    matches: [['b.pdf', 'c.pdf']],
  }
  const { last } = scriptRequests({ 'POST /compares': { data: { items: [{ compressed_folder: { folder } }] } } })
  const store = createAppStore()

  expect(await store.dispatch('projectListModule/getMatchedFilesData', 7)).toEqual({
    matchFilesList: { matches: [['b.pdf', 'c.pdf']] },
    uploadFilesList: [
      { folder: 'L', fileNameList: ['b.pdf', 'a.pdf'], fileDetailList: [b, a] },
      { folder: 'R', fileNameList: ['c.pdf'], fileDetailList: [c] },
    ],
  })
  expect(last('POST /compares').data).toEqual({ cmp_id: 7, compressed_folder: true })

  // An empty page of items counts as a failure; the action rejects with a message and does not
  // return empty lists.
  scriptRequests({ 'POST /compares': { data: { items: [] } } })
  await expect(store.dispatch('projectListModule/getMatchedFilesData', 7)).rejects.toThrow('未找到待匹配的文件')
})

test('pending one-to-many uploads stand before the rows and outside the total', async () => {
  const row = { id: 5, data: { one_to_many: { is_only_main_file: true } }, compares: [{ id: 6 }] }
  scriptRequests({ 'GET /otm': { data: { items: [row], total: 1 } } })
  const store = createAppStore()
  // Three uploads are queued, but the first is set to 100 percent below and so no longer counts as
  // pending.
  const uploads = ['sent', 'first', 'second'].map(
    (name) => ({ type: 'otm_upload', formData: new FormData(), name }) as const,
  )
  // The pair upload carries id 5, the same as the server's row, yet it must not add a row of its
  // own to this list.
  store.commit('uploadFilesModule/ADD_UPLOAD_FILES', [...uploads, pairUpload('cmp_id', 5)])
  const [entry] = store.state.uploadFilesModule.needUploadFiles
  store.commit('uploadFilesModule/SET_UPLOAD_PROGRESS', { entry, percent: 100 })

  const page = await store.dispatch('multiProjectListModule/getFileList')
  // Three items stand against a total of 1, since the total is the server's and leaves out the two
  // pending uploads. An array must match in length here, so this also proves that "sent" is gone.
  expect(page).toMatchObject({
    total: 1,
    items: [
      { name: 'first', toUpload: true },
      { name: 'second', toUpload: true },
      { id: 5, is_only_main_file: true, re_parsing: false, compares: [{ re_parsing: false }] },
    ],
  })
  // Needs its own check, because toMatchObject would accept an extra id without complaint.
  expect(page.items[0]).not.toHaveProperty('id')
})

test("a task's folder shows the upload of a pair into it", async () => {
  const { last } = scriptRequests({ 'POST /compares': { data: { items: [{ id: 1 }, { id: 2 }], total: 9 } } })
  const store = createAppStore()
  // The task id is set first because the request takes it from the state; the caller passes only
  // the page.
  store.commit('taskDetailModule/SET_TASK_ID', 4)
  store.commit('uploadFilesModule/ADD_UPLOAD_FILES', [pairUpload('cmp_id', 1), pairUpload('parent', 2)])
  await store.dispatch('taskDetailModule/getFileList', { page: 2 })

  expect(last('POST /compares').data).toEqual({ page: 2, task_id: 4 })
  const { projectList, pager } = store.state.taskDetailModule
  // Row 2 takes the queued name through "parent". Row 1 stays without one, as an upload by
  // "cmp_id" does not count in this list. The total of 9 is the server's, not the number of rows.
  expect([projectList.map(({ name1 }) => name1), pager.total]).toEqual([[undefined, 'queued.pdf'], 9])
})
