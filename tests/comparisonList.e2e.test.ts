import { execFileSync } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { makePdf } from './fixtures/makePdf'
import { launchDesktop } from './harness/launchDesktop'
import { openBrowser, startWebService } from './harness/openBrowser'
import { button } from './harness/pageSteps'
import type { TestService } from './harness/startTestService'
import { dropFiles, listLoaded, listRow, openUploadForm, uploadPair, writeDocuments } from './harness/uploadPair'

const UPLOAD = /^POST \/compare$/
const left = await makePdf({ pages: ['The price is 100 euros.\n\nPayment is due in May.'] })
const right = await makePdf({ pages: ['The price is 900 euros.\n\nPayment is due in June.'] })

const ids = (page: Page) => async () => (await page.locator('.list-row > td:nth-child(2)').allTextContents()).join(' ')

/** Toasts leave by themselves, so they are noted as they come. Gives the function that waits for one. */
async function watchToasts(page: Page) {
  await listLoaded(page)
  await page.addStyleTag({ content: '.el-notification { pointer-events: none }' })
  const shown = await page.evaluateHandle(() => {
    const texts = new Set<string>()
    new MutationObserver(() => {
      for (const toast of document.querySelectorAll('.el-notification')) texts.add(toast.textContent)
    }).observe(document.body, { childList: true, subtree: true })
    return texts
  })
  return (message: string) => expect.poll(() => shown.evaluate((texts) => [...texts].join())).toContain(message)
}

async function choose(page: Page, select: string, option: string) {
  await page.locator('.el-select').filter({ hasText: select }).click()
  await page.getByRole('option', { name: option, exact: true }).click()
}

/** Keeps uploads waiting at the server until the returned function is called. */
function holdUploads(service: TestService) {
  let release = () => {}
  const delay = new Promise<void>((resolve) => {
    release = resolve
  })
  service.faults.add({ call: UPLOAD, delay })
  return release
}

/** Puts a pipe in the place of a stored right document: its comparison stops half-way until the returned function is called. */
function holdRightDocument({ dataDir }: TestService, id: number) {
  const path = join(dataDir, `comparisons/${id}/file2.pdf`)
  const bytes = readFileSync(path)
  rmSync(path)
  execFileSync('mkfifo', [path])
  return () => writeFile(path, bytes)
}

async function inBrowser(service: TestService, APP_DIST = 'SAMBRO') {
  const { page, problems } = await openBrowser(service, { signedIn: true, settings: { APP_DIST } })
  await page.goto('#/projectList')
  return { page, problems, told: await watchToasts(page) }
}

async function onDesktop(service: TestService) {
  await service.api.call('POST /user/service-agreement')
  // the local service accepts the sign-in code by itself
  const { page } = await launchDesktop({ server: service.url })
  return { page, problems: [], told: await watchToasts(page) }
}

const CLIENTS = [
  { client: 'a browser', open: inBrowser },
  { client: 'the desktop client', open: onDesktop },
]

