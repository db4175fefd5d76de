import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { read, utils } from '@e965/xlsx'
import dayjs from 'dayjs'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { QueuedCompare } from '@/session/api/compareQueue'
import type { ManagedUser } from '@/session/protocol/ManagedUser'
import type { Paged } from '@/session/request/types'
import { makePdf } from './fixtures/makePdf'
import { ApiClient } from './harness/ApiClient'
import { createRepeatProject } from './harness/createRepeatProject'
import { type BrowserOptions, openBrowser, startWebService } from './harness/openBrowser'
import { button, download, toast } from './harness/pageSteps'
import { holdScan, routeOf, signInByForm } from './harness/signInSteps'
import type { TestService } from './harness/startTestService'
import { listLoaded, listRow, uploadPair } from './harness/uploadPair'

const left = await makePdf({ pages: ['价款为100万元。'] })
const right = await makePdf({ pages: ['价款为700万元。'] })

async function openAsAdmin(service: TestService, route: string, settings?: BrowserOptions['settings']) {
  const admin = await service.signInAs('admin')
  const browser = await openBrowser(service, { signedIn: admin, settings })
  await browser.page.goto(`#${route}`)
  return { ...browser, admin }
}

const press = (scope: Page | Locator, name: string) => button(scope, name).click()
const choose = (scope: Page | Locator, text: string) => scope.getByText(text, { exact: true }).click()
const field = (page: Page, label: string) => page.locator('.el-form-item', { hasText: label }).locator('input').first()

/** The texts of one column of the outermost table, or of all its cells. */
function cells(page: Page, column?: number) {
  const rows = page.locator('table').first().locator('> tbody > .list-row')
  return rows.locator(column ? `> td:nth-child(${column})` : '> td').allTextContents()
}

test('users whom the administrator adds see only their own; the administrator sees all and locks one out', async () => {
  const service = await startWebService({ scanAs: 'admin' })
  const { page, problems } = await openBrowser(service)
  await (await service.signInAs('admin')).call('POST /user/service-agreement')
  await page.goto('')
  await page.getByRole('banner').getByRole('button', { name: '管理员' }).waitFor()
  problems.length = 0
  await page.goto('#/userManagement')
  for (const name of ['li', '<b>wang</b>']) {
    await press(page, '新增用户')
    await field(page, '用户名').fill(name)
    await field(page, '密码').fill('typed-secret')
    await choose(page.getByRole('dialog'), '配置')
    await choose(page.getByRole('dialog'), '文档比对')
    await press(page, '确认')
    await listRow(page, name).waitFor()
  }

  async function compareAs(name: string, document: string) {
    await (await new ApiClient(service.url).signIn(name, 'typed-secret')).call('POST /user/service-agreement')
    const own = (await openBrowser(service)).page
    await own.goto('#/account-login')
    await signInByForm(own, name, 'typed-secret')
    const row = await uploadPair(own, { [document]: left, 'b.pdf': right })
    await row.getByRole('button', { name: '比对结果' }).waitFor()
    return own
  }
  const li = await compareAs('li', '李的合同.pdf')
  const wang = await compareAs('<b>wang</b>', '王的合同.pdf')
  await li.reload()
  await listRow(li, '李的合同').waitFor()
  expect([await listRow(li, '王的合同').count(), await listRow(wang, '李的合同').count()]).toEqual([0, 0])
  await li.goto('#/diffResult/2')
  await li.getByText('比对任务不存在').first().waitFor()
  await li.goto('#/userManagement')
  await li.getByText('页面未找到或无权限浏览').waitFor()

  await page.goto('#/sambroUserManagement?size=20')
  await listRow(page, 'wang').getByText('2 / 2').waitFor()
  await page.getByRole('navigation').getByText('二维码登录用户管理').click()
  await page.reload()
  await listRow(page, 'wang').waitFor()
  expect(routeOf(page)).toContain('size=20')
  await page.getByRole('link', { name: 'li', exact: true }).click()
  await listRow(page, '李的合同').waitFor()
  await page.reload()
  await page.getByRole('heading', { name: 'li 的文件列表' }).waitFor()
  expect((await download(page, () => choose(page, '李的合同.pdf'))).bytes).toEqual(Buffer.from(left))
  expect(String((await download(page, () => press(page, '导出结果'))).bytes)).toContain('xl/workbook.xml')
  await press(page, '比对结果')
  await page.locator('canvas').first().waitFor()

  holdScan(service)
  await wang.getByPlaceholder('请输入比对ID').fill('2')
  await page.goto('#/sambroUserManagement')
  // the reload afterwards doesn't look for half a word
  await page.getByPlaceholder('请输入搜索内容').fill('half a wo')
  await press(listRow(page, 'wang'), '封禁')
  await page.getByText('确定封禁用户：<b>wang</b> 吗？').waitFor()
  await press(page, '确定')
  await listRow(page, 'wang').getByRole('button', { name: '解封' }).waitFor()
  // by the keyboard: a request of the page's own may have led to the sign-in page already
  await wang.keyboard.press('Enter')
  await expect.poll(() => routeOf(wang)).toMatch(/login/)
  expect(readFileSync(join(service.dataDir, 'account.json'), 'utf8')).not.toContain('typed-secret')
  expect(problems).toEqual([])
}, 240_000)

