import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { ShareRecord } from '@/session/api/shares'
import { fillerParagraphs, typeset } from './fixtures/typeset'
import { openBrowser, startWebService } from './harness/openBrowser'
import { button } from './harness/pageSteps'

async function shareComparison() {
  const service = await startWebService()
  const [left, right] = await Promise.all([typeset(fillerParagraphs(2)), typeset(fillerParagraphs(3))])
  const { id } = await service.api.compare({ left, right })
  const { share_key: key } = await service.api.call<ShareRecord>(`POST /share/${id}`)
  const protect = () =>
    service.api.call(`PUT /share/${key}/status`, { expire: 1, enable_password: true, password: '密码 1' })
  return { service, key, protect, ...(await openBrowser(service)) }
}

const resultOpens = (page: Page) => page.locator('[data-result-page="DiffResult"]').waitFor()

/** The service's shares last a day at least, so their end is played here. */
const answerStatus = (page: Page, json: object) => page.route('**/status', (route) => route.fulfill({ json }))

test('a link without a password opens the result, in each of its forms, and keeps its address', async () => {
  const { service, key, context } = await shareComparison()
  // as after a sign-in in another tab, on a server that checks visitors' tokens too
  service.faults.add({ call: /^POST \/share/, fail: { status: 403, type: 911 }, times: 1 })
  for (const link of [
    `/s/${key}`,
    `s/${key}`,
    `#/diffResultShare?shareKey=${key}`,
    `#/pdfDiffResult?shareKey=${key}`,
  ]) {
    const page = await context.newPage()
    await page.goto(link)
    await page.waitForURL(/resultId=1/)
    await page.reload()
    await resultOpens(page)
    const [opened, given] = [new URL(page.url()), new URL(link, service.url)]
    expect([opened.pathname, opened.hash]).toEqual([given.pathname, given.hash])
    await page.close()
  }
})

test('a protected link asks until the password is right, also with blanks around it', async () => {
  const { key, protect, page, problems } = await shareComparison()
  await protect()
  let checks = 0
  page.on('request', (request) => request.method() === 'POST' && request.url().endsWith('/status') && checks++)
  await page.goto(`/s/${key}`)
  const field = page.getByLabel('请输入密码：')
  const submit = page.getByRole('button', { name: '查看文档' })

  await submit.click()
  await page.getByText('请输入分享密码').waitFor()
  await field.fill('wrong')
  await submit.click()
  await page.getByText('分享密码错误').waitFor()
  expect(await field.evaluate((input) => input === document.activeElement)).toBe(true)
  expect(problems).toEqual([])

  await field.fill(' 密码 1 ')
  await field.press('Enter')
  await resultOpens(page)
  expect(checks).toBe(2)
})

test('a link that could not be checked has not ended: it can be tried again', async () => {
  const { service, key, page } = await shareComparison()
  for (const fault of [
    { call: /^GET .*status/, fail: { status: 502 } },
    { call: /^GET .*status/, standIn: { type: 'text/html', body: '<p>Please sign in' } },
    { call: /^GET .*status/, drop: true },
    { call: /config/, fail: { status: 500 } },
  ]) {
    const mend = service.faults.add(fault)
    await page.goto(`/s/${key}`)
    const retry = button(page, '重试')
    await retry.waitFor()
    mend()
    await retry.click()
    await resultOpens(page)
  }
})

test('links that lead nowhere say so', async () => {
  const { key, protect, page } = await shareComparison()
  await protect()
  const invalid = page.getByText('文档分享已失效')

  await page.goto(`/s/${key}`)
  await page.getByLabel('请输入密码：').fill('密码 1')
  await answerStatus(page, { status: 'error', type: 2, message: '分享链接已失效' })
  await page.keyboard.press('Enter')
  await invalid.waitFor()

  await answerStatus(page, { status: 'ok', data: { enable_password: true, expired: true } })
  await page.reload()
  await invalid.waitFor()
  await page.unrouteAll()

  await page.goto('/s/k_unknown')
  await invalid.waitFor()
  await page.getByRole('button', { name: '返回首页' }).click()
  await page.waitForURL(/\/tavrelle\/#\//)
})