test.each(CLIENTS)('in $client: drop, follow, find, sort, page and remove', async ({ open }) => {
  const service = await startWebService()
  const { page, problems, told } = await open(service)

  const release = holdUploads(service)
  const form = await openUploadForm(page)
  await dropFiles(form.locator('.file-drop-area'), writeDocuments({ '合同 初稿.pdf': left, '合同 终稿.pdf': right }))
  await button(page, '开始比对').click()
  const row = listRow(page, '合同 初稿.pdf')
  await row.getByText('上传中...').waitFor()
  await told('创建成功，上传中...')
  release()
  await row.getByRole('button', { name: '比对结果' }).waitFor()
  expect(await row.locator('td').allTextContents()).toEqual(expect.arrayContaining(['1', '合同 终稿.pdf', '2']))

  // the same file twice is simply compared
  const same = writeDocuments({ 'same.pdf': left })
  for (const side of [1, 2]) {
    await (await openUploadForm(page)).locator('input[type="file"]').setInputFiles(same)
    await page.getByText(`${side}. same.pdf`).waitFor()
  }
  await button(page, '开始比对').click()
  await listRow(page, 'same.pdf').getByRole('button', { name: '比对结果' }).waitFor()
  expect(await service.api.row(2)).toMatchObject({ total_diff: 0 })

  for (let count = 0; count < 10; count++) await service.api.call('POST /compares/new', {})
  await page.reload()
  await expect.poll(ids(page)).toBe('12 11 10 9 8 7 6 5 4 3')
  await page.locator('.btn-next').click()
  await expect.poll(ids(page)).toBe('2 1')
  await page.reload()
  await expect.poll(ids(page)).toBe('2 1')
  await choose(page, '10条/页', '20条/页')
  await expect.poll(ids(page)).toBe('12 11 10 9 8 7 6 5 4 3 2 1')

  await choose(page, '全部', '比对完成')
  await expect.poll(ids(page)).toBe('2 1')
  for (const _ of ['ascending', 'descending']) await button(page, '差异总数').click()
  await expect.poll(ids(page)).toBe('1 2')
  await choose(page, '比对ID', '文档名')
  await page.getByPlaceholder('请输入文档名').fill('终稿')
  await button(page, '搜索').click()
  await expect.poll(ids(page)).toBe('1')
  // an older address of the list
  await page.goto(page.url().replace('projectList', 'fileList'))
  await page.getByRole('navigation').getByText('文档比对').click()
  await page.reload()
  await expect.poll(ids(page)).toBe('1')
  expect(await page.getByPlaceholder('请输入文档名').inputValue()).toBe('终稿')

  await button(page, '删除').click()
  await button(page, '确定').click()
  await page.getByText('暂无数据').waitFor()
  expect(await service.api.row(1)).toBeUndefined()
  expect(problems).toEqual([])
})

test.each(CLIENTS)('in $client: the stream alone takes a row from the queue to its result', async ({ open }) => {
  const service = await startWebService()
  const earlier = await service.api.compare({ left, right })
  const finishEarlier = holdRightDocument(service, earlier.id)
  await service.api.call(`POST /launch-compare/${earlier.id}`, {})
  const { page } = await open(service)

  const row = await uploadPair(page, { 'old.pdf': left, 'new.pdf': right })
  await row.getByText('排队中...').waitFor()
  const finish = holdRightDocument(service, earlier.id + 1)
  // no backup fetch gets through from here on
  service.faults.add({ call: /^POST \/compares$/, drop: true })

  await finishEarlier()
  await row.getByRole('progressbar').getByText('45%').waitFor()
  await finish()
  await row.getByRole('button', { name: '比对结果' }).waitFor()
})

test.each(['SAMBRO', 'NEMBRA'])(
  '%s: every column of the list and of a folder is in sight in a window 1280 pixels wide',
  async (edition) => {
    const service = await startWebService()
    const { id } = await service.api.call<{ id: number }>('POST /compare/create-folder', {
      folder1: '旧',
      folder2: '新',
    })
    await service.api.upload({ left, right, names: [`${'很长的名字'.repeat(9)}.pdf`, 'b.pdf'], fields: { parent: id } })
    const { page } = await inBrowser(service, edition)
    await button(page, '展开').click()
    await button(page, '比对结果').waitFor()
    const hiddenWidths = await page
      .locator('.list-table > .scroller')
      .evaluateAll((tables) => tables.map((table) => table.scrollWidth - table.clientWidth))
    expect(hiddenWidths).toEqual([0, 0])
  },
)

test('the last row of a full list can be removed beside the customer-service bar', async () => {
  const service = await startWebService()
  for (let count = 0; count < 10; count++) await service.api.call('POST /compares/new', {})
  const { page } = await inBrowser(service)
  await page.getByRole('toolbar', { name: '客户服务' }).waitFor()
  await button(page, '删除').last().click({ trial: true })
})

