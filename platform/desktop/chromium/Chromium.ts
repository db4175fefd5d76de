import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Readable, Writable } from 'node:stream'
import type { Protocol } from 'devtools-protocol'
import { DevToolsPipe } from './DevToolsPipe'
import { DevToolsSession } from './DevToolsSession'
import { IDLE_FEATURES } from './idleFeatures'

export interface ChromiumOptions {
  executable: string
  profileDir: string
  headless: boolean
  /** Lets a test drive the pages. "0" takes a free port. */
  debuggingPort?: string
}

export interface OpenedWindow {
  /** The window's id, which is also that of its top frame. */
  targetId: string
  page: DevToolsSession
}

const FLAGS = [
  '--remote-debugging-pipe',
  '--no-startup-window',
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  // a page that comes back from the cache would not run the bridge script again
  `--disable-features=${['BackForwardCache', 'Translate', ...IDLE_FEATURES].join()}`,
  // Electron sets this window by window; Chromium has only the one switch
  '--disable-web-security',
  // the main window starts up out of sight
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  '--disable-background-timer-throttling',
]

/** No title bar of Chromium's own, none of a browser's offers, and cookies for the server, a third party to it. */
const PREFERENCES = {
  browser: { custom_chrome_frame: false },
  profile: { cookie_controls_mode: 0, block_third_party_cookies: false },
  translate: { enabled: false },
  credentials_enable_service: false,
}

const CLOSE_TIMEOUT_MS = 3000

/** A running Chromium. It ends by itself when this process does, because its pipe closes. */
export class Chromium {
  readonly browser: DevToolsSession
  /** Gives what Chromium last wrote to its error output if it failed, else nothing. */
  readonly ended: Promise<string | undefined>
  readonly #process: ChildProcess
  readonly #flags: string[]

  constructor(readonly options: ChromiumOptions) {
    writePreferences(options.profileDir)
    // "--test-type" keeps a bar that warns of our switches out of the windows
    this.#flags = [`--user-data-dir=${options.profileDir}`, '--test-type']
    // Chromium refuses to start as root with its sandbox
    if (process.getuid?.() === 0) this.#flags.push('--no-sandbox')
    const flags = [...this.#flags, ...FLAGS]
    if (options.headless) flags.push('--headless', '--screen-info={1440x900}')
    // off the screen: a large empty window would show for the moment before it is given its place
    else flags.push('--window-position=-20000,-20000', '--window-size=380,260')
    if (options.debuggingPort) flags.push(`--remote-debugging-port=${options.debuggingPort}`)

    this.#process = spawn(options.executable, flags, { stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] })
    const [, , errors, output, input] = this.#process.stdio
    if (!(output instanceof Writable && input instanceof Readable)) throw new Error('Chromium has no pipe')
    this.browser = new DevToolsSession(new DevToolsPipe(output, input))

    let lastErrors = ''
    errors?.on('data', (text) => {
      lastErrors = (lastErrors + text).slice(-2000)
    })
    this.ended = once(this.#process, 'exit').then(([code]) => (code === 0 ? undefined : lastErrors), String)
  }

  /** Resolves when Chromium answers. From then on a window that a page opens is closed at once. */
  async start() {
    this.browser.on('Target.targetCreated', ({ targetInfo: { type, openerId, targetId } }) => {
      if (type === 'page' && openerId) void this.closeWindow(targetId)
    })
    await this.browser.send('Target.setDiscoverTargets', { discover: true })
  }

  /** An empty window without tabs or address bar. */
  async openWindow(background: string): Promise<OpenedWindow> {
    const name = randomUUID()
    const url = `data:text/html,${encodeURIComponent(`<title>&lrm;</title><body id="${name}" bgcolor="${background}">`)}`
    const { targetId } = await (this.options.headless
      ? this.browser.send('Target.createTarget', { url, newWindow: true })
      : this.#openAppWindow(url, name))
    const { sessionId } = await this.browser.send('Target.attachToTarget', { targetId, flatten: true })
    return { targetId, page: new DevToolsSession(this.browser.pipe, sessionId) }
  }

  async closeWindow(targetId: string) {
    // refused only when the window has gone already
    await this.browser.send('Target.closeTarget', { targetId }).catch(() => {})
  }

  /** Ends Chromium without asking its pages, and gives it a moment to save the cookies. */
  async close() {
    const timer = setTimeout(() => this.#process.kill('SIGKILL'), CLOSE_TIMEOUT_MS)
    this.browser.send('Browser.close').catch(() => this.#process.kill())
    await this.ended
    clearTimeout(timer)
  }

  /** The protocol opens browser windows only. A second start with the same profile hands its `--app` to the first. */
  #openAppWindow(url: string, name: string): Promise<{ targetId: string }> {
    return new Promise((resolve, reject) => {
      const look = ({ targetInfo }: { targetInfo: Protocol.Target.TargetInfo }) => {
        if (!targetInfo.url.includes(name)) return
        for (const stop of listeners) stop()
        resolve(targetInfo)
      }
      const listeners = [
        this.browser.on('Target.targetCreated', look),
        this.browser.on('Target.targetInfoChanged', look),
      ]
      spawn(this.options.executable, [...this.#flags, `--app=${url}`], { stdio: 'ignore' }).on('error', reject)
    })
  }
}

function writePreferences(profileDir: string) {
  const folder = join(profileDir, 'Default')
  if (existsSync(folder)) return
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, 'Preferences'), JSON.stringify(PREFERENCES))
}