test('ORBEL: a user with expiry, reminder, e-mail and endpoints is found as entered, and can be disabled', async () => {
  const service = await startWebService()
  const { page, admin, problems } = await openAsAdmin(service, '/userManagement', { APP_DIST: 'ORBEL' })
  const dialog = page.getByRole('dialog').first()
  const expiry = dayjs().add(3, 'month')
  const entries = {
    用户名: 'li',
    所属企业: '远航建设',
    所属销售邮箱: 'sales@farway.cn',
    客户邮箱: 'li@farway.cn',
    到期时间: expiry.format('YYYY-MM-DD'),
  }
  await press(page, '新增用户')
  await press(page, '确认')
  await toast(page, '用户名不能为空')
  for (const [label, text] of Object.entries(entries)) await field(page, label).fill(text)
  await page.keyboard.press('Enter')
  await choose(dialog, '试用')
  await choose(dialog, '配置')
  for (const text of ['文档比对', 'API 接口', '比对任务状态', '创建比对任务']) await choose(dialog, text)
  await dialog.locator('.el-radio', { hasText: '天' }).click()
  await dialog.getByRole('spinbutton').fill('30')
  await dialog.locator('.el-switch').click()
  await choose(dialog, '邮件')
  await press(page, '确认')
  await page.getByText('客户邮箱：li@farway.cn').waitFor()
  await press(page, '确认发送')

  await press(listRow(page, 'li'), '编辑')
  await page.getByRole('heading', { name: '编辑用户' }).waitFor()
  for (const [label, text] of Object.entries(entries)) expect(await field(page, label).inputValue()).toBe(text)
  await choose(dialog, '配置')
  expect(await dialog.getByRole('spinbutton').inputValue()).toBe('30')
  expect(await field(page, '提醒开始时间').inputValue()).toBe(expiry.subtract(7, 'day').format('YYYY-MM-DD'))
  const ticked = await dialog.locator('.el-checkbox.is-checked').allInnerTexts()
  expect(ticked).toEqual(['文档比对', 'API 接口', '创建比对任务', '比对任务状态', 'Mattermost', '邮件'])

  const stored = async () => (await admin.call<Paged<ManagedUser>>('GET /user_management?name=li')).items[0]
  const added = await stored()
  expect(added).toMatchObject({ tags: [2], expire: expiry.endOf('day').valueOf() / 1000 })
  await choose(dialog, '基本信息')
  await choose(dialog, '停用')
  await press(page, '确认')
  await listRow(page, 'li').getByText('停用').waitFor()
  expect(await stored()).toEqual({ ...added, status: 0 })

  const { id: uid, role, tags, config } = added
  const yesterday = dayjs().subtract(1, 'day').endOf('day').valueOf() / 1000
  await admin.call('PUT /user_management', { uid, role, tags, config, status: 0, expire: yesterday })
  await page.reload()
  await press(listRow(page, 'li'), '编辑')
  await choose(dialog, '正常')
  expect(await field(page, '到期时间').inputValue()).toBe(dayjs().format('YYYY-MM-DD'))
  await choose(dialog, '停用')
  await press(page, '确认')
  await toast(page, '编辑成功')
  expect(await stored()).toMatchObject({ status: 0, expire: yesterday })

  await press(listRow(page, 'li'), '重发邮件')
  await press(page, '确认发送')
  await toast(page, '重发邮件成功')
  expect(readdirSync(join(service.dataDir, 'outbox'))).toHaveLength(2)
  expect(problems).toEqual([])
})