test('files that cannot be compared are refused with the reason, and the good one stays', async () => {
  const service = await startWebService({ config: { max_file_size_mb: 1 } })
  const { page, told } = await inBrowser(service)
  const chooser = (await openUploadForm(page)).locator('input[type="file"]')

  const tooLarge = new Uint8Array(1024 ** 2 + 1)
  await chooser.setInputFiles(
    writeDocuments({ 'a.txt': 'a', 'empty.pdf': '', 'large.pdf': tooLarge, 'good.pdf': left }),
  )
  for (const reason of ['仅支持 pdf、docx、xlsx，', '文件大小不能为0KB', '不能超过 1MB']) await told(reason)

  const question = page.getByRole('dialog').filter({ hasText: '文件可能已损坏，请确认是否继续比对？' })
  await chooser.setInputFiles(writeDocuments({ 'damaged.pdf': left.slice(0, 200) }))
  await button(page, '开始比对').click()
  await question.getByRole('button', { name: '取消' }).click()
  await button(page, '移除').last().click()
  expect(await service.api.row(1)).toBeUndefined()

  await chooser.setInputFiles(writeDocuments({ 'locked.pdf': await makePdf({ pages: ['a'], password: 'pw' }) }))
  await button(page, '开始比对').click()
  await question.getByRole('button', { name: '继续比对' }).click()
  await listRow(page, 'good.pdf').getByRole('button', { name: '错误信息' }).click()
  await page.getByRole('dialog', { name: '错误信息' }).getByText(/密码/).waitFor()
})

const THIRTY = Object.fromEntries(Array.from({ length: 30 }, (_, index) => [`part-${index + 1}.pdf`, left]))

test('of thirty files the personal form keeps two; a source document and the report can be saved', async () => {
  const { page, told } = await inBrowser(await startWebService())
  const row = await uploadPair(page, THIRTY)
  await told('最多支持2个文档')
  await row.getByText('part-2.pdf').waitFor()

  const save = async (name: string) => {
    const [download] = await Promise.all([page.waitForEvent('download'), button(page, name).last().click()])
    return download
  }
  expect((await save('导出结果')).suggestedFilename()).toMatch(/\.xlsx$/)
  const source = await save('下载')
  expect([source.suggestedFilename(), new Uint8Array(readFileSync(await source.path()))]).toEqual(['part-2.pdf', left])
})

test('of thirty files the enterprise form pairs ten, which go out though their user leaves, past a lost connection', async () => {
  const service = await startWebService()
  const { page, told } = await inBrowser(service, 'ORBEL')
  await page.route('**/api/v1/compare', (route) => route.abort('connectionreset'), { times: 1 })
  await uploadPair(page, THIRTY)
  await told('最多支持创建5个对比任务，超出部分将不再创建')
  // the documents are still being checked
  const menu = page.getByRole('navigation')
  await menu.getByText('文档查重').click()
  await told('创建成功，上传中...')
  await menu.getByText('文档比对').click()
  await told('文件上传失败比对ID')
  await listRow(page, 'part-10.pdf').waitFor()
  await expect.poll(() => button(page, '比对结果').count(), { timeout: 40_000 }).toBe(4)
  expect(await button(page, '上传文件').count()).toBe(1)
})

test.each(CLIENTS)('in $client: no server, then a connection lost during the upload', async ({ open }) => {
  const service = await startWebService()
  const { page, told } = await open(service)
  const scan = await makePdf({ pages: [{ images: [{ box: [0, 0, 500, 700], bytes: 8_000_000 }] }] })
  const documents = { 'scan.pdf': scan, 'b.pdf': right }

  const comeBack = service.faults.add({ call: /^POST \/compares/, drop: true })
  const row = await uploadPair(page, documents)
  await told('网络错误')
  await page.getByText('1. scan.pdf').waitFor()
  comeBack()

  const mendLine = service.faults.add({ call: UPLOAD, drop: true })
  await button(page, '开始比对').click()
  await told('文件上传失败比对ID: 1')
  mendLine()

  // the comparison is still there, and takes its documents at a second try
  await button(page, '上传文件').click()
  await page.getByText('拖拽或点击上传文档').waitFor()
  await uploadPair(page, documents)
  await row.getByRole('button', { name: /比对结果|错误信息/ }).waitFor()
  expect(await ids(page)()).toBe('1')

  // a list that cannot be loaded says so, and does not pass for an empty one
  service.faults.add({ call: /^POST \/compares/, drop: true })
  await page.reload()
  await page.locator('.list-table').getByText('网络错误').waitFor()
})
