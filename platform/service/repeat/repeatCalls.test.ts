import { readdirSync } from 'node:fs'
import { read, utils } from '@e965/xlsx'
import { COPIED, makeTenders, WHITELISTED } from '@tests/fixtures/tenders'
import type { ApiClient } from '@tests/harness/ApiClient'
import { createRepeatProject, endedProject, projectUpload } from '@tests/harness/createRepeatProject'
import { startTestService } from '@tests/harness/startTestService'
import { expect, test } from 'vitest'
import { ErrorType } from '../base/ApiError'
import type { Review } from './reviewKeyElements'

const { A, B, C, D } = await makeTenders()

async function readTable(api: ApiClient, call: string) {
  const { Sheets } = read(await (await api.fetch(call)).arrayBuffer())
  return Object.values(Sheets).map((sheet) => utils.sheet_to_json<Record<string, unknown>>(sheet))
}

test('a project keeps its results, ignored points and deletions over a restart, and exports what remains', async () => {
  const first = await startTestService()
  const files = { 'A.pdf': A, 'B.pdf': B, 'C.pdf': C, 'D.pdf': D }
  const { project, pairs } = await createRepeatProject(first.api, files, { templates: [WHITELISTED] })
  // one document is damaged: that must be seen without unfolding the project, and not keep the rest from its export
  expect([project.status, project.export]).toEqual(['exception', true])
  const pair = `/similarity/compares/${pairs[0].id}`
  const reviewOf = async (api: ApiClient): Promise<Review> => (await api.fetch(`GET ${pair}/recheck-data`)).json()

  expect(await first.api.call(`GET ${pair}/company-relation`)).toMatchObject({
    path: { nodes: [{ name: '北京远航建设有限公司' }, { name: '李明' }, { name: '上海宏达工程有限公司' }] },
  })
  const manager = (await reviewOf(first.api)).correlations.find(({ left_text }) => left_text === '李明')
  await first.api.call(`DELETE ${pair}/correlation`, { type: 'correlations', index: manager?.index })
  await first.api.call(`PUT /compare/${pairs[0].id}/disregard`, { diff_ids: [3, 4, 5, 5] })
  await first.close()

  const { api, dataDir } = await startTestService({ dataDir: first.dataDir })
  expect(await endedProject(api, project.id)).toEqual({ project, pairs })
  expect(await api.call('POST /compares', {})).toEqual({ items: [], total: 0 })
  expect(readdirSync(dataDir, { recursive: true }).filter((path) => String(path).endsWith('.pdf'))).toHaveLength(4)

  const [rates, points] = await readTable(api, `GET /similarity/projects/${project.id}/excel`)
  const damaged = '查重异常：“D.pdf”已损坏，无法打开'
  expect(rates.map((row) => [`${row.文档1} ${row.文档2}`, row['重复率（%）'], row.状态])).toEqual([
    ['A.pdf B.pdf', pairs[0].similarity, '查重完成'],
    ['A.pdf C.pdf', 0, '查重完成'],
    ['A.pdf D.pdf', undefined, damaged],
    ['B.pdf C.pdf', 0, '查重完成'],
    ['B.pdf D.pdf', undefined, damaged],
    ['C.pdf D.pdf', undefined, damaged],
  ])
  expect(rates[0]).toMatchObject({ 重复点: 2, 已忽略: 3 })
  expect(points.map((row) => [row.文档1页码, `${row.文档2内容}。`])).toEqual([
    ['1', COPIED.plan],
    ['1', COPIED.quality],
  ])
  const [elements] = await readTable(api, `GET /similarity/projects/${project.id}/bidding-excel`)
  const ofPair = elements.filter((row) => row.查重ID === pairs[0].id).map((row) => row.内容1)
  expect([ofPair.includes('王建国'), ofPair.includes('李明')]).toEqual([true, false])
  expect(await (await api.fetch(`GET ${pair}/company-relation`)).json()).toMatchObject({
    data: {},
    message: expect.stringContaining('企业信息库'),
  })

  await api.call(`POST /launch-compare/${pairs[0].id}`, { config: pairs[0].config })
  await endedProject(api, project.id)
  expect((await reviewOf(api)).correlations).toContainEqual({ ...manager, index: expect.any(Number) })
  // a window may still show the result from before, where these ids meant other things
  for (const [call, body] of [
    [`DELETE ${pair}/correlation`, { type: 'correlations', index: manager?.index }],
    [`PUT /compare/${pairs[0].id}/disregard`, { diff_ids: [3] }],
  ] as const)
    await expect(api.call(call, body)).rejects.toMatchObject({ type: ErrorType.NO_RESULT })

  await api.call(`DELETE /similarity/projects/${project.id}`)
  expect(readdirSync(`${dataDir}/comparisons`)).toEqual([])
})

