// Runs an Electron application on the machine's Chromium:
//   node --import tsx run.ts APP_PATH --user-data-dir=FOLDER [--headless] [--remote-debugging-port=PORT]
import { mkdirSync, readFileSync } from 'node:fs'
import { register } from 'node:module'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { parseArgs } from 'node:util'
import { claimFolder } from '../claimFolder'
import { Chromium } from './chromium/Chromium'
import { findChromium } from './chromium/findChromium.mjs'
import { interceptRequests } from './net/interceptRequests'
import { app, protocol, webRequest } from './runtime'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    'user-data-dir': { type: 'string' },
    headless: { type: 'boolean', default: false },
    'remote-debugging-port': { type: 'string' },
  },
})
const executable = findChromium()
if (!executable) throw new Error('No Chromium found. Install one, or name it in the setting CHROMIUM.')
if (!values['user-data-dir']) throw new Error('--user-data-dir is missing')

const appPath = resolve(positionals[0] ?? '.')
const userData = resolve(values['user-data-dir'])
mkdirSync(userData, { recursive: true, mode: 0o700 })
const claim = await claimFolder(userData, () => app.emit('second-instance'))
app.install({ appPath, userData, isFirstInstance: claim !== undefined })

register('./electronHook.ts', import.meta.url)
const { main } = JSON.parse(readFileSync(join(appPath, 'package.json'), 'utf8'))
await import(pathToFileURL(join(appPath, main)).href)

const chromium = new Chromium({
  executable,
  profileDir: join(userData, 'chromium'),
  headless: values.headless,
  debuggingPort: values['remote-debugging-port'],
})
app.runOn(chromium)
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => app.quit())
await chromium.start()
await interceptRequests(chromium.browser, protocol, webRequest)
app.becomeReady()
