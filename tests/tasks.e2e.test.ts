import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { makePdf } from './fixtures/makePdf'
import { openBrowser, startWebService } from './harness/openBrowser'
import { button, download, toast } from './harness/pageSteps'
import { resultPage } from './harness/resultSteps'
import { routeOf } from './harness/signInSteps'
import type { TestService } from './harness/startTestService'
import { type Documents, listRow, writeDocuments } from './harness/uploadPair'
import { writeTasks } from './harness/writeTasks'

const left = await makePdf({ pages: ['合同价款为100万元，分两期支付。'] })
const right = await makePdf({ pages: ['合同价款为700万元，分两期支付。'] })

const statusIs = (page: Page, text: string) =>
  page.getByText(`流程状态：${text}`, { exact: true }).waitFor({ timeout: 60_000 })
const taskRows = (page: Page) => page.locator('.task-compares .list-row')
const choose = (row: Locator, document: Documents) =>
  row.locator('input[type=file]').first().setInputFiles(writeDocuments(document))

/** The service numbers the tasks when they are first listed: in the order of their paths, from 1. */
async function startWithTasks(files: Documents): Promise<TestService> {
  const service = await startWebService({ dataDir: writeTasks(files) })
  await service.api.call('GET /tasks/groups')
  return service
}

test('from the list through a task to its result and back; export, remark, compare again, remove, upload anew', async () => {
  const service = await startWithTasks({
    '东海/初审/合同.pdf': left,
    '东海/终审/合同.pdf': left,
    '远航/立项/合同.pdf': left,
    '远航/审批/合同.pdf': left,
    '远航/审批/附件.pdf': left,
    '远航/审批/task.json': '{"taskPrompt":"请上传用印版本"}',
  })
  const { page, problems } = await openBrowser(service, { signedIn: true })
  await page.goto('')
  await page.getByText('流程对应项目').click()
  await page.getByPlaceholder('请输入项目简称').fill('远')
  await page.keyboard.press('Enter')
  await expect.poll(() => page.locator('.list-row').count()).toBe(1)
  await page.getByPlaceholder('请输入项目简称').fill('')
  await button(page, '搜索').click()
  for (const project of ['东海', '远航']) await listRow(page, project).click()
  await button(listRow(page, '审批'), '查看详情').click()

  const [contract, annex] = [listRow(page, '合同.pdf'), listRow(page, '附件.pdf')]
  await statusIs(page, '未处理')
  await choose(contract, { '终稿.pdf': right })
  await statusIs(page, '处理中-有未上传')
  await button(contract, '比对结果').click({ timeout: 60_000 })
  await resultPage(page).shows('1 / 1')
  await button(page, '返回').click()
  await page.getByText('请上传用印版本').waitFor()
  expect([await page.getByRole('dialog').count(), await page.locator('.sub-list-frame').count()]).toEqual([1, 2])

  const exported = await download(page, () => button(contract, '导出结果').click())
  expect(exported.name).toMatch(/\.xlsx$/)

  await button(annex, '备注').click()
  await page.getByPlaceholder('请输入备注原因').fill('本次不适用')
  await page.waitForResponse(/tasks\/compares/)
  service.faults.add({ call: /comment-compare/, times: 1, fail: { status: 500 } })
  await button(page, '确定').click()
  await toast(page, '服务器错误')
  await button(page, '确定').click()
  await annex.getByText('备注：本次不适用').waitFor()
  await statusIs(page, '已完成-有备注')

  await button(contract, '重新比对').click()
  await toast(page, '重新发起比对任务成功')
  await statusIs(page, '已完成-有备注')
  await button(contract, '删除').click()
  await statusIs(page, '处理中-有未上传')
  await choose(contract, { '定稿.pdf': right })
  await statusIs(page, '已完成-有备注')
  expect(problems.filter((problem) => !problem.includes('500'))).toEqual([])

  await service.close()
  const again = await openBrowser(await startWebService({ dataDir: service.dataDir }), { signedIn: true })
  await again.page.goto('#/taskDetail?taskId=4')
  await statusIs(again.page, '已完成-有备注')
  await button(listRow(again.page, '定稿.pdf'), '比对结果').waitFor()
})

test('added pairs, and uploads that go wrong', async () => {
  const service = await startWithTasks({ '远航/审批/合同.pdf': left })
  const { page } = await openBrowser(service, { signedIn: true })
  await page.goto('#/taskDetail?taskId=1')
  const given = taskRows(page).first()

  await choose(given, { '说明.txt': 'text' })
  await toast(page, '其他格式文档无法上传')
  const mendLine = service.faults.add({ call: /^POST \/tasks\/compares/, drop: true })
  await choose(given, { '终稿.pdf': right })
  await toast(page, '网络错误')
  await given.getByText('终稿.pdf').waitFor()
  await button(given, '重试').click()
  await toast(page, '网络错误')
  mendLine()
  await choose(given, { '加密.pdf': await makePdf({ pages: ['a'], password: 'x' }) })
  await given.getByText('比对失败').waitFor({ timeout: 60_000 })
  await button(given, '报错信息').hover()
  await page.locator('.report').getByText('密码').waitFor()

  await button(page, '增加任务').click()
  await button(page, '增加任务').click()
  let arrive = () => {}
  service.faults.add({
    call: /^POST \/tasks\/compares/,
    delay: new Promise<void>((resolve) => {
      arrive = resolve
    }),
  })
  await choose(taskRows(page).nth(2), { '补充.pdf': left })
  await listRow(page, '补充.pdf').waitFor()
  await choose(taskRows(page).nth(2), { '补充终稿.pdf': right })
  await listRow(page, '补充终稿.pdf').locator('.el-progress').first().waitFor()
  await button(taskRows(page).nth(1), '删除').click()
  arrive()
  await listRow(page, '补充终稿.pdf').getByText('手动上传').waitFor()
  await expect.poll(() => taskRows(page).count()).toBe(2)
})

