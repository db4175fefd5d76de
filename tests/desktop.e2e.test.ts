import type { ShellMessage } from '@bridge/types'
import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { DESKTOP_ORIGIN, type Desktop, launchDesktop } from './harness/launchDesktop'
import { serveHttp } from './harness/serveHttp'
import { userButton } from './harness/signInSteps'
import { startTestService } from './harness/startTestService'

/** An index page that does nothing by itself. */
const launchBare = () => launchDesktop({ pages: { 'index.html': '<!doctype html><body>bare</body>' } })

const serveForeignPage = (html: string) =>
  serveHttp((_, response) => response.writeHead(200, { 'content-type': 'text/html' }).end(html))

const placeOf = (page: Page) => page.evaluate(() => ({ onScreen: screenX >= 0, size: [innerWidth, innerHeight] }))

async function collectMessages(page: Page) {
  const messages = await page.evaluateHandle(() => {
    const list: ShellMessage[] = []
    window.addEventListener('message', ({ data }) => list.push(data))
    return list
  })
  return () => messages.jsonValue()
}

describe('the windows', () => {
  test('the loading window covers the start; then the page sizes, minimises and closes the main one', async () => {
    const { page, context, windowAt, startAgain, exitCode } = await launchBare()
    const loading = await windowAt(`${DESKTOP_ORIGIN}/static/loading`)
    await loading.getByText('正在启动 Tavrelle...').waitFor()
    await expect.poll(() => placeOf(loading)).toMatchObject({ onScreen: true })
    expect(await placeOf(page)).toMatchObject({ onScreen: false })

    const messages = await collectMessages(page)
    await page.evaluate(() => window.Client?.setAppReady())
    await expect.poll(() => placeOf(page)).toEqual({ onScreen: true, size: [700, 360] })
    await expect.poll(() => context.pages().length).toBe(1)
    // going back must not lead out of the client
    await expect.poll(() => page.evaluate(() => history.length)).toBe(1)

    await page.evaluate(() => window.Client?.maximizeWindow())
    await expect.poll(() => page.evaluate(() => outerWidth === screen.availWidth)).toBe(true)
    await page.evaluate(() => window.Client?.setLoginWindowSize())
    await expect.poll(() => placeOf(page)).toEqual({ onScreen: true, size: [700, 360] })
    await expect.poll(messages).toStrictEqual([{ event: 'window-maximized' }, { event: 'window-unmaximized' }])

    await page.evaluate(() => window.Client?.minimizeWindow())
    await expect.poll(() => placeOf(page)).toMatchObject({ onScreen: false })
    expect(await startAgain().exitCode).toBe(0)
    await expect.poll(() => placeOf(page)).toEqual({ onScreen: true, size: [700, 360] })

    // the guard of a page with queued uploads; it counts only after a gesture
    await page.evaluate(() => window.addEventListener('beforeunload', (event) => event.preventDefault()))
    const dialogs: string[] = []
    page.on('dialog', (dialog) => dialogs.push(dialog.type()))
    await page.click('body')
    await page.evaluate(() => void setTimeout(() => window.Client?.closeWindow()))
    expect(await exitCode).toBe(0)
    expect(dialogs).toEqual([])
  })

  test('a screen of our own that asks for a new window opens in the main one', async () => {
    const service = await startTestService()
    const { page, openedLinks } = await launchDesktop({ server: service.url })
    await userButton(page).waitFor()
    await page.evaluate(() => void window.open('#/diffResultDemo'))
    await page.locator('.diff-result').waitFor()
    expect(openedLinks()).toEqual([])
  })

  test('the loading window can end the client', async () => {
    const { windowAt, exitCode } = await launchBare()
    const loading = await windowAt(`${DESKTOP_ORIGIN}/static/loading`)
    await loading.getByLabel('关闭').evaluate((button: HTMLElement) => void setTimeout(() => button.click()))
    expect(await exitCode).toBe(0)
  })

  test('a crashed page is reloaded on "是" and ends the client on "否"', async () => {
    let starts = 0
    const counter = await serveHttp((_, response) => response.end(String(++starts)))
    const script = `Client.setAppReady(); Client.http({ method: 'GET', url: '${counter}' })`
    const desktop = await launchDesktop({
      pages: { 'index.html': '<script src="start.js"></script>', 'start.js': script },
    })
    const session = await desktop.context.newCDPSession(desktop.page)
    await expect.poll(() => [starts, desktop.context.pages().length]).toEqual([1, 1])

    async function crashAndAnswer({ windowAt }: Desktop, answer: string) {
      session.send('Page.crash').catch(() => {})
      const box = await windowAt('data:text/html;charset')
      await box.getByText('应用程序发生异常，是否要重新加载应用程序？').waitFor()
      const closed = box.waitForEvent('close')
      await box
        .getByRole('button', { name: answer })
        .evaluate((button: HTMLElement) => void setTimeout(() => button.click()))
      await closed
    }
    await crashAndAnswer(desktop, '是')
    await expect.poll(() => starts).toBe(2)
    await crashAndAnswer(desktop, '否')
    expect(await desktop.exitCode).toBe(0)
  })
})

