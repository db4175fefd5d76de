import { join } from 'node:path'
import { buildSettings, DEFAULT_SETTINGS, SETTINGS_FILE, settingsScript } from '@scripts/buildSettings'
import { alias, ROOT } from '@scripts/paths'
import type { Page } from 'playwright-core'
import { build } from 'vite'
import { beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import type { RequestOptions } from '@/session/request/types'
import type { SessionState } from '@/session/sessionLinks'
import { fileBrowser } from './harness/fileBrowser'
import { launchDesktop } from './harness/launchDesktop'
import { serveHttp } from './harness/serveHttp'
import { answerWith, type ScriptedAnswer, scriptedServer, streamUpdate } from './session/scriptedServer'

type Road = 'browser' | 'desktop'

interface Case {
  name: string
  options: RequestOptions
  state?: Partial<SessionState>
  outcome: object
}

const TOKENS = { accessToken: 'secret-bearer', csrfToken: 'secret-csrf' }
const SECRETS = [...Object.values(TOKENS), 'secret-password', DEFAULT_SETTINGS.MY_KEY, DEFAULT_SETTINGS.SECRET_KEY]

function answered(name: string, answer: ScriptedAnswer, outcome: object, options?: Partial<RequestOptions>): Case {
  return { name, options: { url: answerWith(answer), ...options }, state: TOKENS, outcome }
}

function arrives(name: string, options: RequestOptions, state: Partial<SessionState>, data: object): Case {
  return { name, options, state, outcome: echoed(data) }
}

const echoed = (data: object) => ({ value: { status: 'ok', data } })
const failed = (message?: string) => ({ failure: { message } })
const refused = (message: string) => ({ failure: { isRefused: true, message } })
const signedOut = (message: string) => ({ ...refused(message), sentTo: '/login' })

const CASES: Case[] = [
  answered('success', { body: '{"status":"ok","data":"甲"}' }, { value: { status: 'ok', data: '甲' } }),
  answered('201', { status: 201, body: '[1]' }, { value: [1] }),
  answered('204', { status: 204 }, { value: null }),
  answered(
    'bytes',
    { type: 'application/pdf', body: 'AB' },
    { value: { bytes: [65, 66] } },
    { responseType: 'arraybuffer' },
  ),
  answered(
    'envelope error',
    { body: '{"status":"error","type":1,"message":"m"}' },
    { failure: { status: 'error', type: 1, message: 'm' } },
  ),
  answered('broken JSON', { body: '{' }, { failure: 'SyntaxError' }),
  answered('401, known type', { status: 401, body: '{"type":100}' }, signedOut('用户未登录')),
  answered('401, unknown type', { status: 401, body: '{"type":9,"message":"m"}' }, signedOut('会话已过期，请重新登录')),
  answered('401, no body', { status: 401, type: '' }, signedOut('会话已过期，请重新登录')),
  answered('401, empty JSON body', { status: 401 }, signedOut('会话已过期，请重新登录')),
  answered('401, account expired', { status: 401, body: '{"type":102}' }, refused('用户已到期')),
  answered('403, account expired', { status: 403, body: '{"type":102}' }, signedOut('用户已到期')),
  answered('403, no type', { status: 403, body: '{"message":"m"}' }, signedOut('权限访问限制')),
  answered('500, known type', { status: 500, body: '{"type":"406","message":"m"}' }, failed('比对超时')),
  answered('500, own message', { status: 500, body: '{"type":"constructor","message":"m"}' }, failed('m')),
  answered('500, unknown type alone', { status: 500, body: '{"type":9}' }, failed()),
  answered("a gateway's page", { status: 502, type: 'text/html', body: '<p>' }, failed('网络错误')),
  answered('refused download', { status: 404, body: '{"type":305}' }, failed('文件不存在'), { responseType: 'blob' }),
  answered('enciphered answer', { enciphered: true, body: '{"data":"乙"}' }, { value: { data: '乙' } }),
  answered('enciphered error', { enciphered: true, status: 400, body: '{"type":210}' }, failed('参数错误')),
  answered('enciphered, but no JSON', { enciphered: true, body: 'ok' }, { failure: 'SyntaxError' }),
  { name: 'no answer', options: { url: '/drop' }, state: TOKENS, outcome: failed('网络错误') },

  arrives("the session's tokens win over the caller's", { url: '/echo', headers: { authorization: 'own' } }, TOKENS, {
    line: 'GET /echo',
    authorization: 'Bearer secret-bearer',
    'x-csrf-token': 'secret-csrf',
  }),
  arrives(
    "the caller's token without a stored one",
    { url: '/echo', headers: { Authorization: 'own' } },
    {},
    { line: 'GET /echo', authorization: 'own' },
  ),
  arrives('query', { url: '/echo', params: { a: '甲&', b: null, c: 0 } }, {}, { line: 'GET /echo?a=%E7%94%B2%26&c=0' }),
  arrives(
    'DELETE with a body',
    { url: '/echo', method: 'DELETE', data: { a: 1 } },
    {},
    { line: 'DELETE /echo', json: { a: 1 } },
  ),
  arrives(
    'PUT tunnelled and enciphered',
    { url: '/echo', method: 'put', data: { a: '甲' } },
    { config: { http_secure_map: true, binary_json: true } },
    { line: 'POST /echo/put', enciphered: { a: '甲' } },
  ),
  arrives(
    "DELETE tunnelled ahead of its query, with a p-token's comparison",
    { url: '/echo?uid=3', method: 'DELETE' },
    { config: { http_secure_map: true }, ptoken: 'p', ptokenCompareId: '12' },
    { line: 'POST /echo/delete?uid=3&cmp_id=12' },
  ),
  arrives(
    'an empty record is a body',
    { url: '/echo', method: 'POST', data: {} },
    { config: { binary_json: true } },
    { line: 'POST /echo', enciphered: {} },
  ),
  arrives(
    'sign-in paths stay plain',
    { url: '/token-login', method: 'POST', data: { token: 't' } },
    { config: { binary_json: true } },
    { line: 'POST /token-login', json: { token: 't' } },
  ),
]

let pages: Record<string, string>

beforeAll(async () => {
  const lib = { entry: join(ROOT, 'tests/session/probe.ts'), formats: ['iife' as const], name: 'probe' }
  const define = { 'process.env.NODE_ENV': '"production"' }
  const built = await build({
    configFile: false,
    logLevel: 'error',
    resolve: { alias },
    define,
    build: { lib, write: false },
  })
  if (!Array.isArray(built)) throw new Error('The probe was not built')
  pages = {
    'index.html': `<meta charset="utf-8"><script src="${SETTINGS_FILE}"></script><script src="probe.js"></script>`,
    'probe.js': built[0].output[0].code,
  }
})

async function openInBrowser(address: string) {
  const browser = await fileBrowser()
  const page = await browser.newPage()
  onTestFinished(() => page.close())
  await page.goto(address)
  return { page, output: () => '' }
}

/** The probe on one road to a fresh server. `exposed` is all that was logged or put into an address. */
async function open(road: Road) {
  const listener = scriptedServer({ ...pages, [SETTINGS_FILE]: settingsScript(buildSettings()) })
  const lines: string[] = []
  const origin = await serveHttp((request, response) => {
    lines.push(request.url ?? '')
    listener(request, response)
  })
  const server = `${origin}tavrelle/`
  const { page, output } = await (road === 'desktop' ? launchDesktop({ server, pages }) : openInBrowser(server))
  await page.waitForFunction(() => 'sessionProbe' in globalThis)
  page.on('console', (message) => lines.push(message.text()))
  return { page, server, exposed: () => [...lines, output()].join('\n') }
}

function send(page: Page, options: RequestOptions, state?: Partial<SessionState>) {
  return page.evaluate((given) => sessionProbe.request(given.options, given.state), { options, state })
}

async function stream(page: Page, ...given: Parameters<typeof sessionProbe.stream>): Promise<unknown[]> {
  return JSON.parse(await page.evaluate((parameters) => sessionProbe.stream(...parameters), given))
}

const updates = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ event: 'update', data: streamUpdate(index) }))