test('an open task and a typed remark outlast a list that moves on, Escape, and refreshes that fail', async () => {
  const service = await startWithTasks({ '远航/审批/合同.pdf': left })
  const { page } = await openBrowser(service, { signedIn: true })
  await page.clock.install()
  await page.goto('#/taskList')
  await listRow(page, '远航').click()
  const mendLine = service.faults.add({ call: /^GET \/tasks\/(1\/permission|compares)/, fail: { status: 500 } })
  await button(page, '查看详情').click()
  await page.getByRole('dialog').getByText('服务器错误').waitFor()
  mendLine()
  await page.clock.fastForward(5000)
  await button(page, '备注').click()
  const remark = page.getByPlaceholder('请输入备注原因')
  await remark.fill('本次不适用')

  const body = '{"status":"ok","data":{"items":[],"total":0}}'
  service.faults.add({ call: /tasks\/groups/, standIn: { type: 'application/json', body } })
  await page.clock.fastForward(30_000)
  await listRow(page, '远航').waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  expect(await remark.inputValue()).toBe('本次不适用')

  await page.goto('#/taskDetail?taskId=1')
  await remark.waitFor({ state: 'detached' })
  await statusIs(page, '未处理')
  service.faults.add({ call: /^GET \/tasks\/compares/, times: 1, fail: { status: 500, message: '数据库繁忙' } })
  await page.clock.fastForward(5000)
  await toast(page, '数据库繁忙')
  const refreshed = page.waitForResponse(/tasks\/compares/)
  await page.clock.fastForward(5000)
  expect((await refreshed).ok()).toBe(true)
  expect([await taskRows(page).count(), routeOf(page)]).toEqual([1, '/taskDetail?taskId=1'])
})

test('a task offers what its state and the right on it allow', async () => {
  const service = await startWithTasks({
    'p/1/a.pdf': left,
    'p/2/a.pdf': left,
    'p/2/task.json': '{"controlStatus":6}',
    'p/3/a.pdf': left,
    'p/3/task.json': '{"controlStatus":7}',
    'p/4/a.pdf': left,
    'p/4/task.json': '{"user_task_permission":2}',
  })
  const offered = (page: Page) =>
    page
      .locator('.task-compares button')
      .evaluateAll((buttons: HTMLButtonElement[]) =>
        buttons.map((each) => (each.disabled ? '-' : '') + (each.ariaLabel ?? each.textContent.trim())).join(' '),
      )
  const { page } = await openBrowser(service, { signedIn: true })
  const blocked = '-上传文档 -备注 -删除 -增加任务'
  for (const [id, status, buttons] of [
    [1, '未处理', '上传文档 备注 删除 增加任务'],
    [2, '未处理-冻结', blocked],
    [3, '未处理-完结', blocked],
    [4, '未处理', ''],
  ] as const) {
    await page.goto(`#/taskDetail?taskId=${id}`)
    await page.getByRole('heading', { name: `${id}-${id}` }).waitFor()
    await statusIs(page, status)
    expect(await offered(page)).toBe(buttons)
  }

  const murov = await openBrowser(service, {
    signedIn: await service.signInAs('admin'),
    settings: { APP_DIST: 'MUROV' },
  })
  await murov.page.goto('#/taskList')
  await murov.page.locator('.list-row').click()
  const opening = murov.context.waitForEvent('page')
  await button(murov.page, '查看详情').first().click()
  const opened = await opening
  await statusIs(opened, '未处理')
  expect(await offered(opened)).toBe('上传文档 增加任务')
})

test('a wrong link leads to the list, and a screen that was left sends nothing more', async () => {
  const service = await startWithTasks({ '远航/审批/合同.pdf': left })
  const { page } = await openBrowser(service, { signedIn: true })
  await page.clock.install()
  for (const [query, message] of [
    ['', '当前链接错误'],
    ['?taskId=9', '任务不存在'],
  ]) {
    await page.goto(`#/taskDetail${query}`)
    await toast(page, message)
    await listRow(page, '远航').waitFor()
  }

  for (const slowCall of [/tasks\/1\/permission/, /tasks\/compares/]) {
    let answer = () => {}
    service.faults.add({
      call: slowCall,
      times: 1,
      delay: new Promise<void>((resolve) => {
        answer = resolve
      }),
    })
    const asked = page.waitForRequest(slowCall)
    await page.goto('#/taskDetail?taskId=1')
    const request = await asked
    await page.goto('#/404')
    await page.locator('.task-compares').waitFor({ state: 'detached' })
    const later: string[] = []
    page.on('request', (sent) => sent.url().includes('/tasks/') && later.push(sent.url()))
    answer()
    await (await request.response())?.finished()
    for (let pass = 0; pass < 3; pass++) await page.clock.fastForward(30_000)
    expect([later, routeOf(page)]).toEqual([[], '/404'])
  }
})