test('an upload that does not fit its project leaves that waiting; a project without one result has failed', async () => {
  const { api, dataDir } = await startTestService({ config: { similarity_file_count_limit: 2 } })
  const { id } = await api.call<{ id: number }>('POST /similarity/projects', { name: '滨江路' })
  const statusOf = async (form: FormData) => (await api.fetch('POST /similarity/projects/upload', form)).status

  expect(await statusOf(projectUpload(id, { 'A.pdf': A }))).toBe(400)
  expect(await statusOf(projectUpload(id, { 'A.pdf': A, 'B.pdf': B, 'C.pdf': C }))).toBe(400)
  expect(await statusOf(projectUpload(id, { 'A.pdf': A, 'B.pdf': B }, true))).toBe(400)
  expect(await statusOf(projectUpload(id, { 'A.pdf': A, 'D.pdf': D }))).toBe(200)
  expect(await statusOf(projectUpload(id, { 'A.pdf': A, 'B.pdf': B }))).toBe(409)
  expect(readdirSync(`${dataDir}/incoming`)).toEqual([])

  const { project, pairs } = await endedProject(api, id)
  expect([project.status, project.export, pairs[0].similarity]).toEqual(['exception', false, null])
  expect((await api.fetch(`GET /similarity/projects/${id}/excel`)).status).toBe(409)
})

test.each([
  { who: 'admin', read: 200, change: 409 },
  { who: 'stranger', read: 404, change: 404 },
])('$who reads a project with $read and changes it with $change', async ({ who, ...expected }) => {
  const service = await startTestService({ config: { ro_admin_enabled: true } })
  const { project, pairs } = await createRepeatProject(service.api, { 'A.pdf': A, 'B.pdf': B })
  const [own, pair] = [`/similarity/projects/${project.id}`, `/similarity/compares/${pairs[0].id}`]
  const client = await service.signInAs(who)

  const reads = [
    ...['excel', 'bidding-excel', 'templates'].map((name) => `GET ${own}/${name}`),
    ...['elements-index/data', 'recheck-data', 'file-meta', 'company-relation'].map((name) => `GET ${pair}/${name}`),
    `GET /files/${pairs[0].file1}/download`,
  ]
  for (const call of reads) expect([call, (await client.fetch(call)).status]).toEqual([call, expected.read])
  const changes: [string, object?][] = [
    [`PUT ${own}/name`, { name: '改名' }],
    [`DELETE ${pair}/correlation`, { type: 'correlations', index: 0 }],
    ['POST /similarity/projects/upload', projectUpload(project.id, { 'A.pdf': A, 'B.pdf': B })],
    [`DELETE ${own}`],
  ]
  for (const [call, body] of changes)
    expect([call, (await client.fetch(call, body)).status]).toEqual([call, expected.change])
  const listed = expected.read === 200 ? 1 : 0
  expect(await client.call('GET /similarity/projects')).toMatchObject({ total: listed })
  expect(await client.call('POST /compares', { container_id: project.id })).toMatchObject({ total: listed })
})
