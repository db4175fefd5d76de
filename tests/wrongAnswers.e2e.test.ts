import type { Fault } from '@platform/service/http/Faults'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { makePdf } from './fixtures/makePdf'
import { launchDesktop } from './harness/launchDesktop'
import { openBrowser, startWebService } from './harness/openBrowser'
import { makeContracts, resultPage } from './harness/resultSteps'
import { holdScan } from './harness/signInSteps'
import { listRow, uploadPair } from './harness/uploadPair'

const json = (body: string) => ({ standIn: { type: 'application/json', body } })
const GATEWAY_PAGE = {
  standIn: { type: 'text/html', body: '<!doctype html><title>Guest network</title>Please sign in' },
}

/** Answers with status 200 that are not what was asked for. */
const WRONG_ANSWERS: Record<string, Omit<Fault, 'call'>> = {
  'a web page': GATEWAY_PAGE,
  'an empty body': json(''),
  null: json('null'),
  'an empty record': json('{}'),
  'an empty envelope': json('{"status":"ok","data":null}'),
  'an answer cut short': { cutAfter: 20 },
}

const REASON = /网络错误|未收到差异数据/

async function reloadAt(page: Page, route: string) {
  await page.goto('about:blank')
  await page.goto(route)
}

async function openWithComparison() {
  const service = await startWebService()
  const { id } = await service.api.compare(await makeContracts())
  return { service, id, ...(await openBrowser(service, { signedIn: true })) }
}

test.for([
  {
    name: 'the configuration',
    call: /^GET \/config$/,
    route: () => '',
    shows: (page: Page) => page.locator('.start-failure').getByText(REASON).waitFor(),
  },
  {
    name: 'the list',
    call: /^POST \/compares$/,
    route: () => '#/projectList',
    shows: (page: Page) => page.locator('.list-table[aria-busy=false]').getByText(REASON).waitFor(),
  },
  {
    name: 'the files of a one-to-many result',
    call: /^GET \/otm-common\/compares$/,
    route: () => '#/otmDiffResult/7',
    shows: (page: Page) => page.locator('.el-result').getByText(REASON).waitFor(),
  },
  {
    name: 'the differences',
    call: /^GET \/compares\/\d+\/data$/,
    route: (id: number) => `#/diffResult/${id}`,
    async shows(page: Page) {
      await page.locator('.result-notice').getByText(REASON).waitFor()
      expect(await page.getByText('未发现差异').count()).toBe(0)
    },
  },
])("a wrong answer in place of $name gives a reason in a user's words", async ({ call, route, shows }) => {
  const { service, id, page } = await openWithComparison()
  holdScan(service)
  for (const [name, answer] of Object.entries(WRONG_ANSWERS)) {
    const mend = service.faults.add({ call, ...answer })
    await reloadAt(page, route(id))
    await expect(shows(page), name).resolves.toBeUndefined()
    mend()
  }
})

test('an upload that a gateway answered has failed, and can be sent again', async () => {
  const service = await startWebService()
  const { page } = await openBrowser(service, { signedIn: true })
  const { left, right } = await makeContracts()
  service.faults.add({ call: /^POST \/compare$/, times: 1, ...GATEWAY_PAGE })
  await page.goto('')
  const documents = { '初稿.pdf': left, '终稿.pdf': right }
  await uploadPair(page, documents)
  await page.getByText(/文件上传失败.*网络错误/).waitFor()

  await page.getByRole('button', { name: '上传文件' }).click()
  await page.getByText('拖拽或点击上传文档').waitFor()
  const row = await uploadPair(page, documents)
  await row.getByRole('button', { name: '比对结果' }).waitFor()
})

test('a list whose stream stays silent comes by the plain request', async () => {
  const { service, page } = await openWithComparison()
  service.faults.add({ call: /^POST \/compares$/, times: 1, delay: new Promise(() => {}) })
  await page.goto('')
  await listRow(page, 'a.pdf').waitFor()
})

test('the strip stops loading when the left document has failed', async () => {
  const { service, id, page } = await openWithComparison()
  const { file1_id } = await service.api.call<{ file1_id: number }>(`GET /compares/${id}`)
  service.faults.add({ call: new RegExp(`/files/${file1_id}/download_pdf`), fail: { status: 500 } })
  await page.goto(`#/diffResult/${id}`)
  await resultPage(page).column('right').locator('canvas').first().waitFor()
  await page.getByText('加载中...').first().waitFor({ state: 'hidden' })
})

test('pages that no longer load because the session has ended lead to the sign-in', async () => {
  const service = await startWebService({ config: { file_range_load: true } })
  const picture = { box: [0, 0, 595, 842] as const, bytes: 200_000 }
  const scan = await makePdf({
    pages: Array.from({ length: 10 }, (_, page) => ({ lines: [`${page}`], images: [picture] })),
  })
  const { id } = await service.api.compare({ left: scan, right: scan })
  const { page } = await openBrowser(service, { signedIn: true })
  // customer service asks now and then, and would notice it too
  await page.route(/\/crm/, (route) => route.abort())
  await page.goto(`#/diffResult/${id}`)
  await resultPage(page).column('right').locator('canvas').first().waitFor()
  service.endSessions()
  await resultPage(page).column('right').locator('.page-tool input').fill('9')
  await page.keyboard.press('Enter')
  await page.waitForURL(/#\/login/)
})

test('the desktop client goes on when the server accepts and never answers', async () => {
  const service = await startWebService()
  holdScan(service)
  service.faults.add({ call: /^GET \/config$/, times: 2, delay: new Promise(() => {}) })
  const { page, context } = await launchDesktop({ server: service.url })
  await page.clock.install()
  await page.reload()
  expect(context.pages()).toHaveLength(2)
  await expect.poll(() => page.clock.fastForward(120_000).then(() => context.pages().length)).toBe(1)
})
