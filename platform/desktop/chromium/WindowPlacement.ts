import { setTimeout as delay } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import type { DevToolsSession } from './DevToolsSession'

type SystemState = Protocol.Browser.WindowState

export interface WindowState {
  /** The page's size, without a frame that the system may draw around it. */
  width: number
  height: number
  visible: boolean
  maximized: boolean
  fullScreen: boolean
}

const OFF_SCREEN = { left: -20_000, top: -20_000 }

/** A window manager acts within a frame or two. One that has not after this long is taken not to be there. */
const MANAGER_PATIENCE_MS = 300

const SCREEN =
  '({ left: screen.availLeft, top: screen.availTop, width: screen.availWidth, height: screen.availHeight })'

/**
 * Puts a Chromium window where a state says. Chromium cannot hide a window, so a hidden one stands off the screen.
 * Without a window manager so does a minimised one, and maximising is done by size.
 */
export class WindowPlacement {
  /** Where the window stands while it is on the screen and not maximised. */
  #home?: { left: number; top: number }
  #isAtHome = false
  #systemState: SystemState = 'normal'

  private constructor(
    private readonly page: DevToolsSession,
    private readonly windowId: number,
    private readonly screen: { left: number; top: number; width: number; height: number },
    private mayHaveManager: boolean,
  ) {}

  static async of(page: DevToolsSession, headless: boolean): Promise<WindowPlacement> {
    const { windowId } = await page.send('Browser.getWindowForTarget', {})
    const { result } = await page.send('Runtime.evaluate', { expression: SCREEN, returnByValue: true })
    return new WindowPlacement(page, windowId, result.value, !headless)
  }

  /** Gives the window this state, and brings it back where it was minimised. */
  async apply({ width, height, visible, maximized, fullScreen }: WindowState) {
    const { screen, windowId } = this
    await this.#leaveHome()
    await this.#enterNormalState()
    this.#home ??= {
      left: Math.round(screen.left + (screen.width - width) / 2),
      top: Math.round(screen.top + (screen.height - height) / 2),
    }
    if (visible && (maximized || fullScreen)) {
      await this.#set(this.#home)
      if (!(await this.#enter(fullScreen ? 'fullscreen' : 'maximized'))) await this.#set(screen)
      return
    }
    await this.#set({ ...(visible ? this.#home : OFF_SCREEN), width, height })
    // an older Chromium lacks this command, and its page is smaller by the frame
    await this.page.send('Browser.setContentsSize', { windowId, width, height }).catch(() => {})
    this.#isAtHome = visible
    // a window manager pulls it back onto the screen
    if (!visible && this.mayHaveManager) await this.#set({ windowState: 'minimized' })
  }

  async minimize() {
    await this.#leaveHome()
    if (!(await this.#enter('minimized'))) await this.#set(OFF_SCREEN)
  }

  /** The window manager knows best where a window was; only without one does `state` say. */
  async restore(state: WindowState) {
    if (this.mayHaveManager && state.visible) await this.page.send('Page.bringToFront')
    else await this.apply(state)
  }

  /** Whether the window is maximised now, if the user has changed that by the system's means; else nothing. */
  async maximizedByUser(): Promise<boolean | undefined> {
    const { windowState } = await this.#bounds()
    if (windowState === this.#systemState || (windowState !== 'normal' && windowState !== 'maximized')) return undefined
    this.#systemState = windowState
    return windowState === 'maximized'
  }

  /** Notes where the user has moved the window to. */
  async #leaveHome() {
    const { left = 0, top = 0, windowState } = await this.#bounds()
    if (this.#isAtHome && windowState === 'normal') this.#home = { left, top }
    this.#isAtHome = false
  }

  /** A minimised window first returns to the state it had before, so this may take two steps. */
  async #enterNormalState() {
    for (let step = 0; step < 2; step++) {
      const { windowState: before } = await this.#bounds()
      if (before === 'normal') break
      await this.#set({ windowState: 'normal' })
      await this.#waitFor((state) => state !== before)
    }
    this.#systemState = 'normal'
  }

  /** False when there is no window manager to do it. */
  async #enter(windowState: SystemState): Promise<boolean> {
    if (!this.mayHaveManager) return false
    await this.#set({ windowState })
    this.mayHaveManager = await this.#waitFor((state) => state === windowState)
    if (this.mayHaveManager) this.#systemState = windowState
    return this.mayHaveManager
  }

  async #waitFor(isReached: (state?: SystemState) => boolean): Promise<boolean> {
    const deadline = Date.now() + MANAGER_PATIENCE_MS
    while (!isReached((await this.#bounds()).windowState)) {
      if (Date.now() > deadline) return false
      await delay(15)
    }
    return true
  }

  async #bounds(): Promise<Protocol.Browser.Bounds> {
    return (await this.page.send('Browser.getWindowBounds', { windowId: this.windowId })).bounds
  }

  #set(bounds: Protocol.Browser.Bounds) {
    return this.page.send('Browser.setWindowBounds', { windowId: this.windowId, bounds })
  }
}
