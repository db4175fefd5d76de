import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { typeset } from './fixtures/typeset'
import { openBrowser, startWebService } from './harness/openBrowser'
import { button } from './harness/pageSteps'
import { serveHttp } from './harness/serveHttp'
import { holdScan, routeOf, signInByForm, signOutByMenu, userButton } from './harness/signInSteps'

const UNAUTHORIZED = 'Failed to load resource: the server responded with a status of 401 (Unauthorized)'

/** The API calls of a page from now on, as "GET /config". */
function recordCalls(page: Page): string[] {
  const calls: string[] = []
  page.on('request', (request) => {
    const path = /\/tavrelle\/api\/v1(\/.*)/.exec(request.url())?.[1]
    if (path) calls.push(`${request.method()} ${path}`)
  })
  return calls
}

describe('signing in', () => {
  test('a first visit: a light page, the agreement to read, the QR code, the frame', async () => {
    const service = await startWebService()
    const scan = holdScan(service)
    const { page, problems } = await openBrowser(service)
    const scripts: Promise<Buffer>[] = []
    page.on('response', (response) => response.request().resourceType() === 'script' && scripts.push(response.body()))
    await page.goto('')
    await page.getByAltText('二维码').waitFor()

    const loaded = await Promise.all(scripts)
    expect(loaded.reduce((sum, script) => sum + gzipSync(script).length, 0)).toBeLessThan(300_000)
    expect(
      Buffer.concat(loaded)
        .toString()
        .match(/ElTable|ElDatePicker|PDFViewer|tormel\.wasm/),
    ).toBeNull()

    await page.getByRole('button', { name: '《用户协议》' }).click()
    const agreement = page.getByRole('dialog', { name: '用户协议' })
    await expect
      .poll(() => agreement.locator('h3').allTextContents())
      .toEqual(['一、服务方式', '二、用户声明与承诺', '三、隐私保护', '四、免责声明'])
    expect(await agreement.getByRole('checkbox').count()).toBe(0)
    await agreement.getByRole('button', { name: '关闭此对话框' }).click()
    await agreement.waitFor({ state: 'detached' })

    // unticked, the code is hidden, but a scan that was made before still counts
    await page.getByText('同意', { exact: true }).click()
    await page.getByText('请在勾选《用户协议》后再扫码登录').waitFor()
    expect(await page.getByAltText('二维码').count()).toBe(0)
    const crmSignOn = page.waitForResponse(/\/crm\/api\/v1\/sign-on/)
    scan()
    await userButton(page).waitFor()
    await crmSignOn
    expect(routeOf(page)).toMatch(/^\/projectList/)
    expect(await page.locator('nav .lit').innerText()).toBe('文档比对')
    expect(await page.getByRole('dialog', { name: '用户协议' }).count()).toBe(0)
    expect(problems).toEqual([UNAUTHORIZED])
  })

  test('after the account form the agreement must be accepted, once', async () => {
    const service = await startWebService()
    const { page } = await openBrowser(service)
    await page.goto('#/account-login')
    await signInByForm(page)

    const agreement = page.getByRole('dialog', { name: '用户协议' })
    const accept = agreement.getByRole('button', { name: '同意，立即使用系统' })
    expect(await accept.isDisabled()).toBe(true)
    expect(await agreement.getByRole('button').count()).toBe(1)
    await page.keyboard.press('Escape')
    await page.mouse.click(5, 400)
    await agreement.getByText('点击勾选').click()

    service.faults.add({ call: /service-agreement/, fail: { status: 500, message: '暂时无法保存' }, times: 1 })
    await accept.click()
    await page.getByText('暂时无法保存').waitFor()
    await accept.click()
    await agreement.waitFor({ state: 'detached' })
    expect(await service.api.call('GET /user/info')).toMatchObject({ show_service_agreement: false })
  })

  test('a session that ends under the agreement uncovers the sign-in page', async () => {
    const service = await startWebService()
    holdScan(service)
    const { page } = await openBrowser(service)
    await page.goto('#/account-login')
    await signInByForm(page)
    await page.getByText('点击勾选').click()
    // no earlier, or a call in the background would notice it first
    await page.route('**/service-agreement', (route) => {
      service.endSessions()
      return route.continue()
    })
    await page.getByRole('button', { name: '同意，立即使用系统' }).click()
    await page.getByAltText('二维码').waitFor()
    expect(await page.getByRole('dialog', { name: '用户协议' }).count()).toBe(0)
  })

  test.each([
    { way: 'as a bearer token', config: {}, address: '#/nowhere?a=1&access_token=TOKEN', exchanges: 0 },
    {
      way: 'exchanged for a session',
      config: { api_allow_bearer_token: false },
      address: '?token=TOKEN#/nowhere?a=1',
      exchanges: 1,
    },
  ])('an access token in the address signs in $way and is removed', async ({ config, address, exchanges }) => {
    const service = await startWebService({ config })
    const { access_token } = await service.api.call<{ access_token: string }>('GET /token')
    const { page, problems } = await openBrowser(service)
    const calls = recordCalls(page)
    await page.goto(address.replace('TOKEN', access_token))
    await page.getByText('页面未找到或无权限浏览').waitFor()
    expect(page.url()).toBe(`${service.url}#/nowhere?a=1`)
    expect(calls.filter((call) => call === 'POST /jwt-token/login')).toHaveLength(exchanges)
    // the customer service knows a user by the session only
    await page.getByRole('button', { name: exchanges ? '联系客服' : '联系商务' }).waitFor()
    expect(problems).toEqual(exchanges ? [] : [UNAUTHORIZED, expect.stringContaining('CRM sign-on was refused')])
  })

  test('the page appears without its first CSRF token, and a build with error tracking reports what fails next', async () => {
    const service = await startWebService()
    const settings = { ENABLE_ERROR_TRACK: 'true', ERROR_TRACK_ENDPOINT: 'https://key@errors.example/4' }
    const { page, context } = await openBrowser(service, { signedIn: true, settings })
    const reports: (string | null)[] = []
    await context.route('https://errors.example/**', (route) => {
      reports.push(route.request().postData())
      return route.fulfill({ json: {} })
    })
    service.faults.add({ call: /csrf_token/, fail: { status: 500 }, times: 1 })
    await page.goto('')
    await userButton(page).waitFor()

    await context.route('**/compares/1*', (route) => route.fulfill({ status: 500, json: { message: '磁盘已满' } }))
    await page.goto('#/diffResult/1')
    await expect.poll(() => reports).toContainEqual(expect.stringContaining('磁盘已满'))
  })

  test.each([
    { who: 'a visitor', signedIn: false, edition: 'SAMBRO', call: /./ },
    { who: 'a signed-in user', signedIn: true, edition: 'SAMBRO', call: /user.info/ },
    { who: 'a signed-in user', signedIn: true, edition: 'ORBEL', call: /user.info/ },
  ])('$who of $edition who started without a connection goes on once there is one', async (start) => {
    const service = await startWebService({ scanDelay: 0 })
    const settings = { APP_DIST: start.edition }
    const { page } = await openBrowser(service, { signedIn: start.signedIn, settings })
    const reconnect = service.faults.add({ call: start.call, fail: { status: 502 } })
    await page.goto('#/repeatCheck?page=1')
    await button(page, '重试').click()
    await page.reload()
    await button(page, '重试').waitFor()
    expect(routeOf(page)).toBe('/repeatCheck?page=1')
    reconnect()
    await button(page, '重试').click()
    await userButton(page).waitFor()
    expect(routeOf(page)).toMatch(/^\/repeatCheck/)
  })
})