describe('what a page can reach', () => {
  test('only web and mail addresses are opened, outside, and the window stays where it is', async () => {
    const { page, context, openedLinks, output } = await launchBare()
    await page.evaluate(() => {
      window.Client?.setAppReady()
      for (const address of ['file:///etc/hosts', 'smb://host/run.exe', '--help', 'mailto:a@example.com']) {
        window.Client?.openLink(address)
      }
      // with an opener, the call now and then never returns when the window is closed under the test driver
      window.open('https://example.com/window', '_blank', 'noopener')
      document.body.innerHTML = '<a href="https://example.com/link">link</a>'
    })
    await page.getByText('link').click()
    await page.evaluate(() => location.assign('file:///etc/hosts'))
    // nothing tells of a navigation that does not happen
    await page.waitForTimeout(1000)

    await expect
      .poll(() => openedLinks().sort())
      .toEqual(['https://example.com/link', 'https://example.com/window', 'mailto:a@example.com'])
    await expect.poll(() => output().match(/dropped/g)).toHaveLength(3)
    await expect.poll(() => context.pages().map((window) => window.url())).toEqual([`${DESKTOP_ORIGIN}/index`])
  })

  test('our pages have the bridge in frames too; foreign pages and what they embed have none', async () => {
    const { page } = await launchBare()
    const foreign = await serveForeignPage(`<iframe src="${DESKTOP_ORIGIN}/index"></iframe>`)
    const bridges = () =>
      Promise.all(page.frames().map(async (frame) => [frame.url(), await frame.evaluate(() => 'Client' in window)]))

    await page.evaluate((foreign) => {
      document.body.innerHTML = `<iframe src="/"></iframe><iframe src="${foreign}"></iframe>`
    }, foreign)
    await expect.poll(bridges).toEqual([
      [`${DESKTOP_ORIGIN}/index`, true],
      [`${DESKTOP_ORIGIN}/`, true],
      [foreign, false],
      [`${DESKTOP_ORIGIN}/index`, false],
    ])
    const [, ownFrame, foreignFrame] = page.frames()
    await expect(foreignFrame.evaluate(() => parent.Client?.minimizeWindow())).rejects.toThrow('SecurityError')
    const heardInFrame = ownFrame.evaluate((url) => {
      window.Client?.httpStream({ method: 'GET', url })
      return new Promise((resolve) => window.addEventListener('message', ({ data }) => resolve(data.event)))
    }, foreign)
    expect(await heardInFrame).toBe('http-stream-data')

    await page.evaluate((foreign) => location.assign(foreign), foreign)
    await expect.poll(bridges).toEqual([
      [foreign, false],
      [`${DESKTOP_ORIGIN}/index`, false],
    ])
  })

  test('our pages may copy; no page gets camera or clipboard, and markup runs no script', async () => {
    const { page } = await launchBare()
    const mayUse = () =>
      Promise.all(
        ['clipboard-write', 'camera', 'clipboard-read'].map(
          async (name) => (await navigator.permissions.query({ name: name as PermissionName })).state,
        ),
      )
    await page.setContent('<button onclick="document.title = 1">inline</button><script>document.title = 2</script>')
    await page.getByText('inline').click()
    expect(await page.title()).toBe('')
    expect(await page.evaluate(mayUse)).toEqual(['granted', 'denied', 'denied'])
    await page.goto(await serveForeignPage('a sign-in page'))
    expect(await page.evaluate(mayUse)).toEqual(['denied', 'denied', 'denied'])
  })

  test('the scheme gives nothing from above the pages', async () => {
    const { page } = await launchBare()
    const climbs = ['../../', '%2e%2e/%2e%2e/', '..%2F..%2F', '..%5C..%5C', '%252e%252e/%252e%252e/']
    const statuses = await page.evaluate(
      (paths) => Promise.all(paths.map(async (path) => (await fetch(path)).status)),
      ['/index', ...climbs.map((climb) => `/${climb}package.json`)],
    )
    expect(statuses).toEqual([200, 404, 404, 400, 400, 404])
  })
})
