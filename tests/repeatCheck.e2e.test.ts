import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { DiffContexts } from '@/session/protocol/DiffContext'
import { makePdf, numberedPages } from './fixtures/makePdf'
import { makeXlsx } from './fixtures/makeXlsx'
import { COPIED, makeTenders, WHITELISTED } from './fixtures/tenders'
import { createRepeatProject, endedProject } from './harness/createRepeatProject'
import { launchDesktop } from './harness/launchDesktop'
import { openBrowser, startWebService } from './harness/openBrowser'
import { confirm, toast } from './harness/pageSteps'
import { asUploads, pairPage, projectList, textsOf } from './harness/repeatCheckSteps'
import { routeOf, userButton } from './harness/signInSteps'
import { startTestService, type TestService } from './harness/startTestService'
import { temporaryFolder } from './harness/temporaryFolder'

const TIME_LIMIT = 180_000
const PATIENCE = { timeout: 60_000 }
const { A, B, C, D } = await makeTenders()

/** Logged by design: the probe of the damaged document, a font that a reload has cut off, a call made to fail. */
const unexpected = (problems: string[]) =>
  problems.filter((problem) => !/page is not found|pdfonts|NetworkError.*assets\/fonts|status of 500/.test(problem))

async function openRumikVe() {
  const service = await startWebService({ config: { supported_benchmark_file_types: '.pdf,.xlsx' } })
  return { service, ...(await openBrowser(service, { signedIn: true, settings: { APP_DIST: 'RUMIK-VE' } })) }
}

/** Holds these calls back until the returned function is called. */
function hold(service: TestService, call: RegExp, times?: number): () => void {
  let release = () => {}
  const delay = new Promise<void>((resolve) => {
    release = resolve
  })
  service.faults.add({ call, delay, times })
  return release
}

test('four tenders: the copied passages are marked, and only the pairs of the damaged one fail', {
  timeout: TIME_LIMIT,
}, async () => {
  const service = await startWebService()
  const { page, problems } = await openBrowser(service, { signedIn: true, settings: { APP_DIST: 'ORBEL' } })
  const [list, pair] = [projectList(page), pairPage(page)]
  await page.goto('./')
  await page.getByRole('banner').getByText('文档查重').click()

  await list.begin('滨江路综合楼')
  await list.add({ 'A.pdf': A, 'B.pdf': B, 'C.pdf': C, 'D.pdf': D })
  await list.dialog.getByRole('button', { name: '添加' }).click()
  await page.keyboard.insertText(`投标函附录\n（格式）\n${WHITELISTED}`)
  await list.submit()
  await page.locator('.el-message-box').getByRole('button', { name: '取消' }).click()
  await list.dialog.locator('li:has(.damaged)', { hasText: 'D.pdf' }).waitFor()
  await list.submit()
  await pair.button('继续比对').click()

  await list.row('滨江路综合楼').getByText('查重异常').waitFor(PATIENCE)
  await list.row('滨江路综合楼').getByText('滨江路综合楼').click()
  await expect
    .poll(() => textsOf(list.pairRows))
    .toEqual(
      [
        /A.pdf B.pdf [1-9][\d.]*%.*完成/,
        /A.pdf C.pdf 0%.*完成/,
        /A.pdf D.pdf -.*异常/,
        /B.pdf C.pdf 0%.*完成/,
        /B.pdf D.pdf -.*异常/,
        /C.pdf D.pdf -.*异常/,
      ].map((row) => expect.stringMatching(row)),
    )
  const contexts = await service.api.call<DiffContexts>('POST /compares/2/contexts', { diff_ids: [1, 2, 3, 4, 5] })
  expect(Object.values(contexts).map(({ diffs }) => `${diffs?.[0].right.text}。`)).toEqual([
    COPIED.plan,
    COPIED.quality,
    '施工现场设专职安全员…名，每日班前进行安全交底，每…组织一次全面检查并形成书面记录。',
    COPIED.warranty,
    COPIED.warranty,
  ])

  const [download] = await Promise.all([page.waitForEvent('download'), pair.button('批量下载查重结果').click()])
  expect(download.suggestedFilename()).toBe('查重结果-1.xlsx')
  await page.getByLabel('导出关键要素审核、报价明细报告').click()
  const [report] = await Promise.all([page.waitForEvent('download'), pair.button('确认').click()])
  expect(report.suggestedFilename()).toBe('关键要素审核-1.xlsx')
  for (const [button, shown] of [
    ['投标人关联关系', '李明'],
    ['文档属性信息对比', '文档 2: B.pdf'],
    ['查看已输入的剔除文本', '已输入的剔除内容'],
  ]) {
    await page.getByLabel(button).first().click()
    await page.getByRole('dialog').getByText(shown).waitFor()
    await pair.button('确 定').click()
  }

  await list.pairRows.first().getByRole('button', { name: '重新解析' }).click()
  await list.toast('已开始重新解析')
  await endedProject(service.api, 1)
  await list.pairRows.first().getByRole('button', { name: '查重结果' }).click()
  await pair.shows('1 / 5')
  await page.getByLabel('所有重复点').click()
  for (const number of [2, 3]) {
    await page.keyboard.press('ArrowDown')
    await pair.shows(`${number} / 5`)
  }
  await page.reload()
  await pair.shows('3 / 5')
  await pair.hasLines('left-icon', 'right-icon')

  await pair.button('下一篇').click()
  await page.getByText('未发现重复内容').waitFor()
  expect(unexpected(problems)).toEqual([])

  // points that did not come are not "no points"
  service.faults.add({ call: /compares\/2\/data/, fail: { status: 500 }, times: 1 })
  await pair.button('上一篇').click()
  await page.getByText('比对结果加载失败').waitFor()
  expect(await page.getByText('未发现重复内容').count()).toBe(0)
  service.faults.add({
    call: /compares\/2\/data/,
    standIn: { type: 'json', body: '{"status":"ok","data":[]}' },
    times: 1,
  })
  await pair.button('重试').click()
  await page.getByText('服务器没有返回重复内容').waitFor()
  await pair.button('重试').click()
  await pair.shows('1 / 5')
})

