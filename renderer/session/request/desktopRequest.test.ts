import type { BridgeHttpRequest } from '@bridge/types'
import { connectTestSession } from '@tests/session/connectTestSession'
import { setBuildSettings } from '@tests/setBuildSettings'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { getOneToManyCompares } from '@/store/modules/getOneToManyCompares'
import { getCompareQueuingList } from '../api/compareQueue'
import { fetchDiffData } from '../api/compareResults'
import { fetchCompareList, startDiff } from '../api/compares'
import { getFileDownloadURL } from '../api/files'
import { getSharedData, getSharedStatus } from '../api/shares'
import { getSimilarityProjects } from '../api/similarity'
import { getTaskCompares, getTasks } from '../api/tasks'
import { login } from '../signIn/api'
import { generateDesktopHttp } from './desktopRequest'
import { request } from './request'
import type { Answer } from './types'

const API = 'https://app.test/tavrelle/api/v1'

afterEach(() => vi.unstubAllGlobals())

/** Answers every request alike, and gives the list of what crossed the bridge. */
function bridgeAnswers(body: string, statusCode = 200) {
  setBuildSettings({
    APP_IS_DESKTOP: 'true',
    APP_CLIENT_SERVER: 'https://app.test/tavrelle/',
    APP_CLIENT_OFFICIAL_WEBSITE: 'https://site.test/',
  })
  const sent: BridgeHttpRequest[] = []
  async function http(given: BridgeHttpRequest) {
    sent.push(given)
    return { statusCode, headers: { 'content-type': 'application/json' }, data: new TextEncoder().encode(body) }
  }
  vi.stubGlobal('window', { Client: { http } })
  return sent
}

test('a file with a place on disk travels as its path, any other as bytes, in the order of the form', async () => {
  const sent = bridgeAnswers('{}')
  connectTestSession()
  const form = new FormData()
  form.append('file1', new File(['ab'], 'made.pdf', { type: 'application/pdf' }))
  form.append('name', 'n')
  form.append('file2', Object.assign(new File(['cd'], 'chosen.pdf'), { path: '/documents/chosen.pdf' }))
  await startDiff(form)
  expect(sent[0].data).toEqual([
    {
      key: 'file1',
      isFile: true,
      name: 'made.pdf',
      type: 'application/pdf',
      buffer: new TextEncoder().encode('ab').buffer,
    },
    { key: 'name', value: 'n' },
    { key: 'file2', isFile: true, path: '/documents/chosen.pdf', name: 'chosen.pdf' },
  ])
})

test.each([
  ['comparisons', () => fetchCompareList({})],
  ['projects', getTasks],
  ['a task', getTaskCompares],
  ['the queue', getCompareQueuingList],
  ['repeat checks', getSimilarityProjects],
  ['one document against many', () => getOneToManyCompares(1)],
])('a poll of %s outlasts an answer that never comes', async (_, ask) => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  bridgeAnswers('')
  connectTestSession()
  let cancel = () => {}
  const http = () =>
    new Promise((_, reject) => {
      cancel = reject
    })
  vi.stubGlobal('window', { Client: { http, cancelHttpRequest: () => cancel() } })
  const given = expect(ask()).rejects.toEqual({ message: '网络错误' })
  await vi.advanceTimersByTimeAsync(120_000)
  await given
})

test('a request keeps the tokens that were stored when it started', async () => {
  const sent = bridgeAnswers('{}')
  const { state } = connectTestSession({ csrfToken: 'old' })
  const first = fetchCompareList({})
  state.csrfToken = 'new'
  await Promise.all([first, fetchCompareList({})])
  expect(sent.map(({ headers }) => headers?.['X-CSRF-Token'])).toEqual(['old', 'new'])
})

test.each([
  ['../logout?', '..%2Flogout%3F'],
  ['..', '%252E%252E'],
])('the id %s cannot leave its path segment', async (id, segment) => {
  const sent = bridgeAnswers('{}')
  connectTestSession()
  await getSharedStatus(id)
  expect(new URL(sent[0].url).href).toBe(`${API}/share/${segment}/status`)
})

test.each([
  ['[{"id":1}]', [{ id: 1 }]],
  ['{"result":[],"total_diff":0}', { result: [], total_diff: 0 }],
  ['{"status":"ok","data":[{"id":1}]}', [{ id: 1 }]],
])('the differences %s reach their readers in an envelope', async (body, data) => {
  bridgeAnswers(body)
  connectTestSession()
  expect((await fetchDiffData(1)).data).toEqual(data)
  expect((await getSharedData('k', { share_password: '' })).data).toEqual(data)
})

test('FARNEK signs in with plain JSON', async () => {
  const sent = bridgeAnswers('{}')
  setBuildSettings({ APP_DIST: 'FARNEK' })
  connectTestSession({ config: { binary_json: true } })
  await login({ name: 'n', password: 'p' })
  expect([sent[0].data, sent[0].headers]).toEqual([
    '{"name":"n","password":"p"}',
    { 'Content-Type': 'application/json' },
  ])
})

test("ZOLTRA's workspace token goes with requests and download addresses; the CSRF token with requests only", async () => {
  const sent = bridgeAnswers('{}')
  connectTestSession({ accessToken: 'a', csrfToken: 'c', ZoltraModule: { workspaceToken: 'w' } })
  expect(getFileDownloadURL(2, 1)).toBe(`${API}/files/2/download_pdf?cmp_id=1&bearer_token=Bearer+a`)

  setBuildSettings({ APP_DIST: 'ZOLTRA' })
  expect(getFileDownloadURL(2, 1)).toBe(`${API}/files/2/download_pdf?cmp_id=1&bearer_token=Bearer+a&workspace_token=w`)
  await request({ url: '/config' })
  expect(sent[0].headers).toEqual({ Authorization: 'Bearer a', 'X-Workspace-Token': 'w', 'X-CSRF-Token': 'c' })
})

test('only errors without a text of their own are reported, and none of sign-in', async () => {
  const reportFailure = vi.fn()
  connectTestSession({}, { reportFailure })
  setBuildSettings({ ENABLE_ERROR_TRACK: 'true' })
  for (const [url, type] of [
    ['/a', 210],
    ['/login', 9],
    ['/b', 9],
  ] as const) {
    bridgeAnswers(JSON.stringify({ type, message: 'm' }), 500)
    await expect(request({ url })).rejects.toBeDefined()
  }
  expect(reportFailure.mock.calls).toEqual([
    [{ url: '/b', method: 'GET', status: 500, body: '{"type":9,"message":"m"}', tags: { message: 'm', type: 9 } }],
  ])
})

test("a widget's calls go to the web site, and its interceptors get parsed bodies", async () => {
  const widget = generateDesktopHttp({
    baseURL: '/crm/api/v1',
    responseInterceptor: ({ data }: Answer) => data,
    responseErrorInterceptor: ({ response }) => Promise.reject(response?.data),
  })
  connectTestSession({ accessToken: 'a' })

  const sent = bridgeAnswers('{"a":1}')
  expect(await widget.put('/tickets', { b: 2 }, { params: { ids: [1, 2] } })).toEqual({ a: 1 })
  expect(sent[0]).toMatchObject({
    method: 'PUT',
    url: 'https://site.test/crm/api/v1/tickets?ids=1%2C2',
    data: '{"b":2}',
  })
  expect(sent[0].headers).not.toHaveProperty('Authorization')

  bridgeAnswers('{"message":"m"}', 401)
  await expect(widget.get('/tickets')).rejects.toEqual({ message: 'm' })
  bridgeAnswers('<html>')
  await expect(widget.get('/tickets')).rejects.toBe('网络错误')
})
