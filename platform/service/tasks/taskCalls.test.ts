import { readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { makePdf } from '@tests/fixtures/makePdf'
import type { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { writeTasks } from '@tests/harness/writeTasks'
import { expect, test } from 'vitest'
import type { TaskGroup, TaskInfo } from '@/session/api/tasks'

const left = await makePdf({ pages: ['价款为100万元。'] })
const right = await makePdf({ pages: ['价款为700万元。'] })

const groups = async (api: ApiClient, query = '') =>
  (await api.call<{ items: TaskGroup[] }>(`GET /tasks/groups?${query}`)).items
const task = (api: ApiClient, id = 1) => api.call<TaskInfo>(`GET /tasks/compares?ext_sys=self&taskId=${id}`)

function form(fields: Record<string, string>, withFirst = false) {
  const data = new FormData()
  for (const [name, value] of Object.entries(fields)) data.append(name, value)
  if (withFirst) data.append('file1', new Blob([left]), '补充.pdf')
  data.append('file2', new Blob([right]), '终稿.pdf')
  return data
}

/** One task, whose one pair has the id 1 and has been compared for the local user. */
async function startWithResult() {
  const service = await startTestService({ dataDir: writeTasks({ '甲/审批/合同.pdf': left }) })
  const { api } = service
  // opened as by a link: no list has been asked for
  await task(api)
  await api.call('POST /tasks/compares', form({ compare_id: '1' }))
  await expect.poll(async () => (await task(api)).taskStatus, { timeout: 60_000 }).toBe(4)
  return service
}

test('the configuration offers tasks only where their folder is', async () => {
  await expect((await startTestService()).api.call('GET /config')).resolves.not.toHaveProperty('tasks')
})

test('folders keep their numbers while others come and go, also over a restart', async () => {
  const dataDir = writeTasks({ 'B/二/a.pdf': left, 'C/一/a.pdf': left, 'C/一/notes.txt': '', 'C/一/~$a.docx': '' })
  const first = await startTestService({ dataDir })
  const summary = async (api: ApiClient, query?: string) =>
    (await groups(api, query)).map((group) => [group.task_ids, group.project_name, group.task_info.map(({ id }) => id)])
  expect(await summary(first.api)).toEqual([
    ['2', 'C', [2]],
    ['1', 'B', [1]],
  ])
  expect((await task(first.api, 2)).fileList).toMatchObject([{ id: 1, name1: 'a.pdf', status: 16, total_diff: null }])
  await first.close()

  writeTasks({ 'A/一/a.pdf': left, 'C/ 零/a.pdf': left }, dataDir)
  rmSync(join(dataDir, 'tasks/B'), { recursive: true })
  const { api } = await startTestService({ dataDir })
  expect(await summary(api)).toEqual([
    ['3', 'A', [3]],
    ['2', 'C', [4, 2]],
  ])
  expect(await summary(api, 'project_name=c')).toEqual([['2', 'C', [4, 2]]])
  expect((await task(api, 2)).fileList).toMatchObject([{ id: 1 }])
  await expect(task(api, 1)).rejects.toMatchObject({ httpStatus: 404 })
  expect(readdirSync(join(dataDir, 'tasks/A/一'))).toEqual(['a.pdf'])
})

test("whoever sees the task opens its pair, which no list shows and which only the task's calls remove", async () => {
  const { api, signInAs, dataDir } = await startWithResult()
  const other = await signInAs('li')
  expect((await other.fetch('GET /compares/1/excel')).status).toBe(200)
  await expect(api.call('POST /compares', {})).resolves.toMatchObject({ total: 0 })
  expect((await api.fetch('POST /compares/1')).status).toBe(409)
  await expect(other.call('POST /tasks/compares', form({ compare_id: '1' }))).rejects.toMatchObject({ httpStatus: 409 })

  await other.call('POST /tasks/cancel-compare?compare_id=1')
  expect((await task(api)).fileList).toMatchObject([{ id: 1, canceled: true, status: 16, total_diff: null }])
  expect(readdirSync(join(dataDir, 'comparisons/1'))).toEqual(['comparison.json'])
  expect((await api.fetch('POST /compare', form({ cmp_id: '1' }, true))).status).toBe(409)
  const folderNames = { folder1_name: '甲', folder2_name: '乙' }
  expect((await api.fetch('POST /tasks/projects/compare/1/folder', folderNames)).status).toBe(409)

  await other.call('POST /tasks/compares', form({ task_id: '1' }, true))
  expect((await task(api)).fileList[1]).toMatchObject({ id: 2, manual: true, name1: '补充.pdf', file2_username: 'li' })
  rmSync(join(dataDir, 'tasks/甲'), { recursive: true })
  expect((await api.fetch('GET /files/21/download')).status).toBe(404)
  expect(readdirSync(join(dataDir, 'incoming'))).toEqual([])
})

test("a pair is its uploader's to publish or alter, and one that waits has no file to hand out", async () => {
  const { api, signInAs } = await startWithResult()
  const other = await signInAs('li')
  const calls: [string, object?][] = [
    ['POST /share/1'],
    ['GET /share/1'],
    ['PUT /user-share/compares/1', { shared_users: [] }],
    ['PUT /compare/1/disregard', { diff_ids: [1] }],
  ]
  for (const [call, body] of calls) {
    expect([(await other.fetch(call, body)).status, (await api.fetch(call, body)).status], call).toEqual([409, 200])
  }

  await other.call('POST /tasks/cancel-compare?compare_id=1')
  expect((await other.fetch('POST /compare', form({ file1_id: '1-11' }))).status).toBe(404)
})

test('a frozen, finished or abandoned task, one to view and one with unreadable settings refuse every change', async () => {
  const { api, dataDir } = await startWithResult()
  const cases = [
    { settings: '{"controlStatus":6}', info: { controlStatus: 6, fileList: [{ task_blocked: true }] } },
    { settings: '{"controlStatus":7}', info: { fileList: [{ task_blocked: true }] } },
    { settings: '{"controlStatus":3}', info: { fileList: [{ task_blocked: true }] } },
    {
      settings: '{"user_task_permission":2,"taskPrompt":"只读"}',
      info: { taskPrompt: '只读', fileList: [{ task_blocked: false }] },
    },
    {
      settings: '{"controlStatus":"6"}',
      info: { taskStatus: 15, taskPrompt: expect.stringContaining('controlStatus') },
    },
    { settings: '{', info: { taskStatus: 15, taskPrompt: expect.stringContaining('JSON') } },
  ]
  for (const { settings, info } of cases) {
    writeTasks({ '甲/审批/task.json': settings }, dataDir)
    expect(await task(api), settings).toMatchObject(info)
    const answers = await Promise.all([
      api.fetch('POST /tasks/compares', form({ task_id: '1' }, true)),
      api.fetch('POST /tasks/re-compare/1'),
      api.fetch('POST /tasks/cancel-compare?compare_id=1'),
      api.fetch('POST /tasks/comment-compare', { compare_id: 1, comments: '不适用' }),
      api.fetch('POST /launch-compare/1', {}),
      api.fetch('GET /compares/1/data'),
    ])
    expect(
      answers.map(({ status }) => status),
      settings,
    ).toEqual([409, 409, 409, 409, 409, 200])
  }
})
