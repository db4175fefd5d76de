import { readFileSync } from 'node:fs'
import type { Locator, Page } from 'playwright-core'

// What a user does and sees on any screen.

export const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true })

/** Waits for a toast with that text. */
export const toast = (page: Page, text: string | RegExp) =>
  page.locator('.el-notification', { hasText: text }).last().waitFor()

/** Says yes to the question on the screen, and waits until it no longer stands there. */
export async function confirm(page: Page) {
  await button(page, '确定').click()
  await page.locator('.el-message-box').waitFor({ state: 'detached' })
}

/** The file that the page saves after `start`. */
export async function download(page: Page, start: () => Promise<unknown>) {
  const [file] = await Promise.all([page.waitForEvent('download'), start()])
  return { name: file.suggestedFilename(), bytes: readFileSync(await file.path()) }
}
