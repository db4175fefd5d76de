import { readFileSync } from 'node:fs'
import { PDFDocument } from 'pdf-lib'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { launchDesktop } from './harness/launchDesktop'
import { openBrowser, startWebService } from './harness/openBrowser'
import { makeContracts, resultPage } from './harness/resultSteps'
import { holdScan, signOutByMenu, userButton } from './harness/signInSteps'
import type { TestService } from './harness/startTestService'
import { listRow, uploadPair } from './harness/uploadPair'

const TIME_LIMIT = 180_000

async function readResult(page: Page) {
  const result = resultPage(page)
  await result.shows('1 / 5')

  await result.filterBy('段落文字改动 3')
  await result.shows('1 / 3')
  await result.button('下一处').click()
  await result.shows('2 / 3')
  await page.keyboard.press('ArrowDown')
  await result.shows('3 / 3')
  expect(await result.button('下一处').isDisabled()).toBe(true)

  await result.button('差异点').click()
  await expect
    .poll(() => page.locator('.unit-diff').allTextContents())
    .toEqual(['左：捌拾万右：玖拾万', '左：三十右：六十', '左：甲右：乙'])
  expect(await page.locator('.difference-item.active').innerText()).toContain('甲')
  await result.shows('3 / 3')

  await result.button('目录').click()
  await result.openChapter('第二章 交付')
  await expect.poll(result.pageNumbers).toEqual(['2', '2'])
}

/** Gives the text that the owner would send. */
async function shareWithPassword(page: Page): Promise<string> {
  await resultPage(page).button('分享').click()
  const dialog = page.getByRole('dialog', { name: '分享比对结果' })
  await dialog.getByText('有密码').click()
  await page.getByText('修改分享设置成功').waitFor()
  await dialog.locator('.address').getByRole('button').click()
  await page.getByText('复制链接成功').waitFor()
  const invitation = await dialog.getByLabel('打开分享链接').inputValue()
  await page.keyboard.press('Escape')
  return invitation
}

async function visit(service: TestService, invitation: string) {
  const [, link, password] = /^打开分享链接 (\S+) {2}密码 (\w{4})$/.exec(invitation) ?? []
  const { page, problems, context } = await openBrowser(service)
  await page.goto(link)
  async function enter() {
    await page.getByLabel('请输入密码：').fill(password)
    await page.keyboard.press('Enter')
  }
  await enter()
  await readResult(page)

  await page.reload()
  await enter()
  await resultPage(page).shows('3 / 3')
  await page.getByText('此文档来自他人分享').waitFor()
  expect(await page.getByRole('button', { name: /^(返回|分享|导出)/ }).count()).toBe(0)
  expect(problems).toEqual([])
  await context.close()
}

async function exportMarkedPdf(page: Page) {
  const download = page.waitForEvent('download')
  await resultPage(page).column('right').getByRole('button', { name: '导出比对结果批注文件' }).click()
  expect((await download).suggestedFilename()).toMatch(/终稿.*\.pdf$/)
  const pdf = await PDFDocument.load(readFileSync(await (await download).path()))
  expect(pdf.getPage(0).node.Annots()?.size()).toBeGreaterThan(0)
}

/** From the sign-in page, whose code the service scans by itself, back to it. */
async function walkMainRoad(service: TestService, page: Page) {
  const { left, right } = await makeContracts()
  await userButton(page).waitFor()
  const row = await uploadPair(page, { '初稿.pdf': left, '终稿.pdf': right })
  await row.getByRole('button', { name: '比对结果' }).click()

  await readResult(page)
  await visit(service, await shareWithPassword(page))
  await exportMarkedPdf(page)

  await resultPage(page).button('返回').click()
  await listRow(page, '初稿.pdf').waitFor()
  holdScan(service)
  await signOutByMenu(page)
  await page.getByAltText('二维码').waitFor()
}

test('the main road in a browser, with every body enciphered', { timeout: TIME_LIMIT }, async () => {
  const service = await startWebService({ scanDelay: 0, config: { binary_json: true, http_secure_map: true } })
  const { page, problems } = await openBrowser(service)
  await page.goto('')
  await walkMainRoad(service, page)
  expect(problems.filter((problem) => !problem.includes('401 (Unauthorized)'))).toEqual([])
})

test('the main road in the desktop client', { timeout: TIME_LIMIT }, async () => {
  // with the worker as `npm start` has it
  const service = await startWebService({ scanDelay: 0, workerBundle: undefined })
  const { page } = await launchDesktop({ server: service.url })
  const problems: string[] = []
  page.on('pageerror', (failure) => problems.push(failure.message))
  page.on('console', (message) => ['warning', 'error'].includes(message.type()) && problems.push(message.text()))
  await walkMainRoad(service, page)
  expect(problems).toEqual([])
})
