import type { Browser, Page } from 'playwright-core'
import { expect, onTestFinished } from 'vitest'
import { serveDocuments } from './serveDocuments'

/** An empty page that has run a script from `bundleForPage`. An error or a warning in its console fails the test. */
export async function openBarePage(browser: Browser, script: string, files: Record<string, Uint8Array>): Promise<Page> {
  const { address } = await serveDocuments(files)
  const page = await browser.newPage({ viewport: { width: 1500, height: 800 } })
  const problems: string[] = []
  page.on('pageerror', (error) => problems.push(String(error.stack)))
  page.on('console', (message) => {
    if (['warning', 'error'].includes(message.type()) && !message.text().includes('404')) problems.push(message.text())
  })
  onTestFinished(async () => {
    await page.close()
    expect(problems).toEqual([])
  })
  await page.goto(address)
  await page.addScriptTag({ content: script })
  return page
}