describe('no address is lost', () => {
  const DEEP_LINK = '/some/where?name=%E5%90%88%E5%90%8C%26x&page=2'
  const redirectOf = (page: Page) => new URL(routeOf(page), 'http://route').searchParams.get('redirect')

  test('a deep link outlasts the sign-in and reloads, before and after', async () => {
    const service = await startWebService()
    const scan = holdScan(service)
    const { page } = await openBrowser(service)
    await page.goto(`#${DEEP_LINK}`)
    await page.getByAltText('二维码').waitFor()
    await page.reload()
    await page.getByAltText('二维码').waitFor()
    expect(redirectOf(page)).toBe(DEEP_LINK)

    scan()
    await page.getByText('页面未找到或无权限浏览').waitFor()
    await page.reload()
    await page.getByText('页面未找到或无权限浏览').waitFor()
    expect(routeOf(page)).toBe(DEEP_LINK)
    expect(await page.getByRole('banner').count()).toBe(0)

    const entries = await page.evaluate(() => history.length)
    await page.getByRole('button', { name: '返回' }).click()
    await userButton(page).waitFor()
    expect(await page.evaluate(() => history.length)).toBe(entries)
  })

  test('signing out, going back, and a second window whose session has ended with it', async () => {
    const service = await startWebService()
    const scan = holdScan(service)
    const { page, context } = await openBrowser(service, { signedIn: true })
    const second = await context.newPage()
    await Promise.all([page.goto(''), second.goto('#/projectList?page=1&size=20')])
    await userButton(second).waitFor()
    await page.bringToFront()

    service.faults.add({ call: /logout/, fail: { status: 500, message: '退出未完成' }, times: 1 })
    await signOutByMenu(page)
    await page.getByText('退出未完成').waitFor()
    // the toast covers the menu, unless it has closed by itself meanwhile
    await page.evaluate(() => document.querySelector<HTMLElement>('.el-notification__closeBtn')?.click())
    await page.getByRole('menuitem', { name: '退出' }).waitFor({ state: 'hidden' })
    await signOutByMenu(page)
    await page.getByAltText('二维码').waitFor()
    expect(routeOf(page)).toBe('/login')

    await page.goBack()
    await expect.poll(() => redirectOf(page)).toMatch(/^\/projectList/)
    expect(await userButton(page).count()).toBe(0)
    await page.close()

    // opening the menu asks the server, unless a request of the screen has noticed first
    await second.evaluate(() => document.querySelector<HTMLElement>('.user-dropdown button')?.click())
    await second.getByAltText('二维码').waitFor()
    expect(redirectOf(second)).toMatch(/^\/projectList\?.*size=20/)
    scan()
    await userButton(second).waitFor()
    expect(routeOf(second)).toMatch(/^\/projectList\?.*size=20/)
  })

  test("signing in again in one tab leaves the other working; another user's sign-in loads it anew", async () => {
    const service = await startWebService()
    await service.api.call('POST /similarity/projects', { name: '滨江路' })
    service.accounts.create({ origin_id: 'Li' }, 'Li')
    const { page, context } = await openBrowser(service, { signedIn: true })
    const second = await context.newPage()
    await second.goto('')
    await userButton(second).waitFor()
    const entry = (name: string) => second.getByRole('banner').getByRole('link', { name })

    async function signInAgain(name: string) {
      service.endSessions()
      await page.goto('about:blank')
      await page.goto('#/account-login')
      await signInByForm(page, name)
      await page.locator('.inline-upload').waitFor()
    }

    await signInAgain('local')
    await second.bringToFront()
    await entry('文档查重').click()
    await second.getByText('滨江路').waitFor()
    await entry('文档比对').click()
    await second.locator('.inline-upload').waitFor()
    expect(await userButton(second).count()).toBe(1)

    // reading alone would never tell the tab whose documents it gets
    await entry('文档查重').click()
    await signInAgain('Li')
    await second.getByRole('banner').getByRole('button', { name: 'Li' }).waitFor()
    await second.getByText('暂无数据').waitFor()
    expect(routeOf(second)).toMatch(/^\/repeatCheck/)
  })

  test('a user without any function can sign out', async () => {
    const service = await startWebService({ config: { enable_diff: false, enable_similarity: false } })
    holdScan(service)
    const { page } = await openBrowser(service, { signedIn: true })
    await page.goto('')
    await page.getByText('当前用户没有功能权限').waitFor()
    await page.getByRole('button', { name: '退出' }).click()
    await page.getByAltText('二维码').waitFor()
  })

  test('the common route set, whose guard sends nobody to sign-in, follows the 401 there', async () => {
    const service = await startWebService()
    const settings = { APP_DIST: 'NEMBRA', APP_CUSTOM_ROUTE: '' }
    const { page } = await openBrowser(service, { settings })
    await page.goto(`#${DEEP_LINK}`)
    await signInByForm(page)
    await page.getByText('页面未找到或无权限浏览').waitFor()
    expect(routeOf(page)).toBe(DEEP_LINK)
    // the edition's own sheet wins over the base sheet
    const primary = () => getComputedStyle(document.body).getPropertyValue('--el-color-primary')
    await expect.poll(() => page.evaluate(primary)).toBe('#b3262e')
  })
})

