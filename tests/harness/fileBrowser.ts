import { launchChromium } from '@scripts/launchChromium'
import type { Browser } from 'playwright-core'
import { afterAll } from 'vitest'

let browser: Promise<Browser> | undefined

afterAll(async () => (await browser)?.close())

/** The one Chromium of the running test file, started when it is first asked for. */
export function fileBrowser(): Promise<Browser> {
  browser ??= launchChromium()
  return browser
}
