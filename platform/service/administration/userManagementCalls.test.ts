/*
 * Tests what an administrator's changes to an account do to its sessions, tokens and sign-in. Most
 * tests begin with setScene, which starts a service, adds "li" as the administrator and fetches a
 * pair of tokens for that account. Calls by token go through a fresh client, so no session can
 * stand in for the token. The last table checks that an ordinary user is refused on the
 * administrators' calls.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ManagedUser, ManagedUserConfig } from '@/session/protocol/ManagedUser'
import type { Paged } from '@/session/request/types'
import type { ApiTokens } from '@/session/signIn/api'

const RIGHTS = { enable_compare: true, compare_types: ['FILE'], api_token_enabled: true }

/** The administrator, and "li", whom the administrator has added. */
async function setScene(config: ManagedUserConfig = {}) {
  const service = await startTestService()
  const admin = await service.signInAs('admin')
  const user = { name: 'li', password: 'li', company: '远航', config: { ...RIGHTS, ...config } }
  const { id: uid } = await admin.call<ManagedUser>('POST /user_management', user)
  const tokens = await admin.call<ApiTokens>(`GET /token?uid=${uid}`)
  /** The error type of a call by token, or "ok". */
  const byToken = async (call: string, token = tokens.access_token) => {
    // fetch refuses a body on a GET, so only a POST gets one.
    const body = call.startsWith('POST') ? {} : undefined
    const answer = await (
      await new ApiClient(service.url).fetch(call, body, { authorization: `Bearer ${token}` })
    ).json()
    return answer.type ?? answer.status
  }
  return { service, admin, uid, tokens, byToken }
}

// signIn is the error type that the next sign-in must give, and a row without change deletes the
// account. A deleted account gives the same 103 as a wrong password.
test.each([
  { name: 'disabling', change: { status: 0 }, signIn: 107 },
  { name: 'a new password', change: { password: 'other' }, signIn: 103 },
  { name: 'deleting', signIn: 103 },
  { name: 'the expiry', change: { expire: 1000.999 }, signIn: 102 },
])('$name ends the session, the token and the sign-in', async ({ change, signIn }) => {
  const { service, admin, uid, byToken } = await setScene()
  // Signed in before the change, so the test shows an open session being ended and not merely a
  // new one refused.
  const li = await service.signInAs('li')
  await (change
    ? admin.call('PUT /user_management', { uid, ...change })
    : admin.call(`DELETE /user_management?uid=${uid}`))
  expect((await li.fetch('GET /user/info')).status).toBe(401)
  expect(await byToken('GET /user/info')).not.toBe('ok')
  await expect(new ApiClient(service.url).signIn('li')).rejects.toMatchObject({ type: signIn })
})

test('a lock outlasts a restart, and holds for the QR code too', async () => {
  const { service, admin, uid } = await setScene()
  await admin.call('PUT /user_management', { uid, status: 0 })
  await service.close()
  // Runs on the first service's data folder, so the lock must have been read back from there.
  const visitor = new ApiClient((await startTestService({ dataDir: service.dataDir, scanAs: 'li' })).url)
  await expect(visitor.signIn('li')).rejects.toMatchObject({ type: 107 })
  const { query_id } = await visitor.call<{ query_id: string }>('GET /subscribe-login-qrcode')
  const check = await visitor.fetch(`GET /check-login?query_id=${query_id}`)
  // By QR code the refusal is a plain 403 without an error type, unlike the 107 of the password.
  expect([check.status, (await check.json()).type]).toEqual([403, undefined])
})

test.each([{ status: 0 }, { expire: 1000 }])('after %o an open list stream tells nothing more', async (change) => {
  const { service, admin, uid } = await setScene()
  const li = await service.signInAs('li')
  const { id } = await li.call<{ id: number }>('POST /compares/new', {})
  // Opened while the account is still allowed in.
  const stream = await li.fetch('POST /compares', { sse: true })
  await admin.call('PUT /user_management', { uid, ...change })
  // Changes li's comparison after the lock or expiry; the open stream must not report it.
  await admin.call(`POST /share/${id}`)
  // text() resolves when the stream has closed, so this also demands that the change closes it.
  expect(await stream.text()).not.toContain('event: update')
})

test('an edit merges, names stay unique, ids are not used again, and nobody locks themselves out', async () => {
  const { admin, uid } = await setScene({ sale_email: 'a@b.cn' })
  // Only one field of config is sent; the others must stay as they were, as the next line expects.
  await admin.call('PUT /user_management', { uid, status: 0, config: { enable_compare: false } })
  const config = { ...RIGHTS, enable_compare: false, sale_email: 'a@b.cn' }
  expect(await admin.call<Paged<ManagedUser>>('GET /user_management?name=LI')).toEqual({
    total: 1,
    items: [{ id: uid, origin_id: 'li', role: 1, status: 0, expire: null, company: '远航', config }],
  })
  // The spaces must be trimmed before names are compared, or this would pass as a new name.
  await expect(admin.call('POST /user_management', { name: ' li ', password: 'x' })).rejects.toThrow('用户名已存在')
  await admin.call(`DELETE /user_management?uid=${uid}`)
  // Deleting frees the name but not the id. uid + 1 also shows that the refused attempt above used
  // up no id.
  await expect(admin.call('POST /user_management', { name: 'li', password: 'x' })).resolves.toMatchObject({
    id: uid + 1,
  })

  // The administrator's own account, which may be neither locked, demoted nor deleted by its
  // holder.
  const { id } = await admin.call<{ id: number }>('GET /user/info')
  await expect(admin.call('PUT /user_management', { uid: id, status: 0 })).rejects.toThrow('自己')
  await expect(admin.call('PUT /user_management', { uid: id, role: 1 })).rejects.toThrow('自己')
  await expect(admin.call(`DELETE /user_management?uid=${id}`)).rejects.toThrow('自己')
})

