import { join } from 'node:path'
import type { ServiceOptions } from '@platform/service/ServiceOptions'
import { buildSettings, SETTINGS_FILE, settingsScript } from '@scripts/buildSettings'
import { inject, onTestFinished } from 'vitest'
import type { BuildSettings } from '@/base/env'
import type { ApiClient } from './ApiClient'
import { fileBrowser } from './fileBrowser'
import { startTestService, type TestService } from './startTestService'

/** The local service with this run's build of the browser client. */
export function startWebService(options: Partial<ServiceOptions> = {}): Promise<TestService> {
  return startTestService({ pagesDir: join(inject('dist'), 'web'), ...options })
}

export interface BrowserOptions {
  /** Starts in the session of the service's `api`, or of another client, with the user agreement accepted. */
  signedIn?: boolean | ApiClient
  /** Another edition, for instance: `{ APP_DIST: 'KOSMAR' }`. */
  settings?: BuildSettings
  viewport?: { width: number; height: number }
  pixelRatio?: number
}

/** A fresh profile with one blank page, closed when the running test ends. */
export async function openBrowser(service: TestService, options: BrowserOptions = {}) {
  const { signedIn, settings, viewport = { width: 1280, height: 800 } } = options
  const browser = await fileBrowser()
  const context = await browser.newContext({
    baseURL: service.url,
    viewport,
    deviceScaleFactor: options.pixelRatio,
    locale: 'zh-CN',
    permissions: ['clipboard-read', 'clipboard-write'],
  })
  onTestFinished(() => context.close())
  context.setDefaultTimeout(30_000)

  if (settings) {
    const body = settingsScript(buildSettings(settings))
    await context.route(`**/${SETTINGS_FILE}`, (route) => route.fulfill({ contentType: 'text/javascript', body }))
  }
  if (signedIn) {
    const api = signedIn === true ? service.api : signedIn
    await api.call('POST /user/service-agreement')
    const [name, value] = api.cookie.split('=')
    await context.addCookies([{ name, value, url: new URL(service.url).origin }])
  }

  /** Every warning, error and uncaught exception of the profile's pages. */
  const problems: string[] = []
  context.on('weberror', (failure) => problems.push(String(failure.error().stack)))
  context.on('console', (message) => {
    if (['warning', 'error'].includes(message.type())) problems.push(message.text())
  })
  return { context, page: await context.newPage(), problems }
}
