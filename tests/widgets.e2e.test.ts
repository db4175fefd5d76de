import type { Locator, Page, Route } from 'playwright-core'
import { toBuffer } from 'qrcode'
import { expect, test } from 'vitest'
import { makePdf } from './fixtures/makePdf'
import { launchDesktop } from './harness/launchDesktop'
import { openBrowser, startWebService } from './harness/openBrowser'
import { button, toast } from './harness/pageSteps'
import { holdScan, signInByForm, signOutByMenu, userButton } from './harness/signInSteps'
import type { TestService } from './harness/startTestService'
import { dropFiles, writeDocuments } from './harness/uploadPair'

/** The staff answers only when a test says so. */
const QUIET_STAFF = { staffDelay: 600_000 }
const PICTURE = await toBuffer('picture', { width: 120 })

const bar = (page: Page) => page.getByRole('toolbar', { name: '客户服务' })
const editor = (page: Page) => page.getByRole('textbox', { name: '反馈内容' })
const widthOf = (picture: Locator) => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)

function paste(page: Page, content: string | { name: string; type: string }) {
  return editor(page).evaluate(
    (area, { content, bytes }) => {
      const clipboardData = new DataTransfer()
      if (typeof content === 'string') clipboardData.setData('text/plain', content)
      else clipboardData.items.add(new File([new Uint8Array(bytes)], content.name, content))
      area.dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }))
    },
    { content, bytes: [...PICTURE] },
  )
}

async function inBrowser(service: TestService) {
  const browser = await openBrowser(service, { signedIn: true })
  await browser.page.goto('')
  return browser
}

async function onDesktop(service: TestService) {
  await service.api.call('POST /user/service-agreement')
  const desktop = await launchDesktop({ server: service.url })
  await userButton(desktop.page).waitFor()
  return desktop
}

const ROADS = [
  { road: 'browser', open: inBrowser },
  { road: 'desktop', open: onDesktop },
]

test.each(ROADS)('$road: a feedback, its answer, a reply and the end, kept over a restart', async ({ open }) => {
  const service = await startWebService(QUIET_STAFF)
  const { page } = await open(service)
  await button(bar(page), '联系客服').click()
  await editor(page).click()
  await paste(page, '无法\n导出[12]')
  await page.keyboard.press('ArrowLeft')
  await button(page, '表情').click()
  await page.locator('emoji-picker input').click()
  await page.keyboard.type('嘿嘿')
  await page.getByRole('option', { name: /😀/ }).click()
  await page.locator('emoji-picker').waitFor({ state: 'detached' })
  await page.locator('#input:focus').waitFor()
  await paste(page, { name: 'image.png', type: 'image/png' })
  await editor(page).locator('img').waitFor()
  await editor(page).press('Control+Enter')
  await page.getByText('反馈已提交').waitFor()

  service.staff.reply(1, '请重试')
  await button(page.getByRole('dialog'), '反馈记录').click()
  await expect.poll(() => button(bar(page), '反馈记录').innerText()).toBe('1')
  await page.getByText('无法导😀出[图片]').click()
  await page.getByText('请重试').waitFor()
  await expect.poll(() => button(bar(page), '反馈记录').innerText()).toBe('')
  await editor(page).fill('好了')
  await button(page, '发送').click()
  await page.locator('.bubble', { hasText: '好了' }).waitFor()
  await button(page, '结束工单').click()
  await button(page, '确认').click()
  await toast(page, '当前工单已结束！')

  await service.close()
  const again = (await open(await startWebService({ ...QUIET_STAFF, dataDir: service.dataDir }))).page
  await button(bar(again), '反馈记录').click()
  await again.getByText('已处理').click()
  await expect.poll(() => again.locator('.bubble').allInnerTexts()).toEqual(['无法导😀出', '请重试', '好了'])
  await expect.poll(() => widthOf(again.locator('.bubble img'))).toBe(120)
  expect(await button(again, '工单已结束').isDisabled()).toBe(true)
  expect(await editor(again).count()).toBe(0)
})