describe.each<Road>(['browser', 'desktop'])('on the %s road', (road) => {
  test('requests, uploads and downloads settle as they should and expose no secret', async () => {
    const { page, exposed } = await open(road)
    for (const { name, options, state, outcome } of CASES) {
      expect.soft(await send(page, options, state), name).toEqual(outcome)
    }

    expect(await page.evaluate(() => sessionProbe.login('Li', 'secret-password'))).toEqual(
      echoed({ line: 'POST /login', unmarked: { name: 'Li', password: 'secret-password' } }),
    )

    expect(await page.evaluate(() => sessionProbe.cancel('in flight'))).toEqual({ cancelled: '请求取消' })
    expect(await page.evaluate(() => sessionProbe.cancel('at once'))).toEqual({ cancelled: '请求取消' })
    expect(await page.evaluate(() => sessionProbe.cancel('at once', 'other'))).toEqual(failed('网络错误'))
    if (road === 'browser') {
      // a silent server is given up there, but not a slow line
      expect(await send(page, { url: '/hold', timeout: 50 })).toEqual(failed('网络错误'))
      const bytes = [...Buffer.from('%PDF-')]
      expect(await send(page, { url: '/trickle', timeout: 2000, responseType: 'arraybuffer' })).toEqual({
        value: { bytes },
      })
    }

    const sizes = [1_000_000, 2_000_000]
    const uploads = await page.evaluate((given) => sessionProbe.upload(given), sizes)
    uploads.forEach(({ received, samples }, index) => {
      expect(received).toEqual([
        ['name', '合同'],
        ['file1', '甲.pdf', sizes[index]],
      ])
      // each hears of its own bytes only
      expect(new Set(samples.map(({ total }) => Math.round(total / 1e6) * 1e6))).toEqual(new Set([sizes[index]]))
      expect(samples.at(-1)?.loaded).toBe(samples.at(-1)?.total)
    })

    const download = (answer: ScriptedAnswer) => page.evaluate((url) => sessionProbe.download(url), answerWith(answer))
    const file = { type: 'application/pdf', body: '%PDF 甲', disposition: 'attachment; filename=%E7%94%B2.pdf' }
    expect(await download(file)).toEqual({ value: { name: '甲.pdf', text: '%PDF 甲' } })
    expect(await download({ body: '{"message":"未准备好"}' })).toEqual(failed('未准备好'))
    expect(await download({ type: 'application/json; charset=utf-8', body: '{"data":"d"}' })).toEqual(failed('d'))
    expect(await download({ type: 'application/pdf' })).toEqual(failed('下载失败'))

    for (const secret of SECRETS) expect(exposed()).not.toContain(secret)
  })

  test('event streams arrive whole and in order, however they are cut', async () => {
    const { page, exposed } = await open(road)
    expect(await stream(page, '/stream', { count: 10_000 }, TOKENS)).toEqual([...updates(10_000), 'close'])

    const granted = { ...TOKENS, config: { binary_json: true }, ptoken: 'p', ptokenCompareId: '12' }
    const named = { event: 'message', data: { cmp_id: '12' } }
    expect(await stream(page, '/stream', { count: 300 }, granted)).toEqual([named, ...updates(300), 'close'])

    expect(await stream(page, '/stream', { count: 3, status: 401 }, TOKENS)).toEqual(['error'])
    expect(await stream(page, '/drop', {}, TOKENS)).toEqual(['error'])

    const afterCancel = road === 'browser' ? ['error'] : []
    expect(await stream(page, '/stream', { count: 2000 }, TOKENS, 2)).toEqual([...updates(2), ...afterCancel])

    for (const secret of SECRETS) expect(exposed()).not.toContain(secret)
  })
})

test("the desktop page's fetch reaches servers through the main process, and its own files directly", async () => {
  const { page, server } = await open('desktop')
  const pageFetch = (address: string, options: { method: string; headers?: [string, string][]; body?: string }) =>
    page.evaluate((given) => sessionProbe.fetch(given.address, given.options), { address, options })

  const posted = await pageFetch(`${server}api/v1/echo`, {
    method: 'POST',
    headers: [['Content-Type', 'application/json']],
    body: '[1]',
  })
  expect(JSON.parse(posted.text).data).toEqual({ line: 'POST /echo', 'x-csrf-token': 'c1', json: [1] })

  const get = (answer: ScriptedAnswer) => pageFetch(`${server}api/v1${answerWith(answer)}`, { method: 'GET' })
  expect(await get({ status: 404, type: 'text/plain', body: 'no' })).toEqual({
    status: 404,
    type: 'text/plain',
    text: 'no',
  })
  expect(await get({ status: 204 })).toMatchObject({ status: 204, text: '' })
  expect(await pageFetch('index.html', { method: 'GET' })).toMatchObject({ text: pages['index.html'] })
})