test('points are merged, listed and ignored; a late answer never reaches the next pair', {
  timeout: TIME_LIMIT,
}, async () => {
  const { service, page, problems } = await openRumikVe()
  const { pairs } = await createRepeatProject(service.api, { 'A.pdf': A, 'B.pdf': B, 'C.pdf': C })
  const pair = pairPage(page)
  await page.goto(`./#/repeatCheckResult/${pairs[0].id}`)

  // without a whitelist that paragraph counts too; plan and quality follow each other in both documents
  await pair.shows('1 / 5')
  expect(await pair.button('查重结果').isDisabled()).toBe(true)
  await page.locator('.merge-switch .el-switch').click()
  await pair.shows('1 / 6')

  // unread texts don't look like none
  service.faults.add({ call: /contexts/, times: 1, fail: { status: 500, message: '服务器正忙' } })
  await pair.button('查重结果').click()
  await toast(page, '服务器正忙')
  await page.locator('.repeat-check-list-panel').waitFor({ state: 'detached' })
  await pair.button('查重结果').click()
  await expect.poll(pair.tabs).toEqual(['一对多 (1)', '一对一 (4)', '已忽略 (0)'])
  await page.getByRole('tab', { name: '一对多' }).click()
  await pair.button('下一个').click()
  await pair.shows('6 / 6')
  await pair.hasLines('left-icon', 'right-icon')
  await pair.toggleIgnored(5)
  await expect.poll(pair.tabs).toEqual(['一对多 (0)', '一对一 (4)', '已忽略 (1)'])
  expect(await service.api.call(`GET /compare/${pairs[0].id}/disregard`)).toEqual([5, 6])

  const release = hold(
    service,
    new RegExp(`compares/${pairs[1].id}/(data|recheck-data|elements-index)|compare/${pairs[1].id}/`),
  )
  const asked = page.waitForRequest(`**/compares/${pairs[1].id}/data`)
  await pair.switchTo('C.pdf')
  const late = await asked
  await page.goBack()
  await pair.shows('6 / 6')
  release()
  await late.response()
  await page.getByRole('tab', { name: '一对一' }).click()
  await page.locator('.repeat-point-card').first().click()
  await pair.shows('1 / 6')
  expect(await pair.tabs()).toEqual(['一对多 (0)', '一对一 (4)', '已忽略 (1)'])

  // beside the panel, no tool of the review is pushed out of its toolbar
  await pair.review('投标成员交叉审查', '不一致')
  await pair.button('下一项').waitFor()
  const toolbar = pair.column('left').locator('.document-toolbar')
  expect(await toolbar.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0)
  expect(unexpected(problems)).toEqual([])
})