test('the bar is dragged by its grip and returns at a resize; help and human service', async () => {
  const { page, problems } = await inBrowser(await startWebService())
  await bar(page).hover({ position: { x: 20, y: 8 } })
  await page.mouse.down()
  await page.mouse.move(321, 209)
  await page.mouse.up()
  await page.mouse.move(500, 500)
  expect(await bar(page).boundingBox()).toMatchObject({ x: 300, y: 200 })
  await page.setViewportSize({ width: 1200, height: 700 })
  await expect
    .poll(() =>
      bar(page)
        .boundingBox()
        .then((box) => box && [box.x + box.width, box.y + box.height]),
    )
    .toEqual([1200 - 30, 700 - 80])

  await button(bar(page), '联系客服').click()
  await button(page, '合同比对').click()
  await toast(page, '尚未配置帮助中心的地址')
  // a Saturday and a Monday to come: the framework ignores events that are older than their listener
  await page.clock.setFixedTime('2100-01-02T12:00+08:00')
  await button(page, '联系产品经理').click()
  await toast(page, '请您在工作时间（9:30-18:30）联系')
  await page.clock.setFixedTime('2100-01-04T12:00+08:00')
  await button(page, '联系产品经理').click()
  await expect.poll(() => widthOf(page.getByAltText('人工客服微信'))).toBeGreaterThan(0)
  expect(problems).toEqual([])
})

test('an announcement pops up once; hostile markup shows its text and does nothing else', async () => {
  const hostile = `<script>document.title = 'taken'</script><img src=x onerror="document.title = 'taken'">
<style>body { display: none }</style><iframe src="/taken"></iframe><a href="javascript:document.title = 'taken'">点我</a>`
  const service = await startWebService(QUIET_STAFF)
  service.staff.announce({ title: '<b>新版本</b>', content: `${hostile}\n\n**更快**，[详情](https://news.test/1)` })
  const { page, problems } = await inBrowser(service)
  const opened: string[] = []
  await page.exposeFunction('open', (address: string) => opened.push(address))
  await page.getByRole('heading', { name: '<b>新版本</b>' }).waitFor()
  await page.getByText('点我').click()
  await page.getByText('详情').click()
  await expect.poll(() => opened).toEqual(['https://news.test/1'])

  await button(bar(page), '联系客服').click()
  await editor(page).fill('问题')
  await button(page, '提交').click()
  await page.getByText('反馈已提交').waitFor()
  service.staff.reply(1, hostile)
  await button(bar(page), '反馈记录').click()
  await page.getByText('处理中').click()
  await page.getByText('点我').click()
  expect(await editor(page).innerText(), 'the submitted text is not offered as a reply').toBe('')
  expect(await page.locator('.bubble :is(script, img, style, iframe, [href])').count()).toBe(0)
  expect(await page.title()).not.toBe('taken')
  expect(problems).toEqual([])

  await button(page, '关闭窗口').click()
  holdScan(service)
  await signOutByMenu(page)
  await button(page, '联系商务').hover()
  await page.getByAltText('商务微信').waitFor()
  await page.goto('#/account-login')
  const checked = page.waitForResponse(/\/announcements\?/)
  await signInByForm(page)
  await (await checked).finished()
  await button(bar(page), '公告记录').click()
  await page.getByRole('dialog', { name: '公告列表' }).waitFor()
  await button(page, '查看').click()
  await button(page, '返回“公告列表”').waitFor()
})