test('what could not be fetched can be asked for again: the first screen, a dialog, another screen', async () => {
  const service = await startWebService()
  const { page, context } = await openBrowser(service, { signedIn: true })
  const retry = button(page, '重试')
  const code = '**/assets/ProjectList-*.js'
  await page.route(code, (route) => route.abort())
  await page.goto('')
  await retry.waitFor()
  await page.unroute(code)
  await retry.click()
  await retry.waitFor({ state: 'detached' })

  await button(page, '联系客服').waitFor()
  await context.setOffline(true)
  await button(page, '联系客服').click()
  await retry.waitFor()
  await page.getByRole('navigation').getByText('文档查重').click()
  await retry.click()
  await retry.waitFor()
  await context.setOffline(false)
  await retry.click()
  await page.getByRole('textbox', { name: '反馈内容' }).waitFor()
  await page.getByText('项目ID').first().waitFor()
  await retry.waitFor({ state: 'detached' })
})

test('only the embedding page may open a result; the address picks the theme', async () => {
  const service = await startWebService()
  const { page } = await openBrowser(service, { signedIn: true })
  const body = `<iframe src="./#/nowhere?theme=dark" width="900" height="600"></iframe>`
  await page.route('**/host', (route) => route.fulfill({ contentType: 'text/html', body }))
  await page.goto('host')
  const [frame] = page.mainFrame().childFrames()
  await frame.locator('body.dark .app-frame.dark').waitFor()

  const event = 'tavrelle-open-diff-result'
  await page.evaluate((event) => frames[0].postMessage({ event, data: '7/../8' }), event)
  // sent last, it would win if it were heard
  await frame.evaluate((event) => postMessage({ event, data: 'forged' }), event)
  await frame.waitForURL(/diffResult/)
  expect(frame.url()).toContain('#/diffResult/7%2F..%2F8')
  expect(await frame.locator('body.dark').count()).toBe(1)
})