test('every kind of key element is shown with its line, deleted, and found again after a reload', {
  timeout: 2 * TIME_LIMIT,
}, async () => {
  const { service, page, problems } = await openRumikVe()
  const { pairs } = await createRepeatProject(service.api, { 'A.pdf': A, 'B.pdf': B }, { templates: [WHITELISTED] })
  const pair = pairPage(page)
  const activeEntry = () => textsOf(page.locator('.recheck-entry.active'))
  const leftName = () => pair.column('left').locator('.bottom-bar .file-name').innerText()
  await page.goto(`./#/repeatCheckResult/${pairs[0].id}`)
  await pair.shows('1 / 4')

  for (const [kind, verdict, entry] of [
    ['授权代表交叉审查', '不一致', '授权代表不同：张敏、陈静'],
    ['投标公司交叉审查', '不一致', '投标人不同：北京远航建设有限公司、上海宏达工程有限公司'],
    ['投标成员交叉审查', '一致', '李明 出现在两份文档中（项目经理）'],
  ] as const) {
    await pair.review(kind, verdict)
    await expect.poll(activeEntry).toEqual([entry])
    await pair.hasLines('left-right')
  }
  // the line follows a scroll, goes when its mark does, and the strip's lines stay away
  const scrollRight = (by: number) =>
    pair
      .column('right')
      .locator('[data-id=viewerContainer]')
      .evaluate((pane, top) => pane.scrollBy({ top }), by)
  await scrollRight(-40)
  await pair.hasLines('left-right')
  await scrollRight(400)
  await pair.hasLines()

  await pair.review('投标成员交叉审查', '不一致')
  await pair.button('下一项').click()
  await expect.poll(activeEntry).toEqual(['技术负责人 周海 在另一份文档中没有对应项'])
  await pair.hasLines()

  await pair.review('投标公司上下审查', '不一致')
  await pair.hasLines('left-entry')
  await page.getByText('右侧文档（1）').click()
  await expect.poll(leftName).toBe('B.pdf')
  await pair.hasLines('left-entry')
  await page.reload()
  await expect.poll(activeEntry, PATIENCE).toEqual([expect.stringContaining('上海宏大工程有限公司')])
  // so does a link to it, also from the review of another
  const link = page.url()
  await pair.review('授权代表交叉审查', '不一致')
  await expect.poll(activeEntry).toEqual(['授权代表不同：张敏、陈静'])
  await page.goto(link)
  await expect.poll(activeEntry, PATIENCE).toEqual([expect.stringContaining('上海宏大工程有限公司')])
  await pair.hasLines('left-entry')

  // a repeat point that is chosen ends the review, although the left document has to come back first
  await page.keyboard.press('ArrowDown')
  await pair.shows('1 / 4')
  await pair.review('投标公司上下审查', '不一致')
  await pair.button('下一项').click()
  await expect.poll(leftName).toBe('B.pdf')
  await pair.button('下一处').click()
  await pair.shows('2 / 4')
  await pair.hasLines('left-icon', 'right-icon')
  expect([await leftName(), routeOf(page)]).toEqual(['A.pdf', `/repeatCheckResult/${pairs[0].id}?resultId=3`])

  // with the sides swapped, B's finding stands on the left, and the server must still be told "right"
  await page.goto(`./#/repeatCheckResult/${pairs[0].id}?reverse=true&backUrl=/elsewhere`)
  await expect.poll(leftName).toBe('B.pdf')
  await pair.shows('1 / 4')
  await pair.review('投标公司上下审查', '不一致')
  await expect.poll(activeEntry).toEqual([expect.stringContaining('上海宏大工程有限公司')])
  await pair.button('删除').click()
  await confirm(page)
  await expect.poll(activeEntry).toEqual([expect.stringContaining('北京远航建筑有限公司')])
  await pair.hasLines('left-entry')
  expect(routeOf(page)).toContain('reverse=true&backUrl=/elsewhere')
  await pair.button('删除').click()
  await confirm(page)
  await pair.shows('1 / 4')
  expect(await page.locator('.recheck-filter').innerText()).toBe('关键要素审核')
  expect(unexpected(problems)).toEqual([])
})

