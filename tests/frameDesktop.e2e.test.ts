import type { IncomingHttpHeaders } from 'node:http'
import type { ShellMessage } from '@bridge/types'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { launchDesktop } from './harness/launchDesktop'
import { serveHttp } from './harness/serveHttp'
import { holdScan, routeOf, signInByForm, signOutByMenu, userButton } from './harness/signInSteps'
import { startTestService } from './harness/startTestService'

const sizeOf = (page: Page) =>
  page.evaluate(() => {
    if (screenX < 0) return 'off screen'
    return outerWidth === screen.availWidth ? 'maximised' : `${innerWidth} x ${innerHeight}`
  })

test('from the sign-in window to the frame and back, with the window buttons', async () => {
  const service = await startTestService()
  const scan = holdScan(service)
  const settings = { APP_HELP_CENTER: 'https://help.example' }
  const { page, context, openedLinks, exitCode } = await launchDesktop({ server: service.url, settings })
  const problems: string[] = []
  page.on('pageerror', (failure) => problems.push(failure.message))
  page.on('console', (message) => ['warning', 'error'].includes(message.type()) && problems.push(message.text()))
  const button = (name: string) => page.locator('.window-toolbar').getByRole('button', { name })

  await page.getByAltText('二维码').waitFor()
  await expect.poll(() => sizeOf(page)).toBe('700 x 360')
  await expect.poll(() => context.pages().length).toBe(1)
  await page.getByRole('button', { name: '帮助文档' }).click()
  await expect.poll(openedLinks).toEqual(['https://help.example/#/helpCenter/Tavrelle'])
  await page.getByRole('button', { name: '《用户协议》' }).click()
  await page.getByRole('button', { name: '关闭此对话框' }).click()

  scan()
  await userButton(page).waitFor()
  await expect.poll(() => sizeOf(page)).toBe('maximised')
  await page.reload()
  await userButton(page).waitFor()
  await button('还原').click()
  await expect.poll(() => sizeOf(page)).toBe('700 x 360')
  await page.locator('header .window-drag').dblclick()
  await button('还原').waitFor()
  await expect.poll(() => sizeOf(page)).toBe('maximised')
  expect(problems).toEqual([])

  const scanAgain = holdScan(service)
  service.endSessions()
  await page.reload()
  await page.getByAltText('二维码').waitFor()
  await expect.poll(() => sizeOf(page)).toBe('700 x 360')
  await button('最大化').waitFor()
  scanAgain()
  await userButton(page).waitFor()
  expect(routeOf(page)).toMatch(/^\/projectList/)

  holdScan(service)
  await signOutByMenu(page)
  await expect.poll(() => sizeOf(page)).toBe('700 x 360')
  await button('最小化').click()
  await expect.poll(() => sizeOf(page)).toBe('off screen')
  await button('关闭').evaluate((close: HTMLElement) => void setTimeout(() => close.click()))
  expect(await exitCode).toBe(0)
})

test('after the account form: the agreement, then an update with its notes, a failed download and a good one', async () => {
  const asked: { url?: string; headers: IncomingHttpHeaders }[] = []
  const content = '---\nversion: 9.9\ndate: 2026-1-5\n---\n- 比对**更快**<img src=x onerror="document.title=1">'
  const contentServer = await serveHttp(({ url, headers }, response) => {
    asked.push({ url, headers })
    response.end(JSON.stringify({ data: [{ attributes: { content } }] }))
  })
  const service = await startTestService()
  holdScan(service)
  const settings = { APP_STRAPI_SERVER: new URL('/api/', contentServer).href, APP_STRAPI_TOKEN: 'notes-token' }
  const { page } = await launchDesktop({ server: service.url, settings })
  const send = (message: ShellMessage) => page.evaluate((message) => postMessage(message), message)

  await page.getByAltText('二维码').waitFor()
  expect(asked).toEqual([])
  await page.evaluate(() => location.assign('#/account-login'))
  await signInByForm(page)
  await expect.poll(() => sizeOf(page)).toBe('maximised')
  await page.getByText('点击勾选').click()
  await page.getByRole('button', { name: '同意，立即使用系统' }).click()

  await send({ event: 'release-notes', data: { version: '1.2.0', size: '85.23MB' } })
  const entry = page.getByRole('button', { name: '升级软件' })
  await entry.click()
  const dialog = page.locator('.client-upgrade-dialog')
  await dialog.getByText('发现新版本：1.2.0').waitFor()
  expect(await dialog.locator('.notes li').innerHTML()).toBe('比对<strong>更快</strong>')
  expect(asked).toHaveLength(1)
  expect(decodeURI(asked[0].url ?? '')).toBe(
    '/api/tavrelle-changelogs?pagination[page]=1&pagination[pageSize]=1&sort[]=createdAt:desc',
  )
  expect(asked[0].headers.authorization).toBe('Bearer notes-token')
  expect(asked[0].headers).not.toHaveProperty('x-csrf-token')

  // the download fails while its dialog is closed
  await dialog.getByRole('button', { name: '立即下载' }).click()
  await send({ event: 'update-client-progress', data: { progress: '40.00', transferred: '34 MB', total: '85 MB' } })
  await dialog.getByText('34 MB / 85 MB').waitFor()
  await dialog.getByRole('button', { name: '关闭此对话框' }).click()
  await dialog.waitFor({ state: 'hidden' })
  await send({ event: 'update-client-error', data: { message: 'checksum mismatch' } })
  await page.getByText('checksum mismatch').waitFor()

  await entry.click()
  await dialog.getByRole('button', { name: '立即下载' }).click()
  await dialog.getByText('- / -').waitFor()
  await send({ event: 'update-client-downloaded' })
  await dialog.getByRole('button', { name: '重启应用' }).waitFor()
  expect(await dialog.getByRole('progressbar').getAttribute('aria-valuenow')).toBe('100')
})