test('a password by e-mail lies in the outbox, and is made anew only for a resend or new recipients', async () => {
  const { service, admin, uid } = await setScene({ pwd_send_type: 2, email: 'li@farway.cn' })
  const outbox = join(service.dataDir, 'outbox')
  // File names begin with the time in milliseconds, so sorting them as text puts the messages in
  // order of time.
  const messages = () =>
    readdirSync(outbox)
      .sort()
      .map((name) => readFileSync(join(outbox, name), 'utf8'))
  const signInBy = (message: string) => new ApiClient(service.url).signIn('li', /密码：(\w+)/.exec(message)?.[1])
  await signInBy(messages()[0])

  // This edit leaves the recipients as they are and must send nothing; the next adds one and sends
  // a second message, and the resend makes the third. Hence three messages, the last two to both
  // addresses.
  await admin.call('PUT /user_management', { uid, config: { email: 'li@farway.cn', sale_email: null } })
  await admin.call('PUT /user_management', { uid, config: { sale_email: 'wang@farway.cn' } })
  await admin.call(`POST /user_management/${uid}/send-reset-pwd-email`)
  const both = 'To: li@farway.cn, wang@farway.cn'
  expect(messages().map((message) => message.split('\r\n')[0])).toEqual(['To: li@farway.cn', both, both])
  // The third message has replaced this password, so only the newest one opens a session.
  await expect(signInBy(messages()[1])).rejects.toMatchObject({ type: 103 })
  await signInBy(messages()[2])
})

test('a pair of tokens stays until it is refreshed, runs out, or API access is switched off', async () => {
  const { service, admin, uid, tokens, byToken } = await setScene({ api_token_expire_seconds: 86_400 })
  // li gets the same pair that the administrator was given: asking for tokens does not renew them.
  expect(await (await service.signInAs('li')).call('GET /token')).toEqual(tokens)
  // Sends the first pair's refresh token each time, which is what lets the calls below show when
  // that token stops working.
  const refresh = (generate_refresh_token: boolean) =>
    new ApiClient(service.url).call<ApiTokens>('POST /refresh-token', { ...tokens, generate_refresh_token })

  // 86,400 seconds are 86,400,000 milliseconds, so the clock stands just where the access token's
  // life ends.
  vi.setSystemTime(Date.now() + 86_400_000)
  onTestFinished(() => void vi.useRealTimers())
  expect(await byToken('GET /user/info')).toBe(901)
  const second = await refresh(false)
  // The replaced token is now unknown (900), where before the refresh it was expired (901).
  expect([await byToken('GET /user/info'), await byToken('GET /user/info', second.access_token)]).toEqual([900, 'ok'])
  // Asking for a new refresh token uses up the old one, so the following attempt with it fails
  // with 905. The refresh before kept it, which is why this one still works.
  const third = await refresh(true)
  await expect(refresh(false)).rejects.toMatchObject({ type: 905 })

  await admin.call('PUT /user_management', { uid, config: { api_token_enabled: false } })
  // Switching API access off ends even a token that has just been issued, and no new pair can be
  // fetched.
  expect(await byToken('GET /user/info', third.access_token)).toBe(900)
  await expect(admin.call(`GET /token?uid=${uid}`)).rejects.toMatchObject({ httpStatus: 409 })
})

test('an account that gets tokens without anybody having granted them is listed with API access', async () => {
  const { service, admin } = await setScene()
  // This account was not added by the administrator, so nobody has set its API access before it
  // asks for tokens.
  expect((await service.api.fetch('GET /token')).status).toBe(200)
  const { items } = await admin.call<Paged<ManagedUser>>('GET /user_management?name=local')
  expect(items).toMatchObject([{ config: { api_token_enabled: true } }])
})

test('a token with an endpoint list opens those calls only, and no session', async () => {
  const { byToken } = await setScene({ api_token_allow_endpoints: ['DiffStatusHandler.get'] })
  // The listed endpoint is the first call; the others must give 903. Among them are the calls for
  // tokens and for a session, through which a limited token could otherwise gain wider rights.
  const calls = ['POST /compares', 'POST /compares/1', 'GET /compares/1/data', 'GET /token', 'POST /jwt-token/login']
  expect(await Promise.all(calls.map((call) => byToken(call)))).toEqual(['ok', 903, 903, 903, 903])
})

test.each([
  'GET /user_management',
  'POST /user_management',
  'PUT /user_management',
  'DELETE /user_management?uid=2',
  'POST /user_management/2/send-reset-pwd-email',
  'GET /token?uid=2',
  'GET /users',
  'GET /files?uid=2',
  'GET /general-dashboard',
  'POST /statistics',
  'GET /statistics/company',
  'GET /compares/waiting',
  'PUT /compares/adjust-priority',
])('%s is for administrators', async (call) => {
  const { api } = await startTestService()
  // The calls carry no body, so a 403 also shows that the role is checked before the input is
  // parsed.
  await expect(api.call(call)).rejects.toMatchObject({ httpStatus: 403, type: 108 })
})