test('enterprise edition: announcements by pages, late and failing answers; pictures chosen and dropped', async () => {
  const service = await startWebService(QUIET_STAFF)
  for (let number = 1; number <= 21; number++)
    service.staff.announce({ title: `第${number}号`, content: '正文', is_expired: true })
  const { page } = await openBrowser(service, { signedIn: true, settings: { APP_DIST: 'ORBEL' } })
  await page.goto('')
  const titles = () => page.locator('.announcement-list .title').allInnerTexts()
  const turnTo = (number: number) => page.locator('.page-buttons').getByText(`${number}`, { exact: true }).click()
  await button(bar(page), '公告记录').click()
  await expect.poll(titles).toHaveLength(10)

  const secondPage = /\/announcements\?page=2/
  const held: Route[] = []
  await page.route(secondPage, (route) => void held.push(route))
  await turnTo(2)
  await turnTo(3)
  await expect.poll(titles).toEqual(['第1号'])
  const late = page.waitForResponse(secondPage)
  await held[0].continue()
  await (await late).finished()
  service.faults.add({ call: /^GET \/announcements\/1$/, times: 1, fail: { status: 500 } })
  await button(page, '查看').click()
  await page.getByText('获取数据失败').waitFor()
  await button(page, '返回“公告列表”').click()
  expect(await titles()).toEqual(['第1号'])

  await button(bar(page), '联系客服').click()
  const chooser = page.waitForEvent('filechooser')
  await button(page, '上传图片').click()
  await (await chooser).setFiles({ name: 'a.png', mimeType: 'image/png', buffer: PICTURE })
  await dropFiles(editor(page), writeDocuments({ 'a.pdf': PICTURE, 'b.png': PICTURE, 'c.png': PICTURE }))
  await expect.poll(() => editor(page).locator('img').count()).toBe(3)
  const order = page.waitForRequest(/\/v1\/work-orders$/)
  await button(page, '提交').click()
  expect((await order).postDataJSON()).toMatchObject({ source: 8 })
  expect(await page.locator('.el-notification').count()).toBe(0)
})

test.each(ROADS)(
  '$road: failures are told and keep the text; a call is repeated once after a 401',
  async ({ open }) => {
    const service = await startWebService(QUIET_STAFF)
    const { page } = await open(service)
    await button(bar(page), '联系客服').click()
    await editor(page).fill('问题')
    await paste(page, { name: 'a.png.gif', type: 'image/gif' })
    await toast(page, '仅支持jpg、jpeg、png格式的图片')
    service.faults.add({ call: /^POST \/image/, fail: { status: 502, message: '' } })
    await paste(page, { name: 'a.PNG', type: 'image/png' })
    await toast(page, '上传图片失败！')

    const call = /^POST \/work-orders/
    for (const [fault, message] of [
      [{ drop: true }, '未知错误'],
      [{ standIn: { type: 'html', body: '<html>' } }, /获取数据失败|网络错误/],
      [{ fail: { status: 401, message: '' } }, '授权过期，请重新登录'],
    ] as const) {
      const mend = service.faults.add({ call, ...fault })
      await button(page, '提交').press('Enter')
      await toast(page, message)
      expect(await editor(page).innerText()).toBe('问题')
      mend()
    }
    service.faults.add({ call, times: 1, fail: { status: 401 } })
    await button(page, '提交').press('Enter')
    await page.getByText('反馈已提交').waitFor()
  },
)