test('ELDRIN: the embedding page opens a result again that was left by its "back"', async () => {
  const service = await startWebService()
  const [left, right] = await Promise.all([typeset(['甲方付款。']), typeset(['乙方付款。'])])
  const { id } = await service.api.compare({ left, right })
  const { page } = await openBrowser(service, { signedIn: true, settings: { APP_DIST: 'ELDRIN' } })
  const body = `<iframe src="./#/diffResult/${id}" width="1200" height="700"></iframe>`
  await page.route('**/host', (route) => route.fulfill({ contentType: 'text/html', body }))
  await page.goto('host')
  const frame = page.frameLocator('iframe')
  const mark = frame.locator('.annotation.active').first()
  for (const openAgain of [
    `frames[0].postMessage({ event: 'tavrelle-open-diff-result', data: ${id} })`,
    'document.querySelector("iframe").src = frames[0].location.href',
  ]) {
    await mark.waitFor()
    await frame.getByRole('button', { name: '返回' }).click()
    await mark.waitFor({ state: 'detached' })
    await page.evaluate(openAgain)
  }
  await mark.waitFor()
})

test('a result opens in a foreign page, where the browser denies it its storage', async () => {
  const service = await startWebService()
  const [left, right] = await Promise.all([typeset(['甲方付款。']), typeset(['乙方付款。'])])
  const { id } = await service.api.compare({ left, right })
  const { access_token } = await service.api.call<{ access_token: string }>('GET /token')
  const { page } = await openBrowser(service)
  const source = `${service.url}#/iframeDiffResult/${id}?access_token=${access_token}`
  const host = await serveHttp((_, response) => {
    response.setHeader('content-type', 'text/html').end(`<iframe src="${source}" width="1200" height="700"></iframe>`)
  })
  // Firefox refuses this too
  await page.addInitScript(() => {
    window.BroadcastChannel = class extends BroadcastChannel {
      constructor(name: string) {
        super(name)
        throw new DOMException('The operation is insecure.', 'SecurityError')
      }
    }
  })
  // another site than the service's
  await page.goto(host.replace('127.0.0.1', 'localhost'))
  await page.frameLocator('iframe').locator('.annotation.active').first().waitFor()
})