test('on a page that is wider than the others, a repeat point and a key element come into sight', async () => {
  const tender = (person: string) => {
    const page = (x: number) => ({
      texts: [
        { text: `授权代表：${person}`, x, y: 500 },
        { text: COPIED.plan.slice(0, 30), x, y: 600 },
      ],
    })
    // a fold-out of the same height
    return makePdf({ pages: [...numberedPages(9), { size: [1191, 842], ...page(800) }] })
  }
  const service = await startWebService()
  const { page } = await openBrowser(service, { signedIn: true })
  const files = { 'A.pdf': await tender('张敏'), 'B.pdf': await tender('陈静') }
  const { pairs } = await createRepeatProject(service.api, files)
  const pair = pairPage(page)
  const marksInSight = () =>
    page.locator('.annotation.active').evaluateAll(
      (marks) =>
        marks.filter((mark) => {
          const { left, right } = mark.getBoundingClientRect()
          const pane = mark.closest('[data-id=viewerContainer]')?.getBoundingClientRect()
          return pane && left >= pane.left && right <= pane.right
        }).length === marks.length && marks.length > 1,
    )
  await page.goto(`./#/repeatCheckResult/${pairs[0].id}`)
  await pair.shows('1 / 1')
  await expect.poll(marksInSight).toBe(true)
  await pair.review('授权代表交叉审查', '不一致')
  await pair.hasLines('left-right')
  await page.reload()
  await pair.hasLines('left-right')
  await expect.poll(marksInSight).toBe(true)
})

test('a window whose pair has been checked again deletes and ignores nothing of the new result, and loads it', {
  timeout: TIME_LIMIT,
}, async () => {
  const { service, page } = await openRumikVe()
  const { project, pairs } = await createRepeatProject(service.api, { 'A.pdf': A, 'B.pdf': B })
  const [{ id, config }] = pairs
  const pair = pairPage(page)
  const notice = page.getByText('比对已重新解析')
  await page.goto(`./#/repeatCheckResult/${id}`)
  await pair.shows('1 / 5')
  await page.locator('.merge-switch .el-switch').click()

  async function deleteFinding() {
    await pair.review('授权代表交叉审查', '不一致')
    await pair.button('删除').click()
    await confirm(page)
  }
  for (const change of [() => pair.toggleIgnored(1), deleteFinding]) {
    await pair.shows('1 / 6')
    await service.api.call(`POST /launch-compare/${id}`, { config })
    await endedProject(service.api, project.id)
    await change()
    await notice.waitFor()
    await page.locator('.el-notification__closeBtn').click()
    await notice.waitFor({ state: 'detached' })
  }
  await pair.shows('1 / 6')
  expect(await service.api.call(`GET /compare/${id}/disregard`)).toEqual([])
  await pair.review('授权代表交叉审查', '不一致')
  await page.getByText('授权代表不同：张敏、陈静').waitFor()
})

