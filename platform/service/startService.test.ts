import { readdirSync } from 'node:fs'
import { get } from 'node:http'
import { join } from 'node:path'
import { DEFAULT_SETTINGS } from '@scripts/buildSettings'
import { makeBomb } from '@tests/fixtures/makeBomb'
import { makePdf } from '@tests/fixtures/makePdf'
import { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { temporaryFolder } from '@tests/harness/temporaryFolder'
import { PDFDict, PDFDocument, PDFHexString, PDFName } from 'pdf-lib'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { base64Encrypt } from '@/session/base64Encrypt'
import { Crypt } from '@/session/cipher/Crypt'
import type { CompareRecord } from '@/session/protocol/CompareRecord'
import type { FileComment } from '@/session/protocol/FileComment'
import { startService } from './startService'
import { ComparisonStore } from './storage/ComparisonStore'
import { type Share, Status } from './storage/StoredComparison'

const left = await makePdf({ pages: ['合同价款为100万元，分两期支付。'] })
const right = await makePdf({ pages: ['合同价款为700万元，分两期支付。'] })
const pair = { left, right }

type Page = { items: CompareRecord[]; total: number }

describe('signing in', () => {
  test('a QR code opens a session once it counts as scanned, and only once', async () => {
    const { url } = await startTestService({ scanDelay: 30_000 })
    const visitor = new ApiClient(url)
    const code = await visitor.call<{ qrcode: string; query_id: string }>('GET /subscribe-login-qrcode')
    const check = () => visitor.call(`GET /check-login?query_id=${code.query_id}`)
    expect(code.qrcode).toMatch(/^data:image\/png/)
    await expect(check()).rejects.toMatchObject({ httpStatus: 200 })
    await expect(visitor.call('GET /user/info')).rejects.toMatchObject({ httpStatus: 401, type: 100 })

    vi.setSystemTime(Date.now() + 30_000)
    onTestFinished(() => void vi.useRealTimers())
    await check()
    await expect(visitor.call('GET /user/info')).resolves.toMatchObject({ id: 1, show_service_agreement: true })
    await expect(check()).rejects.toThrow()
  })

  test('password, CSRF token, access token, sign-out and the host name are all checked', async () => {
    const { url, api } = await startTestService()
    const stranger = new ApiClient(url)
    await expect(stranger.call('POST /login', { name: 'local', password: 'x' })).rejects.toMatchObject({ type: 103 })
    expect((await api.fetch('POST /compares/new', {}, { 'X-CSRF-Token': 'forged' })).status).toBe(403)

    const { access_token } = await api.call<{ access_token: string }>('GET /token')
    expect((await stranger.fetch(`GET /user/info?bearer_token=Bearer%20${access_token}`)).status).toBe(200)
    expect((await stranger.fetch('GET /user/info', undefined, { authorization: 'Bearer x' })).status).toBe(401)

    const { cookie } = api
    await api.call('POST /logout')
    expect((await stranger.fetch('GET /user/info', undefined, { cookie })).status).toBe(401)

    const rebound = new Promise((resolve) => get(`${url}api/v1/config`, { headers: { host: 'evil.example' } }, resolve))
    await expect(rebound).resolves.toMatchObject({ statusCode: 421 })
  })

  test('enciphered bodies and tunnelled methods are understood', async () => {
    const dataDir = temporaryFolder()
    new ComparisonStore(dataDir, () => {}).create({ uid: 1, status: Status.DONE })
    const config = { enable_csrf_token: false, binary_json: true, http_secure_map: true }
    const key = DEFAULT_SETTINGS.MY_KEY
    const service = await startService({ dataDir, config, dataKey: key, account: { name: 'li', password: '密码' } })
    onTestFinished(service.close)
    const api = new ApiClient(service.url)
    const sealed = (body: object) => new Blob([new Uint8Array(new Crypt(key).encrypt(body, key))])

    await api.call('POST /login', sealed({ name: 'li', password: '密码' }))
    await api.fetch('POST /compare/1/disregard/put?a=1', sealed({ diff_ids: [4] }), { 'x-binary-key': 'k' })
    const unpacksTo9MB = api.fetch('POST /compares/check-difference', sealed({ a: ' '.repeat(9e6) }), {
      'x-binary-key': 'k',
    })
    expect((await unpacksTo9MB).status).toBe(400)
    const answer = await api.fetch('GET /compare/1/disregard')
    expect(new Crypt(key).decrypt(new Uint8Array(await answer.arrayBuffer()), key)).toEqual({ status: 'ok', data: [4] })
  })
})

describe('a comparison', () => {
  test('streams its way from waiting for the upload to done, and its result and files can be read', async () => {
    const { api } = await startTestService()
    const { id } = await api.call<{ id: number }>('POST /compares/new', {})
    const stream = await api.fetch('POST /compares', { sse: true })
    await api.upload({ ...pair, names: ['合同 (1).pdf', '../../合同.PDF'], fields: { cmp_id: id } })

    const events = [...(await stream.text()).matchAll(/^event: (\w+)\ndata: (.*)\n$/gm)].map(([, , json]) =>
      JSON.parse(json),
    )
    const rows: CompareRecord[] = [events[0].data.items[0], ...events.slice(1).map(({ data }) => data)]
    expect([...new Set(rows.map(({ status }) => status))]).toEqual([16, 1, 2, 3])
    expect(rows.flatMap((row) => row.progress_data?.progress ?? [])).toEqual([0, 45, 90])

    const { uuid, file1, file2, total_diff } = await api.ended(id)
    expect(total_diff).toBe(1)
    await expect(api.call(`GET /compares/${uuid}`)).resolves.toMatchObject({ cmp_id: id, file1_name: '合同 (1).pdf' })
    await expect(api.call(`POST /compares/${id}/contexts`, { diff_ids: [1, 9] })).resolves.toMatchObject({
      1: { diffs: [{ left: { text: '100万' }, right: { text: '700万' } }] },
      9: { diffs: null },
    })

    const download = await api.fetch(`GET /files/${file2}/download`)
    expect(download.headers.get('content-disposition')).toBe(`attachment; filename=${encodeURIComponent('合同.PDF')}`)
    expect(new Uint8Array(await download.arrayBuffer())).toEqual(right)
    const head = await api.fetch(`HEAD /files/${file1}/download_pdf`)
    expect(head.headers.get('content-length')).toBe(String(left.length))
    const range = await api.fetch(`GET /files/${file1}/download_pdf`, undefined, { range: 'bytes=1-3' })
    expect([range.status, await range.text()]).toEqual([206, 'PDF'])

    const annotated = await api.fetch(`GET /diff/${id}/file/${file2}/download-annotation`)
    const notes = (await PDFDocument.load(await annotated.arrayBuffer())).getPage(0).node.Annots()
    expect(notes?.size()).toBe(1)
    expect(notes?.lookup(0, PDFDict).lookup(PDFName.of('Contents'), PDFHexString).decodeText()).toBe(
      '对比文档：100万\n本文档：700万',
    )
    expect(await (await api.fetch(`GET /compares/${id}/excel`)).text()).toContain('xl/workbook.xml')
  })

  test('fails with its reason where it would overlook something, and the queue goes on', async () => {
    const { api } = await startTestService()
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
    onTestFinished(() => logged.mockRestore())
    const reasons = [
      await api.compare({ ...pair, names: ['a.doc', 'b.pdf'] }),
      await api.compare({ left, right: right.slice(0, 40) }),
      await api.compare({ left, right: await makePdf({ pages: ['a'], password: 'x' }) }),
      await api.compare({ left, right: await makePdf({ pages: [{ images: [{ box: [0, 0, 595, 842] }] }] }) }),
      await api.compare({ left, right: await makeBomb() }),
      await api.compare(pair),
    ].map(({ status, err_msg }) => `${status} ${err_msg}`)
    const expected = [/^4 .*只能比对 PDF/, /^4 .*已损坏/, /^4 .*密码/, /^4 .*是扫描件/, /^4 文档无法处理/, /^3 /]
    expect(reasons).toEqual(expected.map((reason) => expect.stringMatching(reason)))
    expect(logged.mock.calls.join('\n')).toContain('RuntimeError: Aborted')
    await expect(api.call('GET /compares/1/data')).rejects.toMatchObject({ type: 401 })
    await expect(api.upload({ left, right: new Uint8Array() })).rejects.toMatchObject({ type: 300 })
    await expect(api.call('GET /no-such-call')).rejects.toThrow('没有这个接口：GET /no-such-call')
  })

  test.each([
    { length: 300, reason: '超过 255 个字符的文件名' },
    { length: 60_000, reason: '文件名过长' },
  ])('whose document has a name of $length characters is refused for that', async ({ length, reason }) => {
    const { api, dataDir } = await startTestService()
    const upload = api.upload({ ...pair, names: ['a.pdf', `${'长'.repeat(length)}.pdf`] })
    await expect(upload).rejects.toMatchObject({ httpStatus: 400, message: expect.stringContaining(reason) })
    expect(readdirSync(join(dataDir, 'incoming'))).toEqual([])
  })

  test('in a folder is summed up by it, runs again with other options, and goes with it', async () => {
    const { api } = await startTestService()
    const { id } = await api.call<{ id: number }>('POST /compare/create-folder', { folder1: '旧', folder2: '新' })
    const semicolon = await makePdf({ pages: ['合同价款为100万元，分两期支付；'] })
    const inner = await api.upload({ ...pair, names: ['sub/a.pdf', 'sub/b.pdf'], fields: { parent: id } })
    await api.upload({ left, right: semicolon, fields: { parent: id } })
    expect(await api.ended(id)).toMatchObject({ type: 2, status: 3, total_diff: 2 })
    expect(await api.row(inner, id)).toMatchObject({ name1: 'sub/a.pdf' })

    await api.call(`POST /launch-compare/${id}`, { config: { ignore_punctuations: true } })
    expect(await api.ended(id)).toMatchObject({ total_diff: 1 })

    await api.call(`POST /compares/${id}`)
    await expect(api.call(`GET /compares/${inner}`)).rejects.toMatchObject({ type: 400 })
  })

  test('is proposed for as many names as a folder may hold, and one more', async () => {
    const { api } = await startTestService({ config: { folder_file_limit: 2 } })
    const propose = (file1: string[]) => api.call('POST /compare/file-relation', { file1, file2: ['a.pdf'] })
    expect(await propose(['a.pdf', 'b.pdf', 'c.pdf'])).toEqual({ matches: [['a.pdf', 'a.pdf']] })
    for (const names of [['a', 'b', 'c', 'd'], ['a'.repeat(5000)]]) {
      await expect(propose(names)).rejects.toMatchObject({ httpStatus: 400 })
    }
    expect((await api.fetch('POST /compare/file-relation', new Blob(['null']))).status).toBe(400)
  })

  test('that cannot be read leaves its folder without a total, where the others are the same', async () => {
    const { api } = await startTestService()
    const { id } = await api.call<{ id: number }>('POST /compare/create-folder', { folder1: '旧', folder2: '新' })
    const same = await api.upload({ left, right: left, fields: { parent: id } })
    await api.upload({ left, right: right.slice(0, 40), fields: { parent: id } })
    const { status, err_msg, total_diff } = await api.ended(id)
    expect([status, err_msg, total_diff]).toEqual([
      Status.FAILED,
      expect.stringContaining('2 组文档中有 1 组比对失败'),
      undefined,
    ])
    expect(await api.row(same, id)).toMatchObject({ status: Status.DONE, total_diff: 0 })
    expect(await api.call('POST /compares', { status: 'failed' })).toMatchObject({ total: 1, items: [{ id }] })
  })

  test('that is to run again with OCR keeps its result: there is none', async () => {
    const { api } = await startTestService()
    const { id } = await api.compare(pair)
    await expect(api.call(`POST /launch-compare/${id}?force_ocr=1`, {})).rejects.toThrow('没有 OCR')
    expect(await api.row(id)).toMatchObject({ status: Status.DONE })
  })

  test('keeps comment threads until their last entry is deleted', async () => {
    const { api } = await startTestService()
    const path = `/pdf/${(await api.compare(pair)).file1}/comment`
    const texts = async () =>
      (await api.call<FileComment[]>(`GET ${path}`)).map(({ content }) => content.map(({ text }) => text))
    await api.call(`POST ${path}`, { text: '问', boxes: [{ page: 0, box: [1, 2, 3, 4] }] })
    await api.call(`POST ${path}/1`, { text: '答' })
    await api.call(`PUT ${path}/1/content/2`, { text: '改' })
    expect(await texts()).toEqual([['问', '改']])
    await api.call(`DELETE ${path}/1/content/1`)
    await api.call(`DELETE ${path}/1/content/2`)
    expect(await texts()).toEqual([])
  })
})

test('a share opens its own comparison only, with its password, until it expires', async () => {
  const { api, url } = await startTestService()
  const [shared, other] = [await api.compare(pair), await api.compare(pair)]
  const visitor = new ApiClient(url)
  await expect(visitor.call(`POST /share/${shared.id}`)).rejects.toMatchObject({ httpStatus: 401 })
  const path = `/share/${(await api.call<Share>(`POST /share/${shared.id}`)).share_key}`
  await api.call(`PUT ${path}/status`, { expire: 7, enable_password: true, password: 'a1b2' })
  const [right, wrong] = [{ share_password: 'a1b2' }, { share_password: 'A1B2' }]

  await expect(visitor.call(`POST ${path}/status`, wrong)).rejects.toMatchObject({ httpStatus: 200, type: 1 })
  await expect(visitor.call(`POST ${path}/data`, wrong)).rejects.toMatchObject({ type: 700 })
  await expect(visitor.call(`POST ${path}`, right)).resolves.toMatchObject({ cmp_id: shared.id })
  expect((await visitor.fetch(`POST ${path}/files/${shared.file1}/pdf`, right)).status).toBe(200)
  expect((await visitor.fetch(`POST ${path}/files/${other.file1}/pdf`, right)).status).toBe(404)
  expect(await api.row(shared.id)).not.toHaveProperty('share')

  vi.setSystemTime(Date.now() + 7 * 24 * 3600 * 1000)
  onTestFinished(() => void vi.useRealTimers())
  await expect(visitor.call(`GET ${path}/status`)).resolves.toMatchObject({ expired: true })
  await expect(visitor.call(`POST ${path}/data`, right)).rejects.toMatchObject({ type: 702 })
})

test('300 comparisons are listed, filtered, sorted, paged and streamed', async () => {
  const dataDir = temporaryFolder()
  const store = new ComparisonStore(dataDir, () => {})
  for (let n = 1; n <= 300; n++) {
    store.create({
      uid: 1,
      name1: `合同${n}.pdf`,
      name2: 'B.pdf',
      upload_at: 1000 + n,
      total_diff: n % 100,
      status: n % 3 ? Status.DONE : Status.FAILED,
    })
  }
  const { api } = await startTestService({ dataDir })
  const cases: [query: object, total: number, ids: number[]][] = [
    [{ page: 2, unknown: 1, fname: '', status: null }, 300, [297, 296, 295]],
    [{ status: 'failed' }, 100, [300, 297, 294]],
    [{ fname: '合同29', exclude_cmp_ids: '299,298' }, 9, [297, 296, 295]],
    [{ search: 'b.PDF', start: '1010', end: 1011 }, 2, [11, 10]],
    [{ order_by: 'total_diff', desc: true }, 300, [299, 199, 99]],
    [{ order_by: 'total_diff', desc: false }, 300, [100, 200, 300]],
    [{ desc: false }, 300, [1, 2, 3]],
    [{ cmp_id: '7', origin_id: base64Encrypt('local') }, 1, [7]],
    [{ cmp_id: '7', origin_id: base64Encrypt('other') }, 0, []],
    [{ cmp_id: '7', uname: ['本机'] }, 1, [7]],
    [{ type: '2' }, 0, []],
  ]
  for (const [query, total, ids] of cases) {
    const page = await api.call<Page>('POST /compares', { size: 3, ...query })
    expect([query, page.total, page.items.map(({ id }) => id)]).toEqual([query, total, ids])
  }
  const stream = await (await api.fetch('POST /compares', { size: 0, sse: true })).text()
  expect(JSON.parse(stream.replace('event: initial\ndata: ', '')).data.items).toHaveLength(300)
})

test('it answers late, wrongly or in part when a test asks for it', async () => {
  const { api, faults } = await startTestService()
  faults.add({ call: /^GET \/config/, times: 1, fail: { status: 503, type: 3 } })
  faults.add({ call: /^GET \/config/, times: 1, cutAfter: 10 })
  faults.add({ call: /^GET \/config/, times: 1, drop: true })
  await expect(api.call('GET /config')).rejects.toMatchObject({ httpStatus: 503, type: 3 })
  await expect((await api.fetch('GET /config')).text()).rejects.toThrow('terminated')
  await expect(api.fetch('GET /config')).rejects.toThrow('fetch failed')

  faults.add({ call: /^GET \/config/, delay: 200 })
  const start = performance.now()
  await api.call('GET /config')
  expect(performance.now() - start).toBeGreaterThan(190)
})
