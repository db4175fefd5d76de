import { EventEmitter } from 'node:events'
import type { FramePlace } from '@main/isOwnFrame'
import type { Protocol } from 'devtools-protocol'
import type { WebPreferences } from 'electron'
import type { OpenedWindow } from './chromium/Chromium'
import type { DevToolsSession } from './chromium/DevToolsSession'
import { preloadScript } from './preload/preloadScript'
import { TO_MAIN } from './preload/wire'
import { ipcMain, protocol } from './runtime'
import { WebFrame } from './WebFrame'

/** Stands for a frame that lives in another process: of another site, whichever that is. */
const UNKNOWN_FRAME = { origin: 'null', parent: null }

/**
 * Electron's `WebContents`: the documents of one window. Emits "will-navigate", "did-navigate" and
 * "render-process-gone". Frames of other sites run in processes of their own and get no preload script.
 */
export class WebContents extends EventEmitter {
  static readonly #all = new Set<WebContents>()
  readonly #byContext = new Map<number, WebFrame>()
  readonly #byFrameId = new Map<string, WebFrame>()
  readonly #parentIds = new Map<string, string>()
  #topFrameId = ''
  #onWindowOpen?: (details: { url: string }) => unknown
  #destroyed = false

  /** Finds a frame in any window. Chromium gives a worker's request the id of the frame that started the worker. */
  static findFrame(frameId: string): FramePlace {
    return [...WebContents.#all].map((contents) => contents.#byFrameId.get(frameId)).find(Boolean) ?? UNKNOWN_FRAME
  }

  isDestroyed() {
    return this.#destroyed
  }

  send(channel: string, ...args: unknown[]) {
    this.#byFrameId.get(this.#topFrameId)?.send(channel, ...args)
  }

  /** The window is refused whatever the handler answers. */
  setWindowOpenHandler(handler: (details: { url: string }) => unknown) {
    this.#onWindowOpen = handler
  }

  async attach({ page, targetId }: OpenedWindow, { preload, additionalArguments = [] }: WebPreferences) {
    WebContents.#all.add(this)
    this.#topFrameId = targetId
    this.#followFrames(page)
    forgetEmptyPage(page)
    page.on('Page.windowOpen', ({ url }) => this.#onWindowOpen?.({ url: protocol.fromChromium(url) }))
    page.on('Fetch.requestPaused', (paused) => this.#beforeNavigation(page, paused))
    page.on('Inspector.targetCrashed', () => {
      this.#forgetFrames()
      this.emit('render-process-gone', {}, { reason: 'crashed' })
    })
    await Promise.all([
      page.send('Page.enable', {}),
      page.send('Runtime.enable'),
      page.send('Inspector.enable'),
      page.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }),
    ])
    if (!preload) return
    const argv = additionalArguments.map((argument) => protocol.toChromium(argument))
    await page.send('Runtime.addBinding', { name: TO_MAIN })
    await page.send('Page.addScriptToEvaluateOnNewDocument', { source: await preloadScript(preload, argv) })
  }

  markDestroyed() {
    WebContents.#all.delete(this)
    this.#destroyed = true
    this.#forgetFrames()
  }

  #followFrames(page: DevToolsSession) {
    page.on('Page.frameAttached', ({ frameId, parentFrameId }) => this.#parentIds.set(frameId, parentFrameId))
    page.on('Page.frameNavigated', ({ frame }) => {
      if (!frame.parentId) this.emit('did-navigate', {}, protocol.fromChromium(frame.url))
    })
    page.on('Runtime.executionContextCreated', ({ context: { id, uniqueId, origin, auxData } }) => {
      if (!auxData?.isDefault) return
      const isTop = auxData.frameId === this.#topFrameId
      const parent = isTop ? null : (this.#byFrameId.get(this.#parentIds.get(auxData.frameId) ?? '') ?? UNKNOWN_FRAME)
      const frame = new WebFrame(page, uniqueId, protocol.fromChromium(origin), parent)
      this.#byContext.set(id, frame)
      this.#byFrameId.set(auxData.frameId, frame)
    })
    page.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      this.#byContext.get(executionContextId)?.markDestroyed()
      this.#byContext.delete(executionContextId)
    })
    page.on('Runtime.executionContextsCleared', () => this.#forgetFrames())
    page.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name === TO_MAIN) this.#byContext.get(executionContextId)?.receive(payload, ipcMain).catch(console.error)
    })
  }

  #forgetFrames() {
    for (const frame of this.#byContext.values()) frame.markDestroyed()
    this.#byContext.clear()
    this.#byFrameId.clear()
    this.#parentIds.clear()
  }

  #beforeNavigation(page: DevToolsSession, { requestId, frameId, request }: Protocol.Fetch.RequestPausedEvent) {
    let prevented = false
    const preventDefault = () => {
      prevented = true
    }
    if (frameId === this.#topFrameId)
      this.emit('will-navigate', { url: protocol.fromChromium(request.url), preventDefault })
    const decided = prevented
      ? page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
      : page.send('Fetch.continueRequest', { requestId })
    // refused only when another navigation has taken this one's place
    decided.catch(() => {})
  }
}

/** A window opens on an empty page, which going back must not lead to. */
function forgetEmptyPage(page: DevToolsSession) {
  page.on('Page.domContentEventFired', async () => {
    try {
      const { entries } = await page.send('Page.getNavigationHistory')
      if (entries.length > 1 && entries[0].url.startsWith('data:')) await page.send('Page.resetNavigationHistory')
    } catch {
      // refused while the page is on its way to another, which tries again
    }
  })
}