test('a workbook of two sheets is the baseline of a related-party check', { timeout: TIME_LIMIT }, async () => {
  const { service, page, problems } = await openRumikVe()
  const [list, pair] = [projectList(page), pairPage(page)]
  const workbook = makeXlsx(
    {
      name: '股东',
      rows: [
        ['名称', '持股'],
        ['天津海河投资有限公司', 60],
        ['北京远航建筑有限公司', 40],
      ],
    },
    { name: '供应商', rows: [['名称'], ['北京远航建设有限公司']] },
  )
  await page.goto('./#/repeatCheck')
  await list.begin('关联方')
  await list.dialog.getByText('是', { exact: true }).click()
  await list.dialog.getByText('是', { exact: true }).last().click()
  await list.dialog
    .locator('input[type=file]')
    .first()
    .setInputFiles(asUploads({ '名单.xlsx': workbook }))
  await list.add({ 'A.pdf': A, 'B.pdf': B, 'C.pdf': C })
  await service.api.call('POST /company-names', {
    full_name: '北京远航建设有限公司',
    short_names: ['远航建设'],
    meta: {},
  })
  await pair.button('查重阈值设置').click()
  await page.getByRole('spinbutton').fill('12.5')
  await pair.button('保存').click()
  await page.getByText('请输入6-100的整数').waitFor()
  await page.getByRole('dialog', { name: '阈值设置' }).getByRole('button', { name: '取消' }).click()
  await list.submit()
  await list.row('关联方').getByText('查重完成').waitFor(PATIENCE)
  await list.row('关联方').getByText('关联方').click()
  await list.pairRows.first().getByRole('button', { name: '查重结果' }).click()

  const markedCell = () => textsOf(page.locator('.excel-table:not(.invisible) .diff-active'))
  await expect.poll(markedCell, PATIENCE).toEqual(['北京远航建筑有限公司'])
  await pair.hasLines('left-icon', 'right-icon')
  await pair.button('查重结果').click()
  await expect.poll(pair.tabs).toEqual(['一对多 (1)', '一对一 (1)', '已忽略 (0)'])
  await page.keyboard.press('ArrowDown')
  await expect.poll(markedCell).toEqual(['北京远航建设有限公司'])
  await pair.hasLines('left-icon', 'right-icon')
  // another window has ignored the first one since, which is on the sheet that is hidden now
  await service.api.call(`PUT /compare/${/\d+/.exec(new URL(page.url()).hash)}/disregard`, { diff_ids: [1] })
  await pair.toggleIgnored(1)
  await expect.poll(() => textsOf(page.locator('.is-ignored'))).toEqual(['', '北京远航建设有限公司'])

  service.faults.add({ call: /download_html/, fail: { status: 500 }, times: 1 })
  await pair.switchTo('B.pdf')
  await page.getByText('加载 HTML 文档失败').waitFor()
  await pair.button('重试').click()
  await page.getByText('未发现重复内容').waitFor()
  // C has only the short name of a supplier
  await pair.switchTo('C.pdf')
  await expect.poll(markedCell, PATIENCE).toEqual(['北京远航建设有限公司'])
  await pair.hasLines('left-icon', 'right-icon')
  expect(await page.locator('.diff-control-item .company_abbreviation').count()).toBe(1)
  await pair.button('返回').click()
  await list.row('关联方').waitFor()
  expect(await page.locator('.pair-list').count()).toBe(0)
  expect(unexpected(problems)).toEqual([])
})

test('a pair with a workbook opens as PDF where the edition has no other page for it', {
  timeout: TIME_LIMIT,
}, async () => {
  const service = await startWebService()
  const { page } = await openBrowser(service, { signedIn: true, settings: { APP_DIST: 'ORBEL' } })
  const { pairs } = await createRepeatProject(service.api, { 'A.pdf': A, 'B.pdf': B, 'C.pdf': C })
  const [list, pair] = [projectList(page), pairPage(page)]
  // the local service takes no workbook that it would have to show as PDF
  await page.route('**/api/v1/compares', async (route) => {
    const answer = await route.fetch()
    const body = (await answer.text()).replaceAll('A.pdf"', 'A.xlsx"').replaceAll('"similar_threshold"', '"other"')
    await route.fulfill({ response: answer, body })
  })
  await page.goto('./#/repeatCheck')
  await list.row('滨江路').getByText('滨江路').click()
  await list.pairRows.filter({ hasText: 'A.xlsx' }).first().getByText('%').waitFor()
  // without a threshold no rate is too high
  expect(await list.pairRows.locator('.red, .green').count()).toBe(0)

  await list.pairRows.first().getByRole('button', { name: '查重结果' }).click()
  await pair.shows('1 / 6')
  await pair.button('下一篇').click()
  await pair.shows('1 / 1')
  expect(routeOf(page)).toContain(`/repeatCheckResult/${pairs[1].id}`)
})

