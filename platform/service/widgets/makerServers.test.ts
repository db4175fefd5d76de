/*
 * Calls the maker's servers over HTTP on a freshly started test service, and checks whom they
 * refuse, with which message, and what outlives a restart. `ask` merges the HTTP status into the
 * answer's body, so that a test can look at both. The ids in the calls rely on each service
 * starting empty and counting from 1.
 */
import { ApiClient } from '@tests/harness/ApiClient'
import { startTestService } from '@tests/harness/startTestService'
import { expect, test } from 'vitest'

/** Makes a call, such as "GET /v1/user/me", in the client's session. */
async function ask(client: ApiClient, call: string, body?: object, token?: string) {
  const response = await client.fetchMaker(call, body, token)
  // The HTTP status gets a name of its own because the invoice answers carry a `status` field in
  // their body.
  return { httpStatus: response.status, ...(await response.json()) }
}

test("orders and bills are their user's own, before administrators too", async () => {
  const service = await startTestService()
  await ask(service.api, 'POST /v1/work-orders', { content: '问题', source: 3, order_type: 1 })
  service.staff.addBill({ uid: 1, amount: 10 })
  // The order of the calls matters: the last one ends the order, and a reply after it would get
  // 409 instead of 200.
  const calls: [string, object?][] = [
    ['GET /v1/work-orders/1'],
    ['PUT /v1/work-orders/1/read'],
    ['POST /v1/work-order-replies', { content: '插话', work_order_id: 1 }],
    ['PUT /v1/work-orders/1', { status: 3 }],
  ]
  const admin = await service.signInAs('admin')
  for (const [call, body] of calls) {
    // Nobody signed in, an administrator and the owner, in the order of the expected 401, 404 and
    // 200.
    const clients = [new ApiClient(service.url), admin, service.api]
    const statuses = await Promise.all(clients.map(async (client) => (await ask(client, call, body)).httpStatus))
    expect(statuses, call).toEqual([401, 404, 200])
  }
  expect(await ask(admin, 'GET /v1/user/work-orders')).toMatchObject({ total: 0 })
  expect((await ask(admin, 'GET /v2/quorlet/bill')).data.bills).toEqual([])
})

test('an application is refused with its reason', async () => {
  const service = await startTestService()
  // The bills get the ids 1 to 3: one a cent below the minimum of 10, one exactly on it, and one
  // of another user.
  for (const bill of [
    { uid: 1, amount: 9.99 },
    { uid: 1, amount: 10 },
    { uid: 2, amount: 10 },
  ])
    service.staff.addBill(bill)
  const { csrf_token } = (await ask(service.api, 'GET /v2/quorlet/csrf_token')).data
  const form = { email: 'a@b.cn', tax: null, title: '张三', type: 'personal' }
  const apply = async (bills: number[], token = csrf_token) => {
    const { status, message } = await ask(service.api, 'POST /v2/quorlet/invoices', { ...form, bills }, token)
    return message ?? status
  }
  expect(await apply([2], 'wrong')).toBe('CSRF Token 无效')
  expect(await apply([1])).toBe('发票总金额须达到10元')
  // A bill named twice is refused, and does not count as 19.98 towards the minimum.
  expect(await apply([1, 1])).toBe('订单不存在')
  expect(await apply([2, 3])).toBe('订单不存在')
  // This success has to precede the last check, which needs bill 2 to be already applied for.
  // Together the two bills make 19.99, so the amount can't be the reason for that refusal.
  expect(await apply([2])).toBe('ok')
  expect(await apply([1, 2])).toBe('订单已申请过发票')
})

test.each([
  { name: 'a page called a.png', content: '<html>', message: '文件不是JPEG或PNG图片' },
  { name: 'a file beyond the limit', content: new Uint8Array(10 * 1024 ** 2 + 1), message: '图片不能超过 10 MB' },
])('$name is no picture', async ({ content, message }) => {
  const form = new FormData()
  // Both cases claim to be a PNG by type and name, so the refusal must come from the content or
  // its size.
  form.append('file', new Blob([content], { type: 'image/png' }), 'a.png')
  expect(await ask((await startTestService()).api, 'POST /v1/image', form)).toMatchObject({ message })
})

test('a feedback that a restart left unanswered gets its one answer; human service is not listed', async () => {
  // The long delay keeps the staff from answering before the service closes. The second service
  // opens the same data directory without a delay.
  const first = await startTestService({ staffDelay: 600_000 })
  await ask(first.api, 'POST /v1/work-orders', { content: '问题', source: 3, order_type: 1 })
  await ask(first.api, 'POST /v1/work-orders', { content: '', source: 3, order_type: 2 })
  await first.close()
  const { api } = await startTestService({ dataDir: first.dataDir, staffDelay: 0 })
  // An array in `toMatchObject` must match in length, so this proves a single listed order with a
  // single reply. Polling allows for the answer coming after the start.
  await expect
    .poll(() => ask(api, 'GET /v1/user/work-orders'))
    .toMatchObject({ items: [{ status: 2, work_order_replies: [{ is_read: false }] }] })
})