test.each(ROADS)('$road: invoices for a company and for a person', async ({ open }) => {
  const service = await startWebService()
  const document = await makePdf({ pages: ['A contract'] })
  await service.api.compare({ left: document, right: document })
  service.staff.addBill({ uid: 1, amount: 309.59, product: 8 })
  service.staff.addBill({ uid: 1, amount: 5, product: 42, created_utc: 1_000_000_000 })
  // asked for in the background, and once more when the dialog opens
  service.faults.add({ call: /^GET \/quorlet\/(csrf_token|configs)/, times: 1, fail: { status: 503 } })
  const { page } = await open(service)
  const dialog = page.getByRole('dialog', { name: '申请发票' })
  const orderNumbers = () => dialog.getByText(/^B-\d$/).allInnerTexts()
  const tick = (bill: string) => dialog.getByRole('row', { name: bill }).locator('.el-checkbox').click()
  async function chooseInvoices() {
    await userButton(page).click()
    await page.getByRole('menuitem', { name: '申请发票' }).click()
  }
  async function openDialog() {
    await dialog.waitFor({ state: 'hidden' })
    await expect.poll(() => page.locator('.invoice-list').count()).toBe(0)
    await page.locator('.el-notification').evaluateAll((notices) => notices.map((shown) => shown.remove()))
    await chooseInvoices()
  }
  async function choose(filter: string, name: string) {
    await dialog.locator('.el-form-item', { hasText: filter }).locator('.el-select').click()
    await page.getByRole('option', { name }).click()
  }

  await openDialog()
  await button(dialog, '同步订单').press('Enter')
  await expect.poll(orderNumbers).toEqual(['B-3', 'B-2', 'B-1'])
  await tick('B-2')
  expect(await button(dialog, '下一步').isDisabled()).toBe(true)
  await choose('时间：', '最近一周')
  await expect.poll(orderNumbers).toEqual(['B-3', 'B-1'])
  await choose('产品类型：', 'Tavrelle 企业版')
  await expect.poll(orderNumbers).toEqual(['B-1'])
  await tick('B-1')
  await button(dialog, '下一步').click()
  await dialog.getByLabel('发票抬头：').fill('远航公司')
  await dialog.getByLabel('公司税号：').fill('1230000012300000')
  await dialog.getByLabel('邮箱地址：').fill('a@b.cn')
  await dialog.getByText('我已阅读并同意').click()
  await dialog.getByText('请填写正确公司税号').waitFor()
  expect(await button(dialog, '申请开票').isDisabled()).toBe(true)
  await dialog.getByLabel('公司税号：').fill('1230000012300000AB')
  service.faults.add({ call: /^POST \/quorlet\/invoices/, times: 1, refuse: '开票系统维护中' })
  await button(dialog, '申请开票').click()
  await toast(page, '开票系统维护中')
  await button(dialog, '申请开票').click()

  await openDialog()
  await button(dialog, '同步订单').press('Enter')
  await toast(page, '同步订单成功！')
  await expect.poll(orderNumbers).toEqual(['B-3', 'B-2'])
  await expect.poll(() => dialog.locator('.el-loading-mask').count()).toBe(0)
  await dialog.locator('.select-all').click()
  await button(dialog, '下一步').click()
  await dialog.getByText('个人', { exact: true }).click()
  await dialog.getByLabel('姓名：').fill('张三')
  await dialog.getByLabel('邮箱地址：').fill('a@b.cn')
  await dialog.getByText('我已阅读并同意').click()
  await button(dialog, '申请开票').click()

  await openDialog()
  await choose('申请状态：', '已申请')
  await expect.poll(orderNumbers).toEqual(['B-3', 'B-2', 'B-1'])
  expect(await dialog.locator('tbody .el-checkbox').count()).toBe(0)
  await dialog.locator('.select-all').click()
  await toast(page, '已无可选项，请稍后再试。')

  service.faults.add({ call: /^POST \/quorlet\/bill/, fail: { status: 401, message: '' } })
  await button(dialog, '同步订单').press('Enter')
  await toast(page, '授权过期，请重新登录')
  await dialog.waitFor({ state: 'hidden' })
  await chooseInvoices()
  await button(dialog, '同步订单').press('Enter')
  await dialog.waitFor({ state: 'hidden' })
})

test('a half-filled application for an invoice outlasts a sign-in by the form, but is not there for another user', async () => {
  const service = await startWebService()
  service.staff.addBill({ uid: 1, amount: 10 })
  const other = await service.signInAs('other', { platform: 'wx', nickname: '本机用户' })
  await other.call('POST /user/service-agreement')
  const { page, context } = await inBrowser(service)
  const dialog = page.getByRole('dialog', { name: '申请发票' })
  const title = dialog.getByLabel('发票抬头：')
  async function openDialog() {
    await userButton(page).click()
    await page.getByRole('menuitem', { name: '申请发票' }).click()
  }
  await openDialog()
  await dialog.getByRole('row', { name: 'B-1' }).locator('.el-checkbox').click()
  await button(dialog, '下一步').click()
  await title.fill('远航公司')

  holdScan(service)
  for (const [user, text] of [
    ['local', '远航公司'],
    ['other', ''],
  ]) {
    await context.clearCookies()
    await page.goto('#/repeatCheck')
    await page.waitForURL(/login/)
    await page.goto('#/account-login')
    await signInByForm(page, user)
    await openDialog()
    expect(await title.inputValue()).toBe(text)
  }
})
