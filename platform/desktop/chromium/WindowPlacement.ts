import type { Protocol } from 'devtools-protocol'
import type { DevToolsSession } from './DevToolsSession'

interface Box {
  left: number
  top: number
  width: number
  height: number
}

export interface WindowState {
  /** Of the page, without a frame that the system may draw around it. */
  width: number
  height: number
  visible: boolean
  minimized: boolean
  maximized: boolean
  fullScreen: boolean
}

/** Further than any screen reaches. */
const OFF_SCREEN = -20_000

const SCREEN =
  '({ left: screen.availLeft, top: screen.availTop, width: screen.availWidth, height: screen.availHeight })'

/**
 * Puts a Chromium window where a state says. There may be no window manager to maximise or minimise it, and Chromium
 * cannot hide a window: so maximising is done by size, and a window that is not to be seen also leaves the screen.
 */
export class WindowPlacement {
  /** Where the window stands while it is on the screen and not maximised. */
  #home?: { left: number; top: number }
  #isAtHome = false

  private constructor(
    private readonly page: DevToolsSession,
    private readonly windowId: number,
    private readonly screen: Box,
  ) {}

  static async of(page: DevToolsSession): Promise<WindowPlacement> {
    const { windowId } = await page.send('Browser.getWindowForTarget', {})
    const { result } = await page.send('Runtime.evaluate', { expression: SCREEN, returnByValue: true })
    return new WindowPlacement(page, windowId, result.value)
  }

  async apply(state: WindowState) {
    const { screen, windowId } = this
    const { width, height } = state
    const { bounds: now } = await this.page.send('Browser.getWindowBounds', { windowId })
    // the user may have moved it
    if (this.#isAtHome && now.windowState === 'normal') this.#home = { left: now.left ?? 0, top: now.top ?? 0 }
    this.#home ??= {
      left: Math.round(screen.left + (screen.width - width) / 2),
      top: Math.round(screen.top + (screen.height - height) / 2),
    }
    const fillsScreen = state.maximized || state.fullScreen
    const concealed = !state.visible || state.minimized
    const box = fillsScreen ? screen : { ...this.#home, width, height }

    if (now.windowState !== 'normal') await this.#set({ windowState: 'normal' })
    await this.#set(concealed ? { ...box, left: OFF_SCREEN, top: OFF_SCREEN } : box)
    // an older Chromium lacks this command, and its page is smaller by the frame
    if (!fillsScreen) await this.page.send('Browser.setContentsSize', { windowId, width, height }).catch(() => {})
    this.#isAtHome = !fillsScreen && !concealed
  }

  #set(bounds: Protocol.Browser.Bounds) {
    return this.page.send('Browser.setWindowBounds', { windowId: this.windowId, bounds })
  }
}
