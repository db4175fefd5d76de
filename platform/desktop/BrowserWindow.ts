import { EventEmitter } from 'node:events'
import type { BrowserWindowConstructorOptions } from 'electron'
import type { OpenedWindow } from './chromium/Chromium'
import { WindowPlacement, type WindowState } from './chromium/WindowPlacement'
import { app, protocol } from './runtime'
import { WebContents } from './WebContents'

type Opened = OpenedWindow & { placement: WindowPlacement }

/**
 * Electron's `BrowserWindow`. Its state changes at once, as there; Chromium follows, one step after the other.
 * Emits "maximize", "unmaximize" and "closed".
 */
export class BrowserWindow extends EventEmitter {
  static #count = 0
  readonly webContents = new WebContents()
  readonly #opened: Promise<Opened>
  #state: WindowState
  #lastStep: Promise<unknown>
  #minimized = false
  #destroyed = false

  constructor(options: BrowserWindowConstructorOptions) {
    super()
    const { width = 800, height = 600, show = true } = options
    this.#state = { width, height, visible: show, maximized: false, fullScreen: false }
    BrowserWindow.#count++
    this.#opened = this.#open(options)
    this.#lastStep = this.#opened
  }

  async loadURL(address: string) {
    const { page } = await this.#opened
    const { errorText } = await page.send('Page.navigate', { url: protocol.toChromium(address) })
    if (errorText) throw new Error(errorText)
  }

  reload() {
    this.#step(({ page }) => page.send('Page.reload', {}))
  }

  show() {
    if (!this.#state.visible) this.#change({ visible: true })
    else if (this.#minimized) this.restore()
    this.focus()
  }

  focus() {
    if (this.#state.visible) this.#step(({ page }) => page.send('Page.bringToFront'))
  }

  minimize() {
    this.#minimized = true
    this.#step(({ placement }) => placement.minimize())
  }

  restore() {
    this.#minimized = false
    this.#step(({ placement }) => placement.restore(this.#state))
  }

  maximize() {
    if (this.#state.maximized) return
    this.#change({ maximized: true })
    this.#step(() => this.emit('maximize'))
  }

  unmaximize() {
    if (!this.#state.maximized) return
    this.#change({ maximized: false })
    this.#step(() => this.emit('unmaximize'))
  }

  setFullScreen(fullScreen: boolean) {
    this.#change({ fullScreen })
  }

  setSize(width: number, height: number) {
    this.#change({ width, height })
  }

  isVisible() {
    return this.#state.visible
  }

  isMinimized() {
    return this.#minimized
  }

  isDestroyed() {
    return this.#destroyed
  }

  destroy() {
    this.#opened.then(({ targetId }) => app.chromium.closeWindow(targetId)).catch(console.error)
    this.#onClosed()
  }

  async #open({ backgroundColor = '#ffffff', webPreferences = {} }: BrowserWindowConstructorOptions): Promise<Opened> {
    const opened = await app.chromium.openWindow(backgroundColor)
    const stop = app.chromium.browser.on('Target.targetDestroyed', ({ targetId }) => {
      if (targetId !== opened.targetId) return
      stop()
      opened.page.dispose()
      this.#onClosed()
    })
    const placement = await WindowPlacement.of(opened.page, app.chromium.options.headless)
    await placement.apply(this.#state)
    await this.webContents.attach(opened, webPreferences)
    opened.page.on('Page.frameResized', () => this.#step(() => this.#followUser(placement)))
    return { ...opened, placement }
  }

  async #followUser(placement: WindowPlacement) {
    const maximized = await placement.maximizedByUser()
    if (maximized === undefined || maximized === this.#state.maximized) return
    this.#state = { ...this.#state, maximized }
    this.emit(maximized ? 'maximize' : 'unmaximize')
  }

  #change(change: Partial<WindowState>) {
    this.#state = { ...this.#state, ...change }
    this.#minimized = false
    this.#step(({ placement }) => placement.apply(this.#state))
  }

  #step(step: (opened: Opened) => unknown) {
    this.#lastStep = this.#lastStep
      .then(async () => this.#destroyed || step(await this.#opened))
      .catch((error: unknown) => this.#destroyed || console.error(error))
  }

  #onClosed() {
    if (this.#destroyed) return
    this.#destroyed = true
    this.webContents.markDestroyed()
    this.emit('closed')
    if (--BrowserWindow.#count === 0) app.emit('window-all-closed')
  }
}
