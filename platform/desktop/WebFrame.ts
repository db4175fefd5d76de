import type { DevToolsSession } from './chromium/DevToolsSession'
import type { IpcMain } from './IpcMain'
import { createWire, FILE_IN_QUESTION, type MainMessage, type PageMessage, TO_PAGE } from './preload/wire'

const wire = createWire<MainMessage, PageMessage>(
  (bytes) => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
  (text) => Buffer.from(text, 'base64'),
)

/** In characters. Chromium stops listening at a message of 100 MB. */
const MAX_PIECE = 2 ** 20

/** Electron's `WebFrameMain`: one document, in a window or in a frame, and the messages to and from it. */
export class WebFrame {
  #destroyed = false

  constructor(
    private readonly page: DevToolsSession,
    /** Unlike the context's number, never used again after a navigation. */
    private readonly uniqueContextId: string,
    readonly origin: string,
    readonly parent: Pick<WebFrame, 'origin' | 'parent'> | null,
  ) {}

  isDestroyed() {
    return this.#destroyed
  }

  send(channel: string, ...args: unknown[]) {
    this.#deliver({ kind: 'event', channel, args })
  }

  markDestroyed() {
    this.#destroyed = true
  }

  async receive(text: string, ipcMain: IpcMain) {
    const message = wire.decode(text)
    const event = { senderFrame: this }
    if (message.kind === 'send') {
      ipcMain.emit(message.channel, event, ...message.args)
      return
    }
    const { id } = message
    try {
      const answer =
        message.kind === 'invoke' ? ipcMain.invoke(message.channel, event, message.args) : this.#filePath(id)
      this.#deliver({ kind: 'result', id, value: await answer })
    } catch (error) {
      this.#deliver({ kind: 'result', id, error: String(error) })
    }
  }

  async #filePath(id: number): Promise<string> {
    const { uniqueContextId } = this
    const expression = `${FILE_IN_QUESTION}(${Number(id)})`
    const { objectId } = (await this.page.send('Runtime.evaluate', { expression, uniqueContextId })).result
    if (!objectId) return ''
    try {
      return (await this.page.send('DOM.getFileInfo', { objectId })).path
    } finally {
      await this.page.send('Runtime.releaseObject', { objectId })
    }
  }

  #deliver(message: MainMessage) {
    const text = wire.encode(message)
    for (let at = 0; at < text.length; at += MAX_PIECE) {
      this.page
        .send('Runtime.callFunctionOn', {
          functionDeclaration: `(piece, isLast) => ${TO_PAGE}(piece, isLast)`,
          arguments: [{ value: text.slice(at, at + MAX_PIECE) }, { value: at + MAX_PIECE >= text.length }],
          uniqueContextId: this.uniqueContextId,
        })
        // refused only when the document has gone in the meantime
        .catch(() => {})
    }
  }
}