test('a copied token opens the API until it is refreshed; a refused save leaves the entries', async () => {
  const service = await startWebService()
  await service.signInAs('li', { config: { api_token_enabled: true } })
  const { page } = await openAsAdmin(service, '/userManagement')
  const statusWith = async (token: string) =>
    (await new ApiClient(service.url).fetch('GET /user/info', undefined, { authorization: `Bearer ${token}` })).status

  await press(listRow(page, 'li'), '编辑')
  await choose(page.getByRole('dialog'), '配置')
  const row = page.locator('.el-form-item', { hasText: 'Access Token' })
  await press(row, '复制')
  await toast(page, '复制成功')
  const copied = await page.evaluate(() => navigator.clipboard.readText())
  expect(await statusWith(copied)).toBe(200)
  await press(row, '刷新')
  await toast(page, '刷新Token成功')
  expect([await statusWith(copied), await statusWith(await row.locator('input').inputValue())]).toEqual([401, 200])
  await press(page, '取消')

  await press(page, '新增用户')
  await field(page, '用户名').fill('li')
  await field(page, '密码').fill('x')
  await choose(page.getByRole('dialog'), '配置')
  await choose(page.getByRole('dialog'), '文档查重')
  service.faults.add({ call: /^POST \/user_management/, times: 1, fail: { status: 500, message: '磁盘已满' } })
  for (const reason of ['磁盘已满', '用户名已存在']) {
    await press(page, '确认')
    await toast(page, reason)
  }
  await choose(page.getByRole('dialog'), '基本信息')
  expect([await field(page, '用户名').inputValue(), await field(page, '密码').inputValue()]).toEqual(['li', 'x'])
})

test('the statistics follow tab, filter and order, outlast a reload, and export what they show', async () => {
  const service = await startWebService()
  const [li, wang] = [
    await service.signInAs('007', { company: '远航' }),
    await service.signInAs('008', { company: '近水' }),
  ]
  await li.compare({ left, right })
  await li.call(`POST /compares/${(await li.compare({ left, right })).id}`)
  await wang.compare({ left: left.slice(0, 40), right })
  const { page, problems } = await openAsAdmin(service, '/dashboard', { APP_DIST: 'NEMBRA' })

  const month = [dayjs().format('YYYY-MM'), '3', '2', '1', '1', '2', '1', expect.any(String), '2', '6', '4', '0', '0']
  await expect.poll(() => cells(page)).toEqual(month)
  await expect.poll(() => page.locator('dd').allTextContents()).toEqual(month.slice(1))
  await choose(page, '包含已删除任务')
  await expect.poll(() => cells(page, 2)).toEqual(['2'])
  await page.reload()
  await expect.poll(() => cells(page, 2)).toEqual(['2'])

  await choose(page, '按BU统计')
  await press(page, '分析完成任务')
  await expect.poll(() => cells(page, 1)).toEqual(['近水', '远航'])
  const [sheet] = Object.values(read((await download(page, () => press(page, '导出Excel'))).bytes).Sheets)
  expect(utils.sheet_to_json(sheet)).toMatchObject([
    { BU: '近水', 异常任务: 1 },
    { BU: '远航', 分析完成任务: 1 },
  ])
  expect(problems).toEqual([])

  service.faults.add({ call: /^POST \/statistics/, times: 1, fail: { status: 500, message: '统计失败' } })
  await press(page, '查询')
  await page.locator('.list-table').getByText('统计失败').waitFor()

  const orbel = await openAsAdmin(service, '/dashboard?statisticsType=user&search_user=007&search_user=008', {
    APP_DIST: 'ORBEL',
  })
  await expect.poll(() => cells(orbel.page, 2)).toEqual(['007', '008'])
  await choose(orbel.page, '按天统计')
  await orbel.page.getByPlaceholder('开始日期').click()
  await press(orbel.page, '最近7天')
  await expect
    .poll(() => orbel.page.getByPlaceholder('开始日期').inputValue())
    .toBe(dayjs().subtract(7, 'day').format('YYYY-MM-DD'))
  await choose(orbel.page, '按月统计')
  await orbel.page.getByPlaceholder('开始月份').click()
  await press(orbel.page, '上月')
  await orbel.page.locator('[aria-busy="false"] .el-empty').waitFor()
  expect(await orbel.page.locator('dd').first().textContent()).toBe('0')
  expect(orbel.problems).toEqual([])
})

test('the last of five waiting comparisons is dragged to the top; a refused move puts the row back', async () => {
  const finished: string[] = []
  const service = await startWebService({ log: (line) => finished.push(line) })
  service.jobs.stop()
  for (let n = 1; n <= 5; n++) await service.api.upload({ left, right, names: [`合同${n}.pdf`, 'b.pdf'] })
  const { page, admin, problems } = await openAsAdmin(service, '/compareManagement')
  const shown = async () => (await cells(page, 3)).join('')
  const waiting = async () => (await admin.call<QueuedCompare[]>('GET /compares/waiting')).map(({ id }) => id).join('')

  async function drag(name: string, onto: string) {
    await page.locator('.list-table[aria-busy="false"]').waitFor()
    const target = await listRow(page, onto).boundingBox()
    await listRow(page, name).getByRole('button', { name: '拖动' }).hover()
    await page.mouse.down()
    await page.mouse.move(600, (target?.y ?? 0) + 8, { steps: 10 })
    await expect.poll(() => page.locator('tbody').first().textContent()).toContain(name)
    await page.mouse.up()
  }

  await expect.poll(shown).toBe('12345')
  await drag('合同5', '合同1')
  await toast(page, '调整成功')
  expect([await shown(), await waiting()]).toEqual(['51234', '51234'])
  expect(problems).toEqual([])

  service.faults.add({ call: /adjust-priority/, times: 1, refuse: '队列已锁定' })
  await drag('合同3', '合同5')
  await toast(page, '队列已锁定')
  await expect.poll(shown).toBe('51234')

  // let go where it was, a row takes no later click with it
  await drag('合同5', '合同5')
  await page.getByPlaceholder('请输入比对ID').fill('1')
  await press(page, '搜索')
  await expect.poll(() => routeOf(page)).toContain('cmp_id=1')
  await page.reload()
  await expect.poll(shown).toBe('1')
  expect(await page.getByRole('button', { name: '拖动' }).isDisabled()).toBe(true)
  await press(page, '置底')
  await expect.poll(waiting).toBe('52341')

  service.jobs.start()
  await service.api.ended(5)
  expect(finished[0]).toMatch(/^Comparison 5:/)
})

