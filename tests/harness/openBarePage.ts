import type { Browser, Page } from 'playwright-core'
import { expect, onTestFinished } from 'vitest'
import type { PageModule } from './bundleForPage'
import { serveDocuments } from './serveDocuments'

/** An empty page that has run a bundle. An error or a warning in its console fails the test, unless it is `expected`. */
export async function openBarePage(
  browser: Browser,
  script: string | PageModule,
  files: Record<string, Uint8Array>,
  expected?: RegExp,
): Promise<Page> {
  const { address } = await serveDocuments(files)
  const page = await browser.newPage({ viewport: { width: 1500, height: 800 } })
  const problems: string[] = []
  page.on('pageerror', (error) => problems.push(String(error.stack)))
  page.on('console', (message) => {
    const text = message.text()
    if (['warning', 'error'].includes(message.type()) && !text.includes('404') && !expected?.test(text))
      problems.push(text)
  })
  onTestFinished(async () => {
    await page.close()
    expect(problems).toEqual([])
  })
  await page.goto(address)
  await runInPage(page, script)
  return page
}

/** Runs a script or a module in a page, which may have been reloaded. */
export async function runInPage(page: Page, script: string | PageModule): Promise<void> {
  if (typeof script === 'string') return void (await page.addScriptTag({ content: script }))
  await page.addStyleTag({ content: script.css })
  await page.route('**/bundle.js', (route) => route.fulfill({ contentType: 'text/javascript', body: script.code }))
  // As text: the test runner would rewrite an `import` in a function.
  await page.evaluate(`import('/bundle.js').then((exports) => { globalThis.${script.name} = exports })`)
}
