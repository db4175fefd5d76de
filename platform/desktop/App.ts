import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import type { Chromium } from './chromium/Chromium'

interface Installation {
  appPath: string
  userData: string
  isFirstInstance: boolean
}

/** Electron's `app`. Emits "ready", "second-instance" and "window-all-closed". */
export class App extends EventEmitter {
  /** The layer runs a checkout, never an installed application. */
  readonly isPackaged = false
  #installation: Installation = { appPath: '', userData: '', isFirstInstance: true }
  #chromium?: Chromium
  #ready = false
  #exiting = false

  get chromium(): Chromium {
    if (!this.#chromium) throw new Error('The application is not ready yet')
    return this.#chromium
  }

  /** Comes before the main script. */
  install(installation: Installation) {
    this.#installation = installation
  }

  /** Comes after the main script. The application lives no longer than its Chromium. */
  runOn(chromium: Chromium) {
    this.#chromium = chromium
    void chromium.ended.then((failure) => {
      if (this.#exiting) return
      if (failure !== undefined) console.error(`Chromium has ended unexpectedly.\n${failure}`)
      process.exit(failure === undefined ? 0 : 1)
    })
  }

  becomeReady() {
    this.#ready = true
    this.emit('ready')
  }

  isReady() {
    return this.#ready
  }

  getAppPath() {
    return this.#installation.appPath
  }

  getPath(name: 'logs') {
    return join(this.#installation.userData, name)
  }

  getName() {
    return 'Tavrelle'
  }

  /** The windows are Chromium's, and the task bar groups them as such. */
  setAppUserModelId() {}

  requestSingleInstanceLock() {
    return this.#installation.isFirstInstance
  }

  quit() {
    this.exit()
  }

  exit(code = 0) {
    if (!this.#chromium) process.exit(code)
    if (this.#exiting) return
    this.#exiting = true
    void this.#chromium.close().then(() => process.exit(code))
  }
}