test('RUMIK-VE: a company is added with proposed short names, found by one, edited and deleted', async () => {
  const service = await startWebService()
  await service.api.call('POST /company-names', { full_name: '近水楼台有限公司', short_names: ['近水'] })
  const { page, admin, problems } = await openAsAdmin(service, '/companyAbbreviation', { APP_DIST: 'RUMIK-VE' })
  await press(page, '新增公司名称')
  await page.getByPlaceholder('请输入公司名称', { exact: true }).fill('北京远航建设有限公司')
  await press(page, '智能分析')
  await toast(page, '智能分析完成')
  await press(page, '手动添加')
  await page.getByPlaceholder('请输入公司简称').nth(2).fill('北远')
  await press(page, '确定')
  await expect.poll(() => cells(page, 3)).toEqual(['北京远航建设、远航建设、北远', '近水'])

  await page.getByPlaceholder('请输入公司名称或简称').fill('北远')
  await page.getByPlaceholder('请输入公司名称或简称').press('Enter')
  await expect.poll(() => cells(page, 2)).toEqual(['北京远航建设有限公司'])
  // what somebody else has added since the list was loaded stays
  const short_names = ['北京远航建设', '远航建设', '北远', '远航']
  await admin.call('PUT /company-names/2', { full_name: '北京远航建设有限公司', short_names })
  await press(page, '编辑')
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).first().click()
  await press(page, '确定')
  await expect.poll(() => cells(page, 3)).toEqual(['远航建设、北远、远航'])
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await press(page, '删除')
  await press(page, '确定')
  await expect.poll(() => cells(page)).toEqual([])
  expect(problems).toEqual([])
})

test('YARDO-PEM: projects and users are counted, and the pairs of a project have their file icons', async () => {
  const service = await startWebService()
  const { page, admin } = await openAsAdmin(service, '/userManagement', { APP_DIST: 'YARDO-PEM' })
  await page.getByText('共 2 条').waitFor()
  await createRepeatProject(admin, { '甲.pdf': left, '乙.pdf': right })
  await page.goto('#/repeatCheck')
  await page.getByText('共 1 条').waitFor()
  await listRow(page, '滨江路').click()
  await page.locator('.pair-list .list-row').waitFor()
  expect(await page.locator('.pair-list .file-type-icon').count()).toBe(2)
})

test("the comparison list shows real owners, and a comparison that is shared in its dialog reaches the reader's", async () => {
  const service = await startWebService({ config: { ro_admin_enabled: true } })
  const [li, wang] = [await service.signInAs('li', { company: '远航' }), await service.signInAs('wang')]
  await li.compare({ left, right, names: ['李的合同.pdf', 'b.pdf'] })
  await wang.compare({ left, right, names: ['王的合同.pdf', 'b.pdf'] })

  const { page } = await openAsAdmin(service, '/projectList', { APP_DIST: 'ORBEL' })
  await listRow(page, '王的合同').waitFor()
  expect(await page.getByRole('button', { name: '删除' }).count()).toBe(0)
  await press(page, 'li 远航')
  await listRow(page, '王的合同').waitFor({ state: 'detached' })
  await listRow(page, '李的合同').waitFor()

  const owner = (await openBrowser(service, { signedIn: li, settings: { APP_DIST: 'YARDO-PEM' } })).page
  await owner.goto('#/projectList')
  await listLoaded(owner)
  await owner.getByRole('button', { name: /权限/ }).click()
  await owner.getByRole('row', { name: 'wang' }).locator('.el-checkbox').click()
  await press(owner, '添加')
  await owner.getByRole('dialog').getByRole('button', { name: /^确/ }).click()
  await toast(owner, '共享成功')
  expect(await wang.row(1)).toMatchObject({ is_shared: true, nickname: 'li' })
})