test('refused files and a lost connection are told of, and a waiting project is sent again', {
  timeout: TIME_LIMIT,
}, async () => {
  const service = await startWebService({ config: { similarity_file_count_limit: 2 } })
  const { page } = await openBrowser(service, { signedIn: true })
  const list = projectList(page)
  await page.goto('./#/repeatCheck')
  await list.begin('滨江路')
  await list.add({ 'A.pdf': A, '副本.pdf': A, '空.pdf': new Uint8Array(), '说明.txt': C, 'B.pdf': B, 'C.pdf': C })
  for (const refusal of ['检测到重复文档', '文件大小不能为0KB', '仅支持 pdf', '最大上传文档数为2'])
    await list.toast(refusal)
  expect(await list.heldNames()).toEqual(['A.pdf', 'B.pdf'])

  service.faults.add({ call: /POST \/similarity\/projects$/, fail: { status: 500, message: '暂时不能创建' }, times: 1 })
  await list.submit()
  await list.toast('暂时不能创建')
  const reconnect = service.faults.add({ call: /projects\/upload/, drop: true })
  await list.submit()
  await list.toast('文件上传失败项目ID: 1')
  reconnect()

  await list.row('等待上传').getByRole('button', { name: '上传文件' }).click()
  expect(await list.dialog.getByPlaceholder('请输入项目名称').isDisabled()).toBe(true)
  await list.add({ 'A.pdf': A, 'B.pdf': B })
  await list.submit()
  await list.row('滨江路').getByText('查重完成').waitFor(PATIENCE)
  expect(await textsOf(page.locator('.list-row'))).toEqual([expect.stringMatching(/^1 滨江路 2 30%/)])

  await page.getByRole('button', { name: '修改项目名称' }).click()
  await page.locator('.el-message-box input').fill('滨江路二期')
  service.faults.add({ call: /^PUT .*name$/, times: 1, refuse: '名称已存在' })
  await page.keyboard.press('Enter')
  await toast(page, '名称已存在')
  await page.keyboard.press('Enter')
  await list.row('滨江路二期').waitFor()
})

test('the list restores its page, finds a pair by its number, sorts, and steps back from an emptied page', async () => {
  const service = await startWebService()
  const { pairs } = await createRepeatProject(service.api, { 'C.pdf': C, 'A.pdf': A, 'B.pdf': B })
  for (let number = 1; number <= 20; number++)
    await service.api.call('POST /similarity/projects', { name: `备用${number}` })
  const { page } = await openBrowser(service, { signedIn: true })
  const list = projectList(page)
  const pairNumbers = async () => (await textsOf(list.pairRows)).map((row) => Number.parseInt(row, 10))

  await page.goto(`./#/repeatCheck?cmp_id=${pairs[1].id}`)
  await expect.poll(pairNumbers).toEqual([pairs[1].id])
  await page.getByPlaceholder('请输入比对ID').fill('')
  await page.keyboard.press('Enter')
  await page.getByLabel('第 3 页').click()
  await list.row('滨江路').waitFor()
  await page.reload()
  await list.row('滨江路').getByText('滨江路').click()
  await expect.poll(pairNumbers).toEqual(pairs.map(({ id }) => id))
  const byRate = pairs.toSorted((a, b) => Number(a.similarity) - Number(b.similarity)).map(({ id }) => id)
  for (const order of [byRate, byRate.toReversed()]) {
    await page.getByRole('button', { name: '重复率', exact: true }).click()
    await expect.poll(pairNumbers).toEqual(order)
  }

  await list.row('滨江路').getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await list.row('备用10').waitFor()
  expect(routeOf(page)).toBe('/repeatCheck?page=2&size=10')
})

async function removeDuringUpload(service: TestService, page: Page) {
  const list = projectList(page)
  // the documents are files on the disk: the desktop client sends those by their path
  const folder = temporaryFolder()
  const paths = Object.entries({ 'A.pdf': A, 'B.pdf': B }).map(([name, bytes]) => {
    writeFileSync(join(folder, name), bytes)
    return join(folder, name)
  })
  async function create(name: string) {
    await list.begin(name)
    await list.dialog.locator('input[type=file]').setInputFiles(paths)
    await list.submit()
  }
  await page.getByRole('banner').getByText('文档查重').click()
  const release = hold(service, /projects\/upload/, 1)
  await create('作废')
  await list.row('作废').getByText('上传中...').waitFor()
  await list.row('作废').getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await list.toast('删除项目成功')
  release()

  await create('保留')
  await list.row('保留').getByText('查重完成').waitFor(PATIENCE)
  expect([await page.locator('.list-row').count(), await page.getByText('文件上传失败').count()]).toEqual([1, 0])
}

test('a project that is removed during its upload is no failure, in a browser', { timeout: TIME_LIMIT }, async () => {
  const service = await startWebService()
  const { page } = await openBrowser(service, { signedIn: true })
  await page.goto('./')
  await removeDuringUpload(service, page)
})

test('nor on the desktop', { timeout: TIME_LIMIT }, async () => {
  const service = await startTestService()
  const { page } = await launchDesktop({ server: service.url })
  await userButton(page).waitFor(PATIENCE)
  await removeDuringUpload(service, page)
})
