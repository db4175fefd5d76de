import { spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { buildSettings, SETTINGS_FILE, settingsScript } from '@scripts/buildSettings'
import { DESKTOP_LAYER } from '@scripts/chooseDesktopRuntime'
import { ROOT } from '@scripts/paths'
import { chromium } from 'playwright-core'
import { inject, onTestFinished, vi } from 'vitest'
import type { BuildSettings } from '@/base/env'
import type {} from './buildForTests'
import { temporaryFolder } from './temporaryFolder'

/** Where the pages of the private scheme are to Chromium. */
export const DESKTOP_ORIGIN = 'http://tavrelle.localhost'

const PATIENCE = { timeout: 45_000, interval: 25 }

export interface DesktopOptions {
  /** The service's address, ending in "/tavrelle/". */
  server?: string
  settings?: BuildSettings
  /** Files that take the place of built pages or join them, by name: `{ 'index.html': '…' }`. */
  pages?: Record<string, string>
}

/**
 * Starts the built desktop client, headless and with a fresh profile, until the running test ends.
 * `page` is the main window's, with the index page loaded.
 */
export async function launchDesktop(options: DesktopOptions = {}) {
  const folder = temporaryFolder()
  layOutApplication(folder, options)
  const client = startClient(folder)

  const address = await vi.waitFor(() => {
    const [port, path] = readFileSync(join(folder, 'user/chromium/DevToolsActivePort'), 'utf8').split('\n')
    if (!path) throw new Error('Chromium has not written its port yet')
    // not by HTTP, which would go through the proxy that HTTP_PROXY names
    return `ws://127.0.0.1:${port}${path}`
  }, PATIENCE)
  const browser = await chromium.connectOverCDP(address, { isLocal: true })
  const [context] = browser.contexts()
  const windowAt = (prefix: string) =>
    vi.waitUntil(() => context.pages().find((page) => page.url().startsWith(prefix)), PATIENCE)
  const page = await windowAt(`${DESKTOP_ORIGIN}/index`)
  await page.waitForLoadState()

  return {
    ...client,
    page,
    context,
    /** Waits for the window whose address starts so. */
    windowAt,
    /** A second start of the same installation. */
    startAgain: () => startClient(folder),
    /** The addresses that the client has handed to the system's browser. */
    openedLinks: () => readFileSync(join(folder, 'links'), 'utf8').split('\n').slice(0, -1),
  }
}

export type Desktop = Awaited<ReturnType<typeof launchDesktop>>

/** Links a folder and copies a file: on Windows only administrators may link files. */
function place(source: string, target: string) {
  if (statSync(source).isDirectory()) symlinkSync(source, target, 'junction')
  else copyFileSync(source, target)
}

/** An installation made of links to the run's build, with settings of its own. */
function layOutApplication(folder: string, { server, settings, pages }: DesktopOptions) {
  const dist = inject('dist')
  const renderer = join(folder, 'dist_client/renderer')
  mkdirSync(renderer, { recursive: true })
  place(join(ROOT, 'package.json'), join(folder, 'package.json'))
  for (const name of ['main', 'bridge']) place(join(dist, name), join(folder, 'dist_client', name))

  const addresses = server ? { APP_CLIENT_SERVER: server, APP_PROXY_TARGET: server } : {}
  const own = { [SETTINGS_FILE]: settingsScript(buildSettings({ APP_IS_DESKTOP: 'true', ...addresses, ...settings })) }
  for (const [name, text] of Object.entries({ ...own, ...pages })) writeFileSync(join(renderer, name), text)
  for (const name of readdirSync(join(dist, 'renderer'))) {
    if (!existsSync(join(renderer, name))) place(join(dist, 'renderer', name), join(renderer, name))
  }

  writeFileSync(join(folder, 'links'), '')
  writeFileSync(join(folder, 'browser'), `#!/bin/sh\nprintf '%s\\n' "$1" >> "$(dirname "$0")/links"\n`, { mode: 0o755 })
}

function startClient(folder: string) {
  const flags = [`--user-data-dir=${join(folder, 'user')}`, '--headless', '--remote-debugging-port=0']
  const child = spawn(process.execPath, [...DESKTOP_LAYER, folder, ...flags], {
    cwd: ROOT,
    env: { ...process.env, BROWSER: join(folder, 'browser') },
  })
  let output = ''
  for (const stream of [child.stdout, child.stderr]) {
    stream.on('data', (text) => {
      output += text
    })
  }
  const exitCode: Promise<number | null> = once(child, 'exit').then(([code]) => code)
  onTestFinished(async ({ task }) => {
    child.kill()
    await exitCode
    if (task.result?.state === 'fail') console.log(`The main process wrote:\n${output}`)
  })
  return { pid: child.pid, exitCode, /** All that the main process has written so far. */ output: () => output }
}
